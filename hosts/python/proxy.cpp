#include "hosts/python/proxy.h"

#include <algorithm>
#include <optional>

#include "hosts/python/conversion.h"
#include "hosts/script/call_by_names.h"
#include "hosts/script/members.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/callable/closure.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/inspection/compare_objects.h"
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

/// What `body` gives, evaluated without the interpreter's lock, as a new reference for Python.
PyObject* result_of(auto const& body) {
    return to_python(script::checked(unlocked([&]() -> Any { return body(); }))).release();
}

bool is_lazy(PyObject* proxy) noexcept { return value_of(proxy).is(internal::object_kind::computed); }

/// The result of a lazy value as Python sees it.
Object result_behind(PyObject* lazy) {
    return to_python(unlocked([&] { return evaluated(value_of(lazy)); }));
}

/// What takes part in an operation: the result of a lazy value, and any other object itself.
Object operand_of(PyObject* object) {
    return is_proxy(object) && is_lazy(object) ? result_behind(object) : Object(Py_NewRef(object));
}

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

PyObject* get_attribute(PyObject* self, PyObject* name) {
    std::string_view const text = utf8_of(name);
    if (PyDict_GET_SIZE(g_replacements) > 0)
        if (PyObject* const replacement = replacement_of(self, name)) return Py_NewRef(replacement);
    if (text.starts_with("__")) return PyObject_GenericGetAttr(self, name);
    if (auto const value = unlocked([&] { return script::member(value_of(self), text); }))
        return to_python(*value).release();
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
    unlocked([&] { script::set_member(evaluated(value_of(self)), text, converted); });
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

/// The runtime's value for one side of an operator; nothing if it has none, so that Python asks the other side.
std::optional<Any> value_for_operator(PyObject* side) {
    try {
        return to_runtime(side);
    } catch (Raised) {
        if (!PyErr_ExceptionMatches(PyExc_Exception)) throw;  // Such as Ctrl-C.
        PyErr_Clear();
        return std::nullopt;
    }
}

PyObject* compare(PyObject* self, PyObject* other, int operation) {
    std::optional<Any> const operand = value_for_operator(other);
    if (!operand) Py_RETURN_NOTIMPLEMENTED;
    int const order = unlocked([&] { return compare_objects_value(evaluated(value_of(self)), *operand); });
    if (order == kUnordered) return PyBool_FromLong(operation == Py_NE);
    Py_RETURN_RICHCOMPARE(order, 0, operation);
}

// ---- Operators

/// What the method of the left operand gives; `Py_NotImplemented` if it has none.
template <auto const& kMethod>
PyObject* call_operator(PyObject* left, PyObject* right) {
    std::optional<Any> const self = value_for_operator(left), operand = value_for_operator(right);
    if (!self || !operand || !unlocked([&] { return method_of(*self, kMethod); })) Py_RETURN_NOTIMPLEMENTED;
    return result_of([&] { return call_method(*self, kMethod, {&*operand, 1}); });
}

/// Values of Python's own, such as a lazy number gives, meet in Python's operator, and others in the runtime's, if it
/// has one.
template <auto kOperator, auto const&... kMethod>
PyObject* apply(PyObject* left, PyObject* right) {
    Object const first = operand_of(left), second = operand_of(right);
    if (!is_proxy(first.get()) && !is_proxy(second.get())) return owned(kOperator(first.get(), second.get())).release();
    if constexpr (sizeof...(kMethod) > 0) return call_operator<kMethod...>(first.get(), second.get());
    Py_RETURN_NOTIMPLEMENTED;
}

/// Where the object lacks the method, Python goes on with the operator that makes a new one.
template <auto const& kMethod>
PyObject* apply_in_place(PyObject* self, PyObject* other) {
    Object const first = operand_of(self);
    if (!is_proxy(first.get())) Py_RETURN_NOTIMPLEMENTED;
    return call_operator<kMethod>(first.get(), operand_of(other).get());
}

template <auto kOperator>
PyObject* apply_alone(PyObject* self) {
    Object const operand = operand_of(self);
    if (is_proxy(operand.get())) raise(PyExc_TypeError, "the object is no number");
    return owned(kOperator(operand.get())).release();
}

PyObject* to_power(PyObject* base, PyObject* exponent, PyObject* modulus) {
    if (modulus != Py_None) Py_RETURN_NOTIMPLEMENTED;
    return apply<[](PyObject* left, PyObject* right) { return PyNumber_Power(left, right, Py_None); }>(base, exponent);
}

/// Writes a lazy value as its result is written.
PyObject* format(PyObject* self, PyObject* pattern) {
    if (utf8_of(pattern).empty()) return owned(PyObject_Str(self)).release();
    Object const operand = operand_of(self);
    if (is_proxy(operand.get())) raise(PyExc_TypeError, "the object takes no format");
    return owned(PyObject_Format(operand.get(), pattern)).release();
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

/// `Function` with its C++ exceptions turned into Python's.
template <auto Function, class Result, class... Arguments>
Result guarded(Arguments... arguments) {
    constexpr bool kGivesObject = std::is_same_v<Result, PyObject*>;
    Result result;
    try {
        result = Function(arguments...);
    } catch (...) {
        raise_current();
        if constexpr (kGivesObject) {
            result = nullptr;
        } else {
            result = -1;
        }
    }
    if (!t_interrupt) [[likely]]
        return result;
    raise_interrupt();
    if constexpr (kGivesObject) {
        Py_XDECREF(result);
        return nullptr;
    } else {
        return -1;
    }
}

template <auto Function>
PyType_Slot slot(int id) {
    decltype(Function) const function = guarded<Function>;
    return {id, reinterpret_cast<void*>(function)};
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
    PyType_Slot slots[] = {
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
        slot<compare>(Py_tp_richcompare),
        slot<apply<PyNumber_Or, Any::$__or__>>(Py_nb_or),
        slot<apply<PyNumber_And, Any::$__and__>>(Py_nb_and),
        slot<apply<PyNumber_Add, Any::$__add__>>(Py_nb_add),
        slot<apply<PyNumber_Subtract, Any::$__sub__>>(Py_nb_subtract),
        slot<apply<PyNumber_Multiply, Any::$__mul__>>(Py_nb_multiply),
        slot<apply<PyNumber_TrueDivide, Any::$__div__>>(Py_nb_true_divide),
        slot<apply<PyNumber_FloorDivide>>(Py_nb_floor_divide),
        slot<apply<PyNumber_Remainder>>(Py_nb_remainder),
        slot<apply<PyNumber_Divmod>>(Py_nb_divmod),
        slot<to_power>(Py_nb_power),
        slot<apply_alone<PyNumber_Index>>(Py_nb_index),
        slot<apply_alone<PyNumber_Positive>>(Py_nb_positive),
        slot<apply_alone<PyNumber_Negative>>(Py_nb_negative),
        slot<apply_alone<PyNumber_Absolute>>(Py_nb_absolute),
        slot<apply_in_place<Any::$__iadd__>>(Py_nb_inplace_add),
        slot<apply_in_place<Any::$__isub__>>(Py_nb_inplace_subtract),
        slot<apply_in_place<Any::$__imul__>>(Py_nb_inplace_multiply),
        slot<apply_in_place<Any::$__idiv__>>(Py_nb_inplace_true_divide),
        {0, nullptr},
    };
    constexpr unsigned kFlags = Py_TPFLAGS_DISALLOW_INSTANTIATION;
    PyType_Spec object{"quor.Object", sizeof(Proxy), 0, kFlags | Py_TPFLAGS_BASETYPE, slots};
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

}  // namespace kestrimor::python
