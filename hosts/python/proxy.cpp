#include "hosts/python/proxy.h"

#include <optional>

#include "hosts/python/conversion.h"
#include "hosts/script/call_by_names.h"
#include "hosts/script/members.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/core/callable/closure.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/display.h"
#include "quor/core/module/Module.h"

namespace kestrimor::python {
namespace {

using script::evaluated;

struct Proxy {
    PyObject base;
    Any value;
};

PyTypeObject* g_proxy_type = nullptr;

/// What `body` gives, evaluated without the interpreter's lock, as a new reference for Python.
PyObject* result_of(auto const& body) {
    return to_python(script::checked(unlocked([&]() -> Any { return body(); }))).release();
}

// ---- Members

PyObject* get_attribute(PyObject* self, PyObject* name) {
    std::string_view const text = utf8_of(name);
    if (!text.starts_with("__"))
        if (auto const value = unlocked([&] { return script::member(value_of(self), text); }))
            return to_python(*value).release();
    return PyObject_GenericGetAttr(self, name);
}

int set_attribute(PyObject* self, PyObject* name, PyObject* value) {
    if (!value) raise(PyExc_TypeError, "a property cannot be deleted");
    std::string_view const text = utf8_of(name);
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

HashMap<String, Any> to_named_values(PyObject* keywords) {
    HashMap<String, Any> const named;
    PyObject *name, *value;
    for (Py_ssize_t position = 0; PyDict_Next(keywords, &position, &name, &value);)
        named.setUnsafe(String(utf8_of(name)), to_runtime(value));
    return named;
}

PyObject* call_proxy(PyObject* self, PyObject* arguments, PyObject* keywords) {
    auto const callable = unlocked([&] { return I_Callable_Generic::cast(evaluated(value_of(self))); });
    if (!callable) raise(PyExc_TypeError, "the object is not callable");
    auto const values = to_values(arguments);
    if (!keywords || PyDict_GET_SIZE(keywords) == 0) return result_of([&] { return callable.callWith(values); });

    HashMap<String, Any> const named = to_named_values(keywords);
    auto const result = unlocked([&] { return script::call_by_names(callable, values, named); });
    if (!result) {
        String const text = unlocked([&] { return script::refusal_of_names(callable); });
        raise(PyExc_TypeError, text.toStdString());
    }
    return to_python(script::checked(*result)).release();
}

// ---- Collections

Py_ssize_t length(PyObject* self) {
    auto const size = unlocked([&] { return script::member(value_of(self), "__len__"); });
    // `list(x)` asks for a length first, and goes on without one only after this very exception.
    if (!size) raise(PyExc_TypeError, "the object has no length");
    Py_ssize_t const count = PyNumber_AsSsize_t(to_python(*size).get(), PyExc_OverflowError);
    if (count == -1 && PyErr_Occurred()) throw Raised();
    if (count < 0) raise(PyExc_ValueError, "__len__() should return >= 0");
    return count;
}

PyObject* get_item(PyObject* self, PyObject* key) {
    Any const index = to_runtime(key);
    return result_of([&] { return script::item_of(evaluated(value_of(self)), index); });
}

int set_item(PyObject* self, PyObject* key, PyObject* value) {
    if (!value) raise(PyExc_TypeError, "an item is removed by a method of its collection");
    Any const arguments[] = {to_runtime(key), to_runtime(value)};
    unlocked([&] { script::checked(call_method(evaluated(value_of(self)), I_MutableMap_Generic::$set, arguments)); });
    return 0;
}

int contains(PyObject* self, PyObject* item) {
    Any const wanted = to_runtime(item);
    return unlocked([&] {
        return Boolean::from(
                   script::checked(call_method(evaluated(value_of(self)), I_Iterable_Generic::$contains, {&wanted, 1})))
            .value();
    });
}

PyObject* iterate(PyObject* self) {
    return result_of([&] { return call_method(evaluated(value_of(self)), I_Iterable_Generic::$iter, {}); });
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

PyObject* compare(PyObject* self, PyObject* other, int operation) {
    Any operand;
    try {
        operand = to_runtime(other);
    } catch (Raised) {
        PyErr_Clear();
        Py_RETURN_NOTIMPLEMENTED;
    }
    int const order = unlocked([&] { return compare_objects_value(evaluated(value_of(self)), operand); });
    if (order == kUnordered) return PyBool_FromLong(operation == Py_NE);
    Py_RETURN_RICHCOMPARE(order, 0, operation);
}

template <auto const& kMethod>
PyObject* apply(PyObject* left, PyObject* right) {
    Any const operands[] = {to_runtime(left), to_runtime(right)};
    return result_of([&] {
        Any const argument = evaluated(operands[1]);
        return call_method(evaluated(operands[0]), kMethod, {&argument, 1});
    });
}

/// Where the object lacks the method, Python goes on with the operator that makes a new one.
template <auto const& kMethod>
PyObject* apply_in_place(PyObject* self, PyObject* operand) {
    if (!unlocked([&] { return method_of(evaluated(value_of(self)), kMethod); })) Py_RETURN_NOTIMPLEMENTED;
    return apply<kMethod>(self, operand);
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
    // Nothing can be raised from here.
    if (!was_interrupted && raise_interrupt() && is_running()) PyErr_SetInterrupt();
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

constinit PyMethodDef g_methods[] = {{"__dir__", guarded<list_members>, METH_NOARGS, nullptr}, {}};

constinit PyGetSetDef g_attributes[] = {
    {"__doc__", guarded<get_documentation>, nullptr, nullptr, nullptr},
    {"__name__", guarded<get_name>, nullptr, nullptr, nullptr},
    {},
};

}  // namespace

void create_proxy_type() {
    PyType_Slot slots[] = {
        {Py_tp_dealloc, reinterpret_cast<void*>(deallocate)},
        {Py_tp_methods, g_methods},
        {Py_tp_getset, g_attributes},
        slot<get_attribute>(Py_tp_getattro),
        slot<set_attribute>(Py_tp_setattro),
        slot<call_proxy>(Py_tp_call),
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
        slot<apply<Any::$__or__>>(Py_nb_or),
        slot<apply<Any::$__and__>>(Py_nb_and),
        slot<apply<Any::$__add__>>(Py_nb_add),
        slot<apply<Any::$__sub__>>(Py_nb_subtract),
        slot<apply_in_place<Any::$__iadd__>>(Py_nb_inplace_add),
        slot<apply_in_place<Any::$__isub__>>(Py_nb_inplace_subtract),
        {0, nullptr},
    };
    PyType_Spec description{"quor.Object", sizeof(Proxy), 0, Py_TPFLAGS_DISALLOW_INSTANTIATION, slots};
    g_proxy_type = reinterpret_cast<PyTypeObject*>(owned(PyType_FromSpec(&description)).release());
}

Object new_proxy(Any value) {
    Object proxy = owned(PyType_GenericAlloc(g_proxy_type, 0));
    new (&reinterpret_cast<Proxy*>(proxy.get())->value) Any(std::move(value));
    return proxy;
}

bool is_proxy(PyObject* object) noexcept { return Py_IS_TYPE(object, g_proxy_type); }

Any const& value_of(PyObject* proxy) noexcept { return reinterpret_cast<Proxy*>(proxy)->value; }

}  // namespace kestrimor::python
