#include "hosts/python/held.h"

#include <utility>
#include <vector>

#include "quor/core/support/immortal.h"

namespace kestrimor::python {
namespace {

internal::immortal<std::list<Object>> g_held;
internal::immortal<std::vector<PyObject*>> g_tables;

// The holder is a Python object that shows the garbage collector what the runtime holds, when the interpreter ends the
// modules. The collector runs all finalizers, visits the objects again and then clears them. A finalizer may still call
// Python functions through the runtime, so such calls end only with the second visit.

constinit bool g_is_finalized = false;

void finalize(PyObject*) { g_is_finalized = true; }

int visit_held(PyObject* holder, visitproc visit, void* arg) {
    if (g_is_finalized) end_calls();
    Py_VISIT(Py_TYPE(holder));
    for (Object const& object : *g_held) Py_VISIT(object.get());
    for (PyObject* const table : *g_tables) Py_VISIT(table);
    return 0;
}

int let_go(PyObject*) {
    for (PyObject* const table : *g_tables) PyDict_Clear(table);
    for (Object& object : *g_held) object.reset();
    return 0;
}

}  // namespace

Held::Held(Object object) : place_(g_held->insert(g_held->end(), std::move(object))) {}

Held::~Held() {
    Entry const entry;
    if (!entry) return;
    Object const released = std::move(*place_);
    g_held->erase(place_);
}

PyObject* new_table() { return g_tables->emplace_back(owned(PyDict_New()).release()); }

void tie_to_modules() {
    PyType_Slot slots[] = {
        {Py_tp_traverse, reinterpret_cast<void*>(visit_held)},
        {Py_tp_finalize, reinterpret_cast<void*>(finalize)},
        {Py_tp_clear, reinterpret_cast<void*>(let_go)},
        {0, nullptr},
    };
    PyType_Spec shape{"quor.Holder", sizeof(PyObject), 0, Py_TPFLAGS_DEFAULT | Py_TPFLAGS_HAVE_GC, slots};
    Object const type = owned(PyType_FromSpec(&shape));
    Object holder = owned(PyType_GenericAlloc(reinterpret_cast<PyTypeObject*>(type.get()), 0));
    check(PyDict_SetItemString(PyImport_GetModuleDict(), "_quor_holder", holder.get()));
    // The holder is also in its own list. Otherwise it would be gone before the garbage collector visits the modules.
    g_held->push_back(std::move(holder));
}

}  // namespace kestrimor::python
