// The runtime's kernel beside CPython doing the same through its C interface.

#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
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

// A peer that threads may share as well: standard containers of shared pointers behind a lock.

using shared_text = std::shared_ptr<std::string const>;

struct locked_list {
    void append(std::shared_ptr<int64_t const> const& item) {
        std::lock_guard const guard(mutex);
        items.push_back(item);
    }

    std::mutex mutex;
    std::vector<std::shared_ptr<int64_t const>> items;
};

struct locked_map {
    explicit locked_map(std::vector<shared_text> const& keys) {
        for (shared_text const& key : keys) set(*key, key);
    }

    void set(std::string const& key, shared_text const& value) {
        std::lock_guard const guard(mutex);
        entries.insert_or_assign(key, value);
    }
    shared_text get(std::string const& key) {
        std::lock_guard const guard(mutex);
        return entries.at(key);
    }

    std::mutex mutex;
    std::unordered_map<std::string, shared_text> entries;
};

std::vector<shared_text> shared_keys() {
    return make_keys([](char const* text) { return std::make_shared<std::string const>(text); });
}

void append_locked(State& state) {
    auto const item = std::make_shared<int64_t const>(kLeft);
    for (auto _ : state) {
        auto const list = std::make_unique<locked_list>();
        for (int i = 0; i < kItemCount; ++i) list->append(item);
    }
}

void insert_locked(State& state) {
    auto const keys = shared_keys();
    for (auto _ : state) DoNotOptimize(std::make_unique<locked_map>(keys).get());
}

void lookup_locked(State& state) {
    locked_map map(shared_keys());
    auto const keys = shared_keys();
    for (auto _ : state)
        for (shared_text const& key : keys) DoNotOptimize(map.get(*key).get());
}

bench::Comparison const comparisons[] = {
    {"native_call", 1.4, in_quor<call_ours>, in_python<call_python>, {1.4}},
    {"native_call_by_name", 1.1, in_quor<call_by_name_ours>, in_python<call_by_name_python>, {1.3}},
    {"integer_make_release", 2.0, in_quor<integer_ours>, in_python<integer_python>, {2.0}},
    {"list_append", 1.9, in_quor<append_ours>, in_python<append_python>, {0.75, append_locked}},
    {"map_insert", 1.2, in_quor<insert_ours>, in_python<insert_python>, {0.55, insert_locked}},
    {"map_lookup", 1.3, in_quor<lookup_ours>, in_python<lookup_python>, {0.9, lookup_locked}},
};

}  // namespace
