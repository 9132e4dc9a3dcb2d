#include "hosts/python/function.h"

#include <algorithm>
#include <optional>
#include <span>
#include <utility>

#include "hosts/python/conversion.h"
#include "hosts/python/evaluation.h"
#include "hosts/python/exceptions.h"
#include "hosts/python/held.h"
#include "hosts/python/proxy.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/type/kinds/Untyped.h"

namespace kestrimor::python {
namespace {

/// A weak reference to the callable over each function.
PyObject* g_callables = nullptr;

/// The type of the bound methods that Python makes of its operators, such as `(1).__add__`.
PyTypeObject* g_method_wrapper_type = nullptr;

/// What finds the function's callable: its address. A bound method is a new object each time it is taken from its own,
/// but equal to the earlier ones, and so finds it itself.
Object key_of(PyObject* function) {
    bool const is_bound =
        PyMethod_Check(function) || PyCFunction_Check(function) || Py_IS_TYPE(function, g_method_wrapper_type);
    if (is_bound && PyObject_Hash(function) != -1) return Object(Py_NewRef(function));
    PyErr_Clear();
    return owned(PyLong_FromVoidPtr(function));
}

Any known_callable(PyObject* key) {
    PyObject* const known = PyDict_GetItemWithError(g_callables, key);
    if (PyErr_Occurred()) throw Raised();
    return known ? internal::resolve_if_weak(value_of(known)) : Any();
}

/// A tuple of the callable and, if it is a Python function, the parts that `describe` reads and a script may replace.
Object with_parts(PyObject* callable) {
    PyObject* const inner = PyMethod_Check(callable) ? PyMethod_GET_FUNCTION(callable) : callable;
    if (!PyFunction_Check(inner)) return owned(PyTuple_Pack(2, callable, Py_None));
    auto const* const function = reinterpret_cast<PyFunctionObject*>(inner);
    PyObject* const defaults = function->func_defaults ? function->func_defaults : Py_None;
    PyObject* const doc = function->func_doc ? function->func_doc : Py_None;  // A script may delete it.
    return owned(PyTuple_Pack(5, callable, function->func_code, defaults, function->func_name, doc));
}

std::span<PyObject*> items_of(PyObject* tuple) noexcept {
    return {&PyTuple_GET_ITEM(tuple, 0), size_t(PyTuple_GET_SIZE(tuple))};
}

class object_value_python_function final : public internal::object_value_callable {
public:
    /// Takes no reference to the function. The first `update_description` does.
    explicit object_value_python_function(PyObject* function) noexcept : function_(function) {}

    /// Describes the function, and again whenever a script has replaced one of its parts.
    void update_description() {
        // Read before `describe`, during which another thread may replace a part: the next call notices that.
        Object parts = with_parts(function_);
        if (described_ && std::ranges::equal(items_of(parts.get()), items_of(described_->get()))) return;

        Description const description = describe(function_);
        rename(description.name);
        set_independent(description.is_independent);
        set_defaults_raw(description.defaults);
        set_signature_stored_unsafe(description.signature);
        // Only a new one: a method without any has that of the method which it overrides.
        PyObject* const doc = items_of(parts.get()).back();
        PyObject* const former = described_ ? items_of(described_->get()).back() : Py_None;
        if (doc != former) set_doc(String(valid_utf8_of(doc)).trimmed());
        described_.emplace(std::move(parts));
    }

    ~object_value_python_function() override {
        Entry const entry;
        if (!entry) return;
        PendingException const pending;
        try {
            // Another callable may have taken this one's place already.
            Object const key = key_of(function_);
            if (!known_callable(key.get())) check(PyDict_DelItem(g_callables, key.get()));
        } catch (Raised) {
            PyErr_Clear();
        }
        described_.reset();
    }

    std::vector<Type> generate_signature(std::vector<String>*) const override { return {result_type()}; }
    int32_t parameter_count() const override { return parameter_count_from_signature(); }
    bool has_variadic_parameters() const override { return signature().hasVariadicParameters(); }
    /// With `Any`, the function would be refused where a certain result is wanted, such as the Boolean of a filter.
    Type result_type() const override { return Untyped::getType(); }
    bool is_same(object_value_callable const& other) const override { return this == &other; }

private:
    Result<Any> invoke(internal::argument_span arguments) override {
        return in_python([&] {
            Object const values = to_arguments(function_, arguments);
            return to_runtime(owned(PyObject_CallObject(function_, values.get())).get());
        });
    }

    bool check_generated_signature() const noexcept override { return false; }

    PyObject* const function_;       // Held by `described_`.
    std::optional<Held> described_;  // Guarded by the interpreter's lock.
};

}  // namespace

void create_callable_table() {
    g_callables = new_table();
    g_method_wrapper_type = Py_TYPE(owned(PyObject_GetAttrString(Py_None, "__str__")).get());
}

Any to_callable(PyObject* function) {
    if (has_ended()) raise(PyExc_RuntimeError, "Python is not running.");
    Object const key = key_of(function);
    Any const present = known_callable(key.get());
    Any const callable = present ? present : internal::make_object<object_value_python_function>(function);
    callable.object<object_value_python_function>().update_description();
    if (present) return present;
    if (Any known = known_callable(key.get())) return known;  // Another thread made one meanwhile.

    Object const reference = new_proxy(internal::object_value_weak_ref::create(callable));
    check(PyDict_SetItem(g_callables, key.get(), reference.get()));
    return callable;
}

}  // namespace kestrimor::python
