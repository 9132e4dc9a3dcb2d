// The runtime's kernel beside CPython doing the same through its C interface.

#include <string>
#include <vector>

#include "bench/comparison.h"
#include "bench/runtimes.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_list.h"

namespace {

using namespace bench;
using namespace quor;
using benchmark::DoNotOptimize;
using benchmark::State;

constexpr int64_t kLeft = 1000;
constexpr int64_t kRight = 2000;
constexpr int kItemCount = 1000;

int64_t add(int64_t a, int64_t b) { return a + b; }

PyObject* python_add(PyObject*, PyObject* const* arguments, Py_ssize_t count) {
    if (count != 2) return PyErr_Format(PyExc_TypeError, "expected two arguments");
    long long const a = PyLong_AsLongLong(arguments[0]), b = PyLong_AsLongLong(arguments[1]);
    return (a == -1 || b == -1) && PyErr_Occurred() ? nullptr : PyLong_FromLongLong(add(a, b));
}

PyMethodDef g_python_add{"add", reinterpret_cast<PyCFunction>(reinterpret_cast<void*>(python_add)), METH_FASTCALL,
                         nullptr};

void call_ours(State& state) {
    I_Callable_Generic const function = closure<&add>();
    Any const a = kLeft, b = kRight;
    for (auto _ : state) DoNotOptimize(function(a, b).get());
}

void call_python(State& state) {
    python_ptr const function(PyCFunction_New(&g_python_add, nullptr));
    python_ptr const a(PyLong_FromLongLong(kLeft)), b(PyLong_FromLongLong(kRight));
    PyObject* const arguments[] = {a.get(), b.get()};
    for (auto _ : state) DoNotOptimize(python_ptr(PyObject_Vectorcall(function.get(), arguments, 2, nullptr)).get());
}

void call_by_name_ours(State& state) {
    static constinit meta_method<Any> const $add{"add"};
    internal::class_builder c("Adder");
    c.method<&add>($add).independent();
    Any const self = c.unwrap()(), a = kLeft, b = kRight;
    for (auto _ : state) DoNotOptimize($add(self, a, b).get());
}

void call_by_name_python(State& state) {
    python_ptr const members(Py_BuildValue("{sN}", "add", PyCFunction_New(&g_python_add, nullptr)));
    python_ptr const type(
        PyObject_CallFunction(reinterpret_cast<PyObject*>(&PyType_Type), "s()O", "Adder", members.get()));
    python_ptr const self(PyObject_CallNoArgs(type.get())), name(PyUnicode_InternFromString("add"));
    python_ptr const a(PyLong_FromLongLong(kLeft)), b(PyLong_FromLongLong(kRight));
    PyObject* const arguments[] = {self.get(), a.get(), b.get()};
    for (auto _ : state) DoNotOptimize(python_ptr(PyObject_VectorcallMethod(name.get(), arguments, 3, nullptr)).get());
}

void integer_ours(State& state) {
    for (auto _ : state) DoNotOptimize(Integer(kLeft).get());
}

void integer_python(State& state) {
    for (auto _ : state) DoNotOptimize(python_ptr(PyLong_FromLongLong(kLeft)).get());
}

void append_ours(State& state) {
    Any const item = kLeft;
    for (auto _ : state) {
        auto const list = internal::object_value_list::create();
        for (int i = 0; i < kItemCount; ++i) list->append(item);
    }
}

void append_python(State& state) {
    python_ptr const item(PyLong_FromLongLong(kLeft));
    for (auto _ : state) {
        python_ptr const list(PyList_New(0));
        for (int i = 0; i < kItemCount; ++i) PyList_Append(list.get(), item.get());
    }
}

template <class MakeKey>
auto make_keys(MakeKey const& make_key) {
    std::vector<decltype(make_key(""))> keys;
    for (int i = 0; i < kItemCount; ++i) keys.push_back(make_key(("column_" + std::to_string(i)).c_str()));
    return keys;
}

std::vector<Any> our_keys() {
    return make_keys([](char const* text) { return Any(text); });
}

std::vector<python_ptr> python_keys() {
    return make_keys([](char const* text) { return python_ptr(PyUnicode_FromString(text)); });
}

internal::object_value_hash_map::pointer our_map(std::vector<Any> const& keys) {
    auto map = internal::object_value_hash_map::create();
    for (Any const& key : keys) map->set(key, key);
    return map;
}

python_ptr python_map(std::vector<python_ptr> const& keys) {
    python_ptr map(PyDict_New());
    for (python_ptr const& key : keys) PyDict_SetItem(map.get(), key.get(), key.get());
    return map;
}

void insert_ours(State& state) {
    auto const keys = our_keys();
    for (auto _ : state) DoNotOptimize(our_map(keys).get());
}

void insert_python(State& state) {
    auto const keys = python_keys();
    for (auto _ : state) DoNotOptimize(python_map(keys).get());
}

// The keys looked up are equal to those stored, but other objects.
void lookup_ours(State& state) {
    auto const map = our_map(our_keys());
    auto const keys = our_keys();
    for (auto _ : state)
        for (Any const& key : keys) DoNotOptimize(map->get(key).get());
}

void lookup_python(State& state) {
    auto const map = python_map(python_keys());
    auto const keys = python_keys();
    for (auto _ : state)
        for (python_ptr const& key : keys) DoNotOptimize(python_ptr(PyObject_GetItem(map.get(), key.get())).get());
}

bench::Comparison const comparisons[] = {
    {"native_call", 1.5, in_quor<call_ours>, in_python<call_python>},
    {"native_call_by_name", 2.0, in_quor<call_by_name_ours>, in_python<call_by_name_python>},
    {"integer_make_release", 2.0, in_quor<integer_ours>, in_python<integer_python>},
    {"list_append", 3.0, in_quor<append_ours>, in_python<append_python>},
    {"map_insert", 2.0, in_quor<insert_ours>, in_python<insert_python>},
    {"map_lookup", 2.0, in_quor<lookup_ours>, in_python<lookup_python>},
};

}  // namespace
