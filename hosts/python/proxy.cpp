#include "hosts/python/proxy.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "hosts/python/conversion.h"
#include "hosts/python/operators.h"
#include "hosts/python/slots.h"
#include "hosts/script/call_by_names.h"
#include "hosts/script/members.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/callable/closure.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/inspection/display.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/Module.h"
#include "quor/languages/python/PythonLanguage.h"

namespace kestrimor::python {
namespace {

using script::evaluated;

struct Proxy {
    PyObject base;
    Any value;
};

PyTypeObject* g_proxy_type = nullptr;
PyTypeObject* g_callable_type = nullptr;

/// What a script has put in the place of a module's member, as tests do, by the names of both. Only Python sees it.
PyObject* g_replacements = nullptr;

// ---- Members

Object replacement_key(Module const& module, PyObject* name) {
    return owned(PyTuple_Pack(2, to_python(module.name()).get(), name));
}

/// Borrowed; null if nothing has replaced the member.
PyObject* replacement_of(PyObject* self, PyObject* name) {
    Module const module = Module::cast(value_of(self));
    PyObject* const found =
        module ? PyDict_GetItemWithError(g_replacements, replacement_key(module, name).get()) : nullptr;
    if (PyErr_Occurred()) throw Raised();
    return found;
}

/// Words it as Python does for its own objects.
[[noreturn]] void raise_no_attribute(Any const& object, std::string_view name) {
    String const text = unlocked([&] {
        if (Module const module = Module::cast(object)) return "module '{}'"_string.arg(module.name());
        if (auto const cls = Class_Generic::cast(object)) return "type object '{}'"_string.arg(cls.name());
        return "'{}' object"_string.arg(raw_class_of(object).name());
    });
    raise(PyExc_AttributeError, text.toStdString() + " has no attribute '" + std::string(name) + "'");
}

/// Whether the name means the number of items, also of an array value, which inherits a length in bytes.
bool is_item_count(Any const& object, std::string_view name) {
    return name == "length" && I_Sequence_Generic::cast(object);
}

std::optional<Any> member(Any const& object, std::string_view name) {
    auto found = is_item_count(object, name) ? std::nullopt : script::member(object, name);
    return found ? found : script::member(object, script::magic_name(name));
}

PyObject* get_attribute(PyObject* self, PyObject* name) {
    std::string_view const text = utf8_of(name);
    if (PyDict_GET_SIZE(g_replacements) > 0)
        if (PyObject* const replacement = replacement_of(self, name)) return Py_NewRef(replacement);
    if (text.starts_with("__")) return PyObject_GenericGetAttr(self, name);
    if (auto const value = unlocked([&] { return member(value_of(self), text); })) return to_python(*value).release();
    raise_no_attribute(value_of(self), text);
}

int set_attribute(PyObject* self, PyObject* name, PyObject* value) {
    std::string_view const text = utf8_of(name);
    if (!value) {
        if (!replacement_of(self, name)) raise(PyExc_TypeError, "a property cannot be deleted");
        check(PyDict_DelItem(g_replacements, replacement_key(Module::cast(value_of(self)), name).get()));
        return 0;
    }
    if (Module const module = Module::cast(value_of(self));
        module && unlocked([&] { return script::member(module, text); })) {
        check(PyDict_SetItem(g_replacements, replacement_key(module, name).get(), value));
        return 0;
    }
    Any const converted = to_runtime(value);
    unlocked([&] {
        Any const object = evaluated(value_of(self));
        script::set_member(object, is_item_count(object, text) ? script::magic_name(text) : text, converted);
    });
    return 0;
}

PyObject* list_members(PyObject* self, PyObject*) {
    Object const names = owned(PyList_New(0));
    for (std::string const& name : unlocked([&] { return script::member_names(value_of(self)); }))
        check(PyList_Append(names.get(), owned(PyUnicode_FromStringAndSize(name.data(), std::ssize(name))).get()));
    return Py_NewRef(names.get());
}

/// A module's members as they are now: whoever replaces one looks there for what to put back.
PyObject* get_members(PyObject* self, void*) {
    if (!Module::cast(value_of(self))) raise(PyExc_AttributeError, "only a module has a __dict__");
    Object const names = owned(list_members(self, nullptr)), members = owned(PyDict_New());
    for (Py_ssize_t i = 0; i < PyList_GET_SIZE(names.get()); ++i) {
        PyObject* const name = PyList_GET_ITEM(names.get(), i);
        check(PyDict_SetItem(members.get(), name, owned(get_attribute(self, name)).get()));
    }
    return Py_NewRef(members.get());
}

PyObject* get_documentation(PyObject* self, void*) {
    return result_of([&] { return script::documentation_of(value_of(self)); });
}

PyObject* get_name(PyObject* self, void*) {
    Any const& value = value_of(self);
    std::optional<String> const name = unlocked([&]() -> std::optional<String> {
        if (auto const module = Module::cast(value)) return module.name();
        if (auto const callable = I_Callable_Generic::cast(value)) return I_HasName::cast(callable).name();
        return std::nullopt;
    });
    if (!name) raise(PyExc_AttributeError, "the object has no name");
    return to_python(*name).release();
}

// ---- Calls

Pairs to_named_values(PyObject* keywords) {
    Pairs named;
    PyObject *name, *value;
    for (Py_ssize_t position = 0; PyDict_Next(keywords, &position, &name, &value);)
        named.emplace_back(String(utf8_of(name)), to_runtime(value));
    return named;
}

/// The same with `from` for `from_`: Python cannot spell a parameter that is named like one of its keywords.
Pairs without_escapes(Pairs named) {
    for (auto& [key, value] : named) {
        String const name = String::cast(key);
        String const plain = name.endsWith(u'_') ? name.sliced(0, name.length() - 1) : name;
        if (PythonLanguage::keywords().contains(plain)) key = plain;
    }
    return named;
}

I_Callable_Generic callable_behind(Any const& value) {
    if (value.is(internal::object_kind::callable)) return internal::as_handle<I_Callable_Generic>(value);
    return unlocked([&] { return I_Callable_Generic::cast(evaluated(value)); });
}

PyObject* call_proxy(PyObject* self, PyObject* arguments, PyObject* keywords) {
    I_Callable_Generic const callable = callable_behind(value_of(self));
    if (!callable) raise(PyExc_TypeError, "the object is not callable");
    auto const values = to_values(arguments);
    if (!keywords || PyDict_GET_SIZE(keywords) == 0) return result_of([&] { return callable.callWith(values); });

    Pairs const named = to_named_values(keywords);
    auto const result = unlocked([&] {
        auto const called = script::call_by_names(callable, values, named);
        return called ? called : script::call_by_names(callable, values, without_escapes(named));
    });
    if (!result) {
        String const text = unlocked([&] { return script::refusal_of_names(callable); });
        raise(PyExc_TypeError, text.toStdString());
    }
    return to_python(script::checked(*result)).release();
}

// ---- Collections

/// What a Python function gives that answers -1 for a failure.
auto succeeded(auto number) {
    if (number < 0) throw Raised();
    return number;
}

Py_ssize_t length(PyObject* self) {
    if (is_lazy(self)) return succeeded(PyObject_Size(result_behind(self).get()));
    auto const size = unlocked([&] { return script::member(value_of(self), "__len__"); });
    // `list(x)` asks for a length first, and goes on without one only after this very exception.
    if (!size) raise(PyExc_TypeError, "the object has no length");
    auto const* const number = size->object_if<internal::object_value_integer_base>();
    Py_ssize_t const count =
        number ? number->to_int64() : PyNumber_AsSsize_t(to_python(*size).get(), PyExc_OverflowError);
    if (count == -1 && PyErr_Occurred()) throw Raised();
    if (count < 0) raise(PyExc_ValueError, "__len__() should return >= 0");
    return count;
}

/// The items of a slice as a Python list, which is a copy as any slice is.
PyObject* get_slice(Any const& object, PyObject* slice) {
    auto const sequence = I_Sequence_Generic::cast(object);
    if (!sequence) raise(PyExc_TypeError, "only a sequence has slices");
    Py_ssize_t start, stop, step;
    check(PySlice_Unpack(slice, &start, &stop, &step));
    Py_ssize_t const count =
        PySlice_AdjustIndices(unlocked([&] { return sequence.length().unwrap().value(); }), &start, &stop, step);
    auto const items = unlocked([&] {
        internal::value_vector read;
        for (Py_ssize_t i = 0; i < count; ++i) read.push_back(script::checked(sequence.at(start + i * step)));
        return read;
    });
    return owned(PySequence_List(to_tuple(items).get())).release();
}

PyObject* get_item(PyObject* self, PyObject* key) {
    if (is_lazy(self)) return owned(PyObject_GetItem(result_behind(self).get(), key)).release();
    if (PySlice_Check(key)) return get_slice(value_of(self), key);
    Any const index = to_runtime(key);
    return result_of([&] { return script::item_of(value_of(self), index); });
}

int set_item(PyObject* self, PyObject* key, PyObject* value) {
    if (!value) raise(PyExc_TypeError, "an item is removed by a method of its collection");
    Any const arguments[] = {to_runtime(key), to_runtime(value)};
    unlocked([&] { script::checked(call_method(evaluated(value_of(self)), I_MutableMap_Generic::$set, arguments)); });
    return 0;
}

int contains(PyObject* self, PyObject* item) {
    if (is_lazy(self)) return succeeded(PySequence_Contains(result_behind(self).get(), item));
    Any const wanted = to_runtime(item);
    return unlocked([&] {
        return Boolean::from(script::checked(call_method(value_of(self), I_Iterable_Generic::$contains, {&wanted, 1})))
            .value();
    });
}

/// A loop over a map has a snapshot of it, which crosses faster whole than pair by pair.
PyObject* iterate_pairs(Pairs const& pairs) {
    Object const items = owned(PyTuple_New(std::ssize(pairs)));
    for (Py_ssize_t i = 0; auto const& [key, value] : pairs)
        PyTuple_SET_ITEM(items.get(), i++,
                         owned(PyTuple_Pack(2, to_python(key).get(), to_python(value).get())).release());
    return owned(PyObject_GetIter(items.get())).release();
}

PyObject* iterate(PyObject* self) {
    if (is_lazy(self)) return owned(PyObject_GetIter(result_behind(self).get())).release();
    Any const& value = value_of(self);
    if (value.is(internal::object_kind::hash_map) && !value.get()->has_dynamic_methods()) {
        // The iterator of the runtime evaluates lazy values.
        auto const is_lazy_pair = [](auto const& pair) { return pair.second.is(internal::object_kind::computed); };
        Pairs const pairs = unlocked([&] { return script::pairs_of(value); });
        if (std::ranges::none_of(pairs, is_lazy_pair)) return iterate_pairs(pairs);
    }
    return result_of([&] { return call_method(value, I_Iterable_Generic::$iter, {}); });
}

PyObject* next(PyObject* self) {
    // A loop inside the interpreter, such as that of `list`, would not notice Ctrl-C.
    check(PyErr_CheckSignals());
    Any const item =
        unlocked([&]() -> Any { return internal::borrowed<I_Iterator_Generic>(value_of(self).get())->next(); });
    return StopIteration::is_the_instance(item) ? nullptr : to_python(script::checked(item)).release();
}

// ---- Values

PyObject* represent(PyObject* self) {
    return result_of([&] { return display(value_of(self)); });
}

PyObject* to_text(PyObject* self) {
    return result_of([&] { return "{}"_string.arg(value_of(self)); });
}

int is_true(PyObject* self) {
    return unlocked([&] { return Boolean::from(evaluated(value_of(self))).value(); });
}

template <class Number>
auto number_of(PyObject* self) {
    return unlocked([&] { return convert_to<Number>(evaluated(value_of(self))).unwrap().value(); });
}

PyObject* to_int(PyObject* self) { return PyLong_FromLongLong(number_of<Integer>(self)); }
PyObject* to_float(PyObject* self) { return PyFloat_FromDouble(number_of<Float>(self)); }

Py_hash_t hash(PyObject* self) {
    // What compares equal must hash alike, also beside Python's own values.
    Any const value = unlocked([&] { return evaluated(value_of(self)); });
    Object equal = counterpart_of(value);
    if (!equal)
        equal = to_python(unlocked([&]() -> Any {
            auto const key = convert_to<I_Immutable>(value).unwrap();
            if (auto const own = try_property_value_of(key, I_Immutable::$$__hash__)) return script::checked(own);
            return internal::key_hash(key);
        }));
    Py_hash_t const hash = PyObject_Hash(equal.get());
    if (hash == -1) throw Raised();
    return hash;
}

// ---- The type

void deallocate(PyObject* self) {
    PyTypeObject* const type = Py_TYPE(self);
    Any value = std::move(reinterpret_cast<Proxy*>(self)->value);
    type->tp_free(self);
    Py_DECREF(type);

    PendingException const pending;
    bool const was_interrupted = t_interrupt;
    unlocked([&] { value = {}; });
    if (!t_interrupt || was_interrupted) return;
    // Nothing can be raised from here, so Ctrl-C comes again. The first one's traceback may hold the object whose
    // finalizer it stopped. That ends with it, and as another interrupt is pending, the finalizer does not run again.
    bool const is_ctrl_c = PyErr_GivenExceptionMatches(t_interrupt, PyExc_KeyboardInterrupt);
    Object(std::exchange(t_interrupt, PyObject_CallNoArgs(PyExc_KeyboardInterrupt))).reset();
    if (raise_interrupt() && is_ctrl_c && is_running()) PyErr_SetInterrupt();
}

/// Of a lazy value only its result would tell, so it passes.
bool can_be_called(Any const& value) {
    using internal::object_kind;
    return value.is(object_kind::callable) || value.is(object_kind::class_) || value.is(object_kind::computed) ||
           is_instance_of(value, internal::builtin_class::I_Callable);
}

/// The same for what a weak reference or a prototype leads to.
bool leads_to_callable(Any const& value) {
    using internal::prototype_walk;
    prototype_walk link(internal::resolve_if_weak(value), prototype_walk::unwrapping::none);
    while (link && !can_be_called(*link)) link.next();
    return static_cast<bool>(link);
}

/// Whether `I_Callable_Generic::cast` would take it.
bool is_callable(Any const& value) {
    bool const stands_alone = !value.is(internal::object_kind::weak_ref) && !value.get()->has_prototype();
    return can_be_called(value) || (!stands_alone && leads_to_callable(value));
}

constinit PyMethodDef g_methods[] = {
    {"__dir__", guarded<list_members>, METH_NOARGS, nullptr},
    {"__format__", guarded<format>, METH_O, nullptr},
    {},
};

constinit PyGetSetDef g_attributes[] = {
    {"__dict__", guarded<get_members>, nullptr, nullptr, nullptr},
    {"__doc__", guarded<get_documentation>, nullptr, nullptr, nullptr},
    {"__name__", guarded<get_name>, nullptr, nullptr, nullptr},
    {},
};

}  // namespace

void create_proxy_types() {
    std::vector<PyType_Slot> slots{
        {Py_tp_dealloc, reinterpret_cast<void*>(deallocate)},
        {Py_tp_methods, g_methods},
        {Py_tp_getset, g_attributes},
        slot<get_attribute>(Py_tp_getattro),
        slot<set_attribute>(Py_tp_setattro),
        slot<length>(Py_mp_length),
        slot<get_item>(Py_mp_subscript),
        slot<set_item>(Py_mp_ass_subscript),
        slot<contains>(Py_sq_contains),
        slot<iterate>(Py_tp_iter),
        slot<next>(Py_tp_iternext),
        slot<represent>(Py_tp_repr),
        slot<to_text>(Py_tp_str),
        slot<is_true>(Py_nb_bool),
        slot<to_int>(Py_nb_int),
        slot<to_float>(Py_nb_float),
        slot<hash>(Py_tp_hash),
    };
    slots.insert(slots.end(), operator_slots().begin(), operator_slots().end());
    slots.push_back({0, nullptr});
    constexpr unsigned kFlags = Py_TPFLAGS_DISALLOW_INSTANTIATION;
    PyType_Spec object{"quor.Object", sizeof(Proxy), 0, kFlags | Py_TPFLAGS_BASETYPE, slots.data()};
    Object base = owned(PyType_FromSpec(&object));

    PyType_Slot calling[] = {
        {Py_tp_dealloc, reinterpret_cast<void*>(deallocate)},
        {Py_tp_getset, g_attributes},  // A type without a documentation of its own hides an inherited one.
        slot<call_proxy>(Py_tp_call),
        {0, nullptr},
    };
    PyType_Spec callable{"quor.Callable", sizeof(Proxy), 0, kFlags, calling};
    g_callable_type = reinterpret_cast<PyTypeObject*>(owned(PyType_FromSpecWithBases(&callable, base.get())).release());
    g_proxy_type = reinterpret_cast<PyTypeObject*>(base.release());
    g_replacements = owned(PyDict_New()).release();
}

Object new_proxy(Any value) {
    Object proxy = owned(PyType_GenericAlloc(is_callable(value) ? g_callable_type : g_proxy_type, 0));
    new (&reinterpret_cast<Proxy*>(proxy.get())->value) Any(std::move(value));
    return proxy;
}

bool is_proxy(PyObject* object) noexcept {
    return Py_IS_TYPE(object, g_proxy_type) || Py_IS_TYPE(object, g_callable_type);
}

Any const& value_of(PyObject* proxy) noexcept { return reinterpret_cast<Proxy*>(proxy)->value; }

bool is_lazy(PyObject* proxy) noexcept { return value_of(proxy).is(internal::object_kind::computed); }

Object result_behind(PyObject* lazy) {
    return to_python(unlocked([&] { return evaluated(value_of(lazy)); }));
}

}  // namespace kestrimor::python
