#include "hosts/python/proxy.h"

#include <algorithm>
#include <optional>

#include "hosts/python/conversion.h"

namespace kestrimor::python {
namespace {

struct Proxy {
    PyObject base;
    Quor_Object* handle;
};

PyTypeObject* g_proxy_type = nullptr;

/// What `body` gives, evaluated without the interpreter's lock, as a new reference for Python.
PyObject* result_of(auto const& body) { return to_python(unlocked(body)).release(); }

char const* name_of(PyObject* name) {
    char const* const text = PyUnicode_AsUTF8(name);
    if (!text) throw Raised();
    return text;
}

// ---- Members

bool takes_instance(Quor_Object* getter) {
    return !Quor_Boolean_Value(property(getter, "isIndependent")) &&
           Quor_Integer_Value(property(getter, "parameterCount")) > 0;
}

/// Plain lookup on a class sees only what every class has, not what this one defines. A property of the instances
/// gives its getter, which takes the instance as a method does.
std::optional<Ref> class_member(Quor_Object* cls, Quor_Object* name) {
    if (Ref method = call_method(cls, "definedMethod", {name}); !Quor_None_Check(method)) return method;
    Ref const defined = call_method(cls, "definedProperty", {name});
    if (Quor_None_Check(defined)) return std::nullopt;
    Ref const getter = property(defined, "getter");
    return takes_instance(getter) ? getter : call_method(defined, "getValue", {cls});
}

/// Plain lookup on a lazy value evaluates it, and sees only the members of its result.
std::optional<Ref> lazy_member(Quor_Object* lazy, Quor_Object* name) {
    if (!Quor_None_Check(call("quor.raw_property_of", {lazy, name})))
        return call("quor.raw_property_value_of", {lazy, name});
    Ref const method = call("quor.raw_method_of", {lazy, name});
    if (Quor_None_Check(method)) return std::nullopt;
    return call_method(method, "bindInstance", {lazy});
}

std::optional<Ref> member(Quor_Object* object, char const* name) {
    Ref const key = new_string(name);
    if (Quor_Lazy_Check(object))
        if (auto found = lazy_member(object, key)) return found;
    if (!Quor_None_Check(call("quor.property_of", {object, key}))) return property(object, name);
    if (Ref method{Quor_BoundMethod(object, name)}) return method;
    if (Quor_Class_Check(object))
        if (auto found = class_member(object, key)) return found;

    // A class may answer for properties that it does not declare.
    Ref value(Quor_GetPropertyValue(object, name));
    return Quor_Error_Check(value) ? std::nullopt : std::optional(value);
}

PyObject* get_attribute(PyObject* self, PyObject* name) {
    char const* const text = name_of(name);
    if (!std::string_view(text).starts_with("__"))
        if (auto const value = unlocked([&] { return member(handle_of(self), text); }))
            return to_python(*value).release();
    return PyObject_GenericGetAttr(self, name);
}

int set_attribute(PyObject* self, PyObject* name, PyObject* value) {
    if (!value) raise(PyExc_TypeError, "a property cannot be deleted");
    char const* const text = name_of(name);
    Ref const converted = to_runtime(value);
    unlocked([&] { set_property(handle_of(self), text, converted); });
    return 0;
}

PyObject* call_proxy(PyObject* self, PyObject* arguments, PyObject* keywords) {
    if (keywords && PyDict_GET_SIZE(keywords) > 0) raise(PyExc_TypeError, "the runtime takes no keyword arguments");
    Ref const list = to_list(arguments);
    return result_of([&] { return call_with(handle_of(self), list); });
}

// ---- Collections

Py_ssize_t length(PyObject* self) {
    auto const size = unlocked([&] { return member(handle_of(self), "__len__"); });
    // `list(x)` asks for a length first, and goes on without one only after this very exception.
    if (!size) raise(PyExc_TypeError, "the object has no length");
    return std::max<int64_t>(checked_read(Quor_Integer_Value, *size), 0);
}

PyObject* get_item(PyObject* self, PyObject* key) {
    Ref const index = to_runtime(key);
    return result_of([&] {
        Ref const at(Quor_Integer_Check(index) ? Quor_BoundMethod(handle_of(self), "at") : nullptr);
        return at ? call(at, {index}) : call_method(handle_of(self), "get", {index});
    });
}

int set_item(PyObject* self, PyObject* key, PyObject* value) {
    if (!value) raise(PyExc_TypeError, "an item is removed by a method of its collection");
    Ref const index = to_runtime(key);
    Ref const item = to_runtime(value);
    unlocked([&] { call_method(handle_of(self), "set", {index, item}); });
    return 0;
}

int contains(PyObject* self, PyObject* item) {
    Ref const wanted = to_runtime(item);
    return unlocked([&] { return Quor_Boolean_Value(call_method(handle_of(self), "contains", {wanted})); });
}

PyObject* iterate(PyObject* self) {
    Ref const next = unlocked([&] { return Ref(Quor_BoundMethod(call_method(handle_of(self), "iter"), "next")); });
    // No item equals this sentinel: the iteration ends when `next` raises StopIteration.
    return PyCallIter_New(new_proxy(next).get(), Py_Ellipsis);
}

// ---- Values

PyObject* represent(PyObject* self) {
    return result_of([&] { return call("quor.display", {handle_of(self)}); });
}

PyObject* to_text(PyObject* self) {
    return result_of([&] { return call_method(new_string("{}"), "arg", {handle_of(self)}); });
}

template <auto Read>
auto read(PyObject* self) {
    return unlocked([&] { return checked_read(Read, handle_of(self)); });
}

int is_true(PyObject* self) {
    return unlocked([&] { return Quor_Boolean_Value(handle_of(self)); });
}

PyObject* to_int(PyObject* self) { return PyLong_FromLongLong(read<Quor_Integer_Value>(self)); }
PyObject* to_float(PyObject* self) { return PyFloat_FromDouble(read<Quor_Float_Value>(self)); }

Py_hash_t hash(PyObject* self) {
    // An enumeration's value equals its number, so it hashes like it.
    Object const number = owned(result_of([&] {
        Quor_Object* const object = handle_of(self);
        return Quor_Integer_Check(object) ? made(Quor_Integer_New(Quor_Integer_Value(object)))
                                          : call("quor.hash_of", {object});
    }));
    return PyObject_Hash(number.get());
}

PyObject* compare(PyObject* self, PyObject* other, int operation) {
    Ref operand;
    try {
        operand = to_runtime(other);
    } catch (Raised) {
        PyErr_Clear();
        Py_RETURN_NOTIMPLEMENTED;
    }
    int64_t const order =
        unlocked([&] { return Quor_Integer_Value(call("quor.compare_objects", {handle_of(self), operand})); });
    if (order < -1 || order > 1) return PyBool_FromLong(operation == Py_NE);
    Py_RETURN_RICHCOMPARE(order, 0, operation);
}

PyObject* apply(char const* method, PyObject* left, PyObject* right) {
    Ref const receiver = to_runtime(left);
    Ref const operand = to_runtime(right);
    return result_of([&] { return call_method(receiver, method, {operand}); });
}

PyObject* bit_or(PyObject* left, PyObject* right) { return apply("__or__", left, right); }
PyObject* bit_and(PyObject* left, PyObject* right) { return apply("__and__", left, right); }
PyObject* add(PyObject* left, PyObject* right) { return apply("__add__", left, right); }
PyObject* subtract(PyObject* left, PyObject* right) { return apply("__sub__", left, right); }

// ---- The type

void deallocate(PyObject* self) {
    PyTypeObject* const type = Py_TYPE(self);
    Quor_Object* const handle = handle_of(self);
    type->tp_free(self);
    Py_DECREF(type);

    // The object's finalizer may run Python code, which must not see an exception that is on its way up.
    PyObject *exception_type, *exception, *traceback;
    PyErr_Fetch(&exception_type, &exception, &traceback);
    unlocked([&] { Quor_DecRef(handle); });
    PyErr_Restore(exception_type, exception, traceback);
}

/// `Function` with its C++ exceptions turned into Python's.
template <auto Function, class Result, class... Arguments>
Result guarded(Arguments... arguments) {
    try {
        return Function(arguments...);
    } catch (...) {
        raise_current();
        if constexpr (std::is_pointer_v<Result>) {
            return nullptr;
        } else {
            return -1;
        }
    }
}

template <auto Function>
PyType_Slot slot(int id) {
    decltype(Function) const function = guarded<Function>;
    return {id, reinterpret_cast<void*>(function)};
}

}  // namespace

void create_proxy_type() {
    PyType_Slot slots[] = {
        {Py_tp_dealloc, reinterpret_cast<void*>(deallocate)},
        slot<get_attribute>(Py_tp_getattro),
        slot<set_attribute>(Py_tp_setattro),
        slot<call_proxy>(Py_tp_call),
        slot<length>(Py_mp_length),
        slot<get_item>(Py_mp_subscript),
        slot<set_item>(Py_mp_ass_subscript),
        slot<contains>(Py_sq_contains),
        slot<iterate>(Py_tp_iter),
        slot<represent>(Py_tp_repr),
        slot<to_text>(Py_tp_str),
        slot<is_true>(Py_nb_bool),
        slot<to_int>(Py_nb_int),
        slot<to_float>(Py_nb_float),
        slot<hash>(Py_tp_hash),
        slot<compare>(Py_tp_richcompare),
        slot<bit_or>(Py_nb_or),
        slot<bit_and>(Py_nb_and),
        slot<add>(Py_nb_add),
        slot<subtract>(Py_nb_subtract),
        {0, nullptr},
    };
    PyType_Spec description{"quor.Object", sizeof(Proxy), 0, Py_TPFLAGS_DISALLOW_INSTANTIATION, slots};
    g_proxy_type = reinterpret_cast<PyTypeObject*>(owned(PyType_FromSpec(&description)).release());
}

Object new_proxy(Quor_Object* object) {
    Object proxy = owned(PyType_GenericAlloc(g_proxy_type, 0));
    reinterpret_cast<Proxy*>(proxy.get())->handle = Quor_NewRef(object);
    return proxy;
}

bool is_proxy(PyObject* object) noexcept { return Py_IS_TYPE(object, g_proxy_type); }

Quor_Object* handle_of(PyObject* proxy) noexcept { return reinterpret_cast<Proxy*>(proxy)->handle; }

}  // namespace kestrimor::python
