#include "hosts/python/conversion.h"

#include <datetime.h>

#include "hosts/python/function.h"
#include "hosts/python/proxy.h"

namespace kestrimor::python {
namespace {

PyObject* g_exception_class = nullptr;

/// Raises `RecursionError` for a container that holds itself.
class Nesting {
public:
    Nesting() {
        if (Py_EnterRecursiveCall(" while converting a value")) throw Raised();
    }
    Nesting(Nesting const&) = delete;
    ~Nesting() { Py_LeaveRecursiveCall(); }
};

Object to_str(std::string_view utf8) { return owned(PyUnicode_DecodeUTF8(utf8.data(), std::ssize(utf8), "replace")); }

Object to_int(Quor_Object* integer) {
    int64_t const value = Quor_Integer_Value(integer);
    bool const is_unsigned = value < 0 && unlocked([&] { return is_large_unsigned(integer); });
    return owned(is_unsigned ? PyLong_FromUnsignedLongLong(static_cast<uint64_t>(value)) : PyLong_FromLongLong(value));
}

Object to_tuple(Quor_Object* sequence, Containers containers) {
    std::vector<Ref> const items = unlocked([&] { return items_of(sequence); });
    Object tuple = owned(PyTuple_New(std::ssize(items)));
    for (size_t i = 0; i < items.size(); ++i)
        PyTuple_SET_ITEM(tuple.get(), i, to_python(items[i], containers).release());
    return tuple;
}

std::string_view utf8_of(PyObject* text) {
    Py_ssize_t length = 0;
    char const* const utf8 = PyUnicode_AsUTF8AndSize(text, &length);
    if (!utf8) throw Raised();
    return std::string_view(utf8, length);
}

/// The C interface makes only signed integers, so this one goes by way of its digits.
Ref to_large_unsigned(PyObject* number) {
    uint64_t const value = PyLong_AsUnsignedLongLong(number);
    if (PyErr_Occurred()) throw Raised();
    return unlocked([&] { return call("quor.Integer", {new_string(std::to_string(value))}); });
}

Ref to_integer(PyObject* number) {
    int overflow = 0;
    int64_t const value = PyLong_AsLongLongAndOverflow(number, &overflow);
    if (overflow > 0) return to_large_unsigned(number);
    if (overflow < 0) raise(PyExc_OverflowError, "int too small to convert");
    if (value == -1 && PyErr_Occurred()) throw Raised();
    return made(Quor_Integer_New(value));
}

Ref to_bytes(char const* data, Py_ssize_t length) {
    return made(Quor_ByteArray_New(reinterpret_cast<uint8_t const*>(data), int_length(length)));
}

bool is_datetime(PyObject* object) {
    if (!PyDateTimeAPI) PyDateTime_IMPORT;
    if (!PyDateTimeAPI) throw Raised();
    return PyDateTime_Check(object);
}

Ref to_date_time(PyObject* datetime) {
    Object const text = owned(PyObject_CallMethod(datetime, "isoformat", nullptr));
    Ref const iso_text = new_string(utf8_of(text.get()));
    return unlocked([&] { return call("quor.DateTime.fromISOString", {iso_text}); });
}

Ref to_runtime_tuple(PyObject* tuple) {
    Ref const items = to_list(tuple);
    return unlocked([&] { return tuple_of(items); });
}

Ref to_map(PyObject* dict) {
    Pairs pairs;
    Object const snapshot = owned(PyDict_Copy(dict));
    PyObject *key, *value;
    for (Py_ssize_t position = 0; PyDict_Next(snapshot.get(), &position, &key, &value);)
        pairs.emplace_back(to_runtime(key), to_runtime(value));
    return unlocked([&] { return new_map(pairs); });
}

void raise_failure(Failure const& failure) {
    if (unlocked([&] { return is_kind_of(failure.error, "quor.StopIteration"); }))
        return PyErr_SetNone(PyExc_StopIteration);
    Object const exception = owned(PyObject_CallOneArg(g_exception_class, to_str(failure.message()).get()));
    check(PyObject_SetAttrString(exception.get(), "error", new_proxy(failure.error).get()));
    PyErr_SetObject(g_exception_class, exception.get());
}

Object take_exception() noexcept {
    PyObject *type, *exception, *traceback;
    PyErr_Fetch(&type, &exception, &traceback);
    PyErr_NormalizeException(&type, &exception, &traceback);
    Py_XDECREF(type);
    Py_XDECREF(traceback);
    return Object(exception);
}

}  // namespace

Object to_python(Quor_Object* value, Containers containers) {
    Nesting const nesting;
    bool const copied = containers == Containers::copied;
    switch (unlocked([&] { return kind_of(value); })) {
        case Kind::none: return Object(Py_NewRef(Py_None));
        case Kind::boolean: return owned(PyBool_FromLong(Quor_Boolean_Value(value)));
        case Kind::integer: return to_int(value);
        case Kind::float_: return owned(PyFloat_FromDouble(Quor_Float_Value(value)));
        case Kind::string: return to_str(text_of(value));
        case Kind::bytes: {
            std::string_view const bytes = bytes_of(value);
            return owned(PyBytes_FromStringAndSize(bytes.data(), std::ssize(bytes)));
        }
        case Kind::tuple: return to_tuple(value, containers);
        case Kind::list:
            if (copied) return owned(PySequence_List(to_tuple(value, containers).get()));
            break;
        case Kind::map:
            if (copied) return to_dict(unlocked([&] { return pairs_of(value); }));
            break;
        case Kind::other: break;
    }
    return new_proxy(value);
}

Object to_dict(Pairs const& pairs) {
    Object dict = owned(PyDict_New());
    for (auto const& [key, value] : pairs)
        check(PyDict_SetItem(dict.get(), to_python(key).get(), to_python(value, Containers::copied).get()));
    return dict;
}

Ref to_runtime(PyObject* object) {
    Nesting const nesting;
    if (object == Py_None) return {};
    if (is_proxy(object)) return Ref::share(handle_of(object));
    if (PyBool_Check(object)) return Ref::share(object == Py_True ? Quor_TRUE() : Quor_FALSE());
    if (PyLong_Check(object)) return to_integer(object);
    if (PyFloat_Check(object)) return made(Quor_Float_New(PyFloat_AS_DOUBLE(object)));
    if (PyUnicode_Check(object)) return new_string(utf8_of(object));
    if (PyBytes_Check(object)) return to_bytes(PyBytes_AS_STRING(object), PyBytes_GET_SIZE(object));
    if (PyByteArray_Check(object)) return to_bytes(PyByteArray_AS_STRING(object), PyByteArray_GET_SIZE(object));
    if (PyList_Check(object)) return to_list(object);
    if (PyTuple_Check(object)) return to_runtime_tuple(object);
    if (PyDict_Check(object)) return to_map(object);
    if (PyCallable_Check(object)) return to_callable(object);
    if (is_datetime(object)) return to_date_time(object);
    raise(PyExc_TypeError, std::string("the runtime has no value for a '") + Py_TYPE(object)->tp_name + "' object");
}

Ref to_list(PyObject* sequence) {
    Object const snapshot = owned(PySequence_Tuple(sequence));
    Ref list = new_list();
    for (Py_ssize_t i = 0; i < PyTuple_GET_SIZE(snapshot.get()); ++i)
        append(list, to_runtime(PyTuple_GET_ITEM(snapshot.get(), i)));
    return list;
}

PyObject* create_exception_class() {
    g_exception_class = owned(PyErr_NewException("builtins.QuorError", PyExc_RuntimeError, nullptr)).release();
    return g_exception_class;
}

void raise_current() noexcept {
    try {
        try {
            throw;
        } catch (Failure const& failure) {
            raise_failure(failure);
        }
    } catch (Raised) {
        // It is set already.
    } catch (...) {
        PyErr_NoMemory();
    }
}

void fail_with_exception() {
    Object const exception = take_exception();
    if (PyErr_GivenExceptionMatches(exception.get(), g_exception_class)) {
        Object const error(PyObject_GetAttrString(exception.get(), "error"));
        if (error && is_proxy(error.get())) checked(Quor_NewRef(handle_of(error.get())));
        PyErr_Clear();
    }
    Object const text(PyObject_Str(exception.get()));
    char const* const detail = text ? PyUnicode_AsUTF8(text.get()) : nullptr;
    PyErr_Clear();
    std::string const name = Py_TYPE(exception.get())->tp_name;
    fail(detail && *detail ? name + ": " + detail : name);
}

}  // namespace kestrimor::python
