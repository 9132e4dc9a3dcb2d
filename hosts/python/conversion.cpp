#include "hosts/python/conversion.h"

#include <unordered_map>

#include "hosts/python/exceptions.h"
#include "hosts/python/function.h"
#include "hosts/python/plain_value.h"
#include "hosts/python/proxy.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/enums/I_Enum.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_sequence.h"
#include "quor/core/object/object_value_enum_value.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/immortal.h"
#include "quor/core/text/plain_string.h"

namespace kestrimor::python {
namespace {

using internal::object_kind;

/// Raises `RecursionError` for a container that holds itself.
class Nesting {
public:
    Nesting() {
        require_stack();
        if (Py_EnterRecursiveCall(" while converting a value")) throw Raised();
    }
    Nesting(Nesting const&) = delete;
    ~Nesting() { Py_LeaveRecursiveCall(); }
};

/// Text in Latin-1 has no surrogates to decode, so its characters are copied, which is faster.
Object from_utf16(std::u16string_view text) {
    Object copy = owned(PyUnicode_FromKindAndData(PyUnicode_2BYTE_KIND, text.data(), std::ssize(text)));
    if (PyUnicode_KIND(copy.get()) == PyUnicode_1BYTE_KIND) return copy;
    int little_endian = -1;
    auto const* bytes = reinterpret_cast<char const*>(text.data());
    return owned(PyUnicode_DecodeUTF16(bytes, std::ssize(text) * sizeof(char16_t), "replace", &little_endian));
}

/// One object for each constant of an enumeration, as scripts compare those by `is`. It stays, as the constant does.
Object proxy_of_constant(Any const& constant) {
    static internal::immortal<std::unordered_map<void const*, PyObject*>> proxies;
    PyObject*& proxy = (*proxies)[constant.get()];
    if (!proxy) proxy = new_proxy(constant).release();
    return Object(Py_NewRef(proxy));
}

Object to_int_or_proxy(Any const& value) {
    auto const& integer = value.object<internal::object_value_integer_base>();
    auto const* const member = internal::object_value_enum_value::of(value);
    // An enumerator from a database belongs to no certain enumeration: each read makes a new one.
    bool const is_constant =
        member && !member->name().isEmpty() && &member->class_value() != &I_Enum::definition.object();
    if (is_constant) return proxy_of_constant(value);
    return member || integer.is_pointer() ? new_proxy(value) : to_int(integer);
}

Object to_bytes(ByteArray const& bytes) {
    return owned(PyBytes_FromStringAndSize(bytes.view().data(), std::ssize(bytes.view())));
}

/// The items of a list or a tuple.
Object items_of(Any const& sequence, Containers containers) {
    Nesting const nesting;
    auto const items =
        unlocked([&] { return sequence.object<internal::object_value_sequence>().copy_and_load_items(); });
    return to_tuple(items, containers);
}

Object copy_of_map(Any const& map) {
    Nesting const nesting;
    return to_dict(unlocked([&] { return script::pairs_of(map); }));
}

Any to_integer(PyObject* number) {
    int overflow = 0;
    int64_t const value = PyLong_AsLongLongAndOverflow(number, &overflow);
    if (overflow < 0) raise(PyExc_OverflowError, "int too small to convert");
    if (overflow > 0) {
        uint64_t const large = PyLong_AsUnsignedLongLong(number);
        if (PyErr_Occurred()) throw Raised();
        return large;
    }
    if (value == -1 && PyErr_Occurred()) throw Raised();
    return value;
}

[[noreturn]] void raise_no_value(PyObject* object) {
    raise(PyExc_TypeError, std::string("the runtime has no value for a '") + Py_TYPE(object)->tp_name + "' object");
}

/// A number of another library, such as NumPy's. That has truth values which Python would take for 1 and 0, and arrays
/// that refuse unless they are a single number.
Any to_foreign_number(PyObject* object) {
    if (std::string_view(Py_TYPE(object)->tp_name).starts_with("numpy.bool")) return PyObject_IsTrue(object) == 1;
    if (Object const number{PyNumber_Index(object)}) return to_integer(number.get());
    if (!PyErr_ExceptionMatches(PyExc_TypeError)) throw Raised();
    raise_no_value(object);
}

ByteArray to_byte_array(char const* data, Py_ssize_t length) {
    return ByteArray(reinterpret_cast<unsigned char const*>(data), length);
}

Any to_tuple_value(PyObject* tuple) {
    internal::value_vector const values = to_values(tuple);
    return unlocked([&] { return I_Tuple_Generic::createInstance(values); });
}

Any to_map(PyObject* dict) {
    Pairs pairs;
    Object const snapshot = owned(PyDict_Copy(dict));
    PyObject *key, *value;
    for (Py_ssize_t position = 0; PyDict_Next(snapshot.get(), &position, &key, &value);)
        pairs.emplace_back(to_runtime(key), to_runtime(value));
    return unlocked([&] { return script::new_map(pairs); });
}

}  // namespace

std::string_view utf8_of(PyObject* text) {
    Py_ssize_t length = 0;
    char const* const utf8 = PyUnicode_AsUTF8AndSize(text, &length);
    if (!utf8) throw Raised();
    return std::string_view(utf8, length);
}

std::string_view valid_utf8_of(PyObject* text) noexcept {
    Py_ssize_t length = 0;
    char const* const utf8 = text && PyUnicode_Check(text) ? PyUnicode_AsUTF8AndSize(text, &length) : nullptr;
    PyErr_Clear();
    return utf8 ? std::string_view(utf8, length) : std::string_view();
}

Object to_str(String const& string) {
    auto const* object = string.object_if<internal::object_value_string>();
    // An instance of a class of texts gets its text from a method.
    if (!object) return to_str(unlocked([&] { return internal::plain_string(string).handle(); }));
    if (!object->is_stored_as_u8()) return from_utf16(object->u16());
    std::string_view const utf8 = object->u8();
    return owned(PyUnicode_DecodeUTF8(utf8.data(), std::ssize(utf8), "replace"));
}

Object to_int(internal::object_value_integer_base const& integer) {
    return owned(integer.is_signed() ? PyLong_FromLongLong(integer.to_int64())
                                     : PyLong_FromUnsignedLongLong(integer.to_uint64()));
}

Object to_python(Any const& value, Containers containers) {
    bool const copied = containers == Containers::copied;
    switch (value.kind()) {
        case object_kind::none: return Object(Py_NewRef(Py_None));
        case object_kind::boolean: return owned(PyBool_FromLong(value.isTrue()));
        case object_kind::integer: return to_int_or_proxy(value);
        case object_kind::float_: return owned(PyFloat_FromDouble(internal::borrowed<Float>(value.get())->value()));
        case object_kind::string: return to_str(*internal::borrowed<String>(value.get()));
        case object_kind::byte_array: return to_bytes(*internal::borrowed<ByteArray>(value.get()));
        case object_kind::tuple: return items_of(value, containers);
        case object_kind::list:
            return copied ? owned(PySequence_List(items_of(value, containers).get())) : new_proxy(value);
        case object_kind::hash_map: return copied ? copy_of_map(value) : new_proxy(value);
        default: return new_proxy(value);
    }
}

Object to_tuple(std::span<Any const> values, Containers containers) {
    Object tuple = owned(PyTuple_New(std::ssize(values)));
    for (size_t i = 0; i < values.size(); ++i)
        PyTuple_SET_ITEM(tuple.get(), i, to_python(values[i], containers).release());
    return tuple;
}

Object to_dict(Pairs const& pairs) {
    Object dict = owned(PyDict_New());
    for (auto const& [key, value] : pairs)
        check(PyDict_SetItem(dict.get(), to_python(key).get(), to_python(value, Containers::copied).get()));
    return dict;
}

Any to_runtime(PyObject* object) {
    if (object == Py_None) return {};
    if (is_proxy(object)) return value_of(object);
    if (PyBool_Check(object)) return object == Py_True;
    if (PyLong_Check(object)) return to_integer(object);
    if (PyFloat_Check(object)) return PyFloat_AS_DOUBLE(object);
    if (PyUnicode_Check(object)) return utf8_of(object);
    if (PyBytes_Check(object)) return to_byte_array(PyBytes_AS_STRING(object), PyBytes_GET_SIZE(object));
    if (PyByteArray_Check(object)) return to_byte_array(PyByteArray_AS_STRING(object), PyByteArray_GET_SIZE(object));
    if (PyMemoryView_Check(object)) return to_runtime(owned(PyBytes_FromObject(object)).get());

    Nesting const nesting;
    if (PyList_Check(object)) return List_Generic(to_values(object));
    if (PyTuple_Check(object)) return to_tuple_value(object);
    if (PyDict_Check(object)) return to_map(object);
    if (PyCallable_Check(object)) return to_callable(object);
    if (Any const counterpart = to_runtime_counterpart(object)) return counterpart;
    if (PyIndex_Check(object)) return to_foreign_number(object);
    raise_no_value(object);
}

std::optional<Any> value_if_any(PyObject* object) {
    try {
        return to_runtime(object);
    } catch (...) {
        raise_current();
        // Ctrl-C and a lack of memory say nothing about the value.
        if (!PyErr_ExceptionMatches(PyExc_Exception) || PyErr_ExceptionMatches(PyExc_MemoryError)) throw Raised();
        PyErr_Clear();
        return std::nullopt;
    }
}

internal::value_vector to_values(PyObject* sequence) {
    Object const snapshot = owned(PySequence_Tuple(sequence));
    internal::value_vector values;
    for (Py_ssize_t i = 0; i < PyTuple_GET_SIZE(snapshot.get()); ++i)
        values.push_back(to_runtime(PyTuple_GET_ITEM(snapshot.get(), i)));
    return values;
}

bool may_wait(Any const& value) noexcept {
    if (internal::is_wrapped(value) || (value && value.get()->has_prototype())) return true;
    auto const* const instance = value.object_if<internal::object_value_instance>();
    return instance && instance->class_value().property_slot(Any::$$__class__);
}

}  // namespace kestrimor::python
