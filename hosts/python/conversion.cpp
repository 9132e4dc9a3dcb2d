#include "hosts/python/conversion.h"

#include <datetime.h>

#include <atomic>
#include <optional>
#include <tuple>

#include "hosts/python/function.h"
#include "hosts/python/proxy.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/support/recursion_guard.h"

namespace kestrimor::python {
namespace {

using internal::object_kind;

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

Object to_str(String const& string) {
    std::string_view const utf8 = string.viewUtf8();
    return owned(PyUnicode_DecodeUTF8(utf8.data(), std::ssize(utf8), "replace"));
}

Object to_int(Any const& value) {
    auto const& integer = value.object<internal::object_value_integer_base>();
    if (integer.is_enum() || integer.is_pointer()) return new_proxy(value);
    return owned(integer.is_signed() ? PyLong_FromLongLong(integer.to_int64())
                                     : PyLong_FromUnsignedLongLong(integer.to_uint64()));
}

Object to_bytes(ByteArray const& bytes) {
    return owned(PyBytes_FromStringAndSize(bytes.view().data(), std::ssize(bytes.view())));
}

/// The items of a list or a tuple.
Object items_of(Any const& sequence, Containers containers) {
    Nesting const nesting;
    auto const items = unlocked([&] { return I_Iterable_Generic::cast(sequence).collect().unwrap().copyItems(); });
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

/// The seconds east of UTC; nothing for a time without a zone.
std::optional<int32_t> offset_of(PyObject* time) {
    Object const offset = owned_result([&] { return PyObject_CallMethod(time, "utcoffset", nullptr); });
    if (offset.get() == Py_None) return std::nullopt;
    constexpr int32_t kSecondsPerDay = 24 * 60 * 60;
    return PyDateTime_DELTA_GET_DAYS(offset.get()) * kSecondsPerDay + PyDateTime_DELTA_GET_SECONDS(offset.get());
}

Time to_time(int hour, int minute, int second, int microseconds, std::optional<int32_t> offset) {
    uint32_t const nanoseconds = microseconds * 1000;
    return offset ? Time(hour, minute, second, nanoseconds, *offset) : Time(hour, minute, second, nanoseconds);
}

/// A date, a time or both; an empty handle for any other object.
Any to_moment(PyObject* object) {
    if (!PyDateTimeAPI) PyDateTime_IMPORT;
    if (!PyDateTimeAPI) throw Raised();
    bool const has_date = PyDate_Check(object);
    bool const has_time = PyDateTime_Check(object) || PyTime_Check(object);
    if (!has_date && !has_time) return {};

    auto const offset = has_time ? offset_of(object) : std::nullopt;
    return unlocked([&]() -> Any {
        if (!has_date)
            return to_time(PyDateTime_TIME_GET_HOUR(object), PyDateTime_TIME_GET_MINUTE(object),
                           PyDateTime_TIME_GET_SECOND(object), PyDateTime_TIME_GET_MICROSECOND(object), offset);
        Date const date(PyDateTime_GET_YEAR(object), PyDateTime_GET_MONTH(object), PyDateTime_GET_DAY(object));
        if (!has_time) return date;
        return DateTime(date,
                        to_time(PyDateTime_DATE_GET_HOUR(object), PyDateTime_DATE_GET_MINUTE(object),
                                PyDateTime_DATE_GET_SECOND(object), PyDateTime_DATE_GET_MICROSECOND(object), offset));
    });
}

/// The cause of an Error that Python raised: the exception or, if that holds this very Error, only its traceback.
class PythonCause : public std::exception {
public:
    explicit PythonCause(Object origin) : origin_(std::make_shared<Origin>(std::move(origin))) {}

    /// Borrowed from the Error.
    PyObject* give_back() const noexcept {
        origin_->was_given_back = true;
        return origin_->object.get();
    }

private:
    struct Origin {
        explicit Origin(Object given) noexcept : object(std::move(given)) {}
        Origin(Origin const&) = delete;
        ~Origin() {
            if (Entry const entry; entry) {
                // Ctrl-C still counts when it fell into a callback whose errors nobody takes.
                if (!was_given_back && PyErr_GivenExceptionMatches(object.get(), PyExc_KeyboardInterrupt))
                    PyErr_SetInterrupt();
                object.reset();
            }
            std::ignore = object.release();
        }

        Object object;
        std::atomic<bool> was_given_back = false;
    };

    std::shared_ptr<Origin> origin_;
};

/// The exception or the traceback behind the Error, borrowed from it; null if it did not come from Python.
PyObject* origin_of(Error const& error) {
    try {
        if (std::exception_ptr const cause = error.cause()) std::rethrow_exception(cause);
    } catch (PythonCause const& cause) {
        return cause.give_back();
    } catch (...) {
        // Some other cause.
    }
    return nullptr;
}

void raise_error(Error const& error) {
    if (StopIteration::cast(error)) return PyErr_SetNone(PyExc_StopIteration);
    PyObject* const origin = origin_of(error);
    if (origin && PyExceptionInstance_Check(origin))
        return PyErr_SetObject(reinterpret_cast<PyObject*>(Py_TYPE(origin)), origin);

    Object const exception =
        owned(PyObject_CallOneArg(g_exception_class, to_str(unlocked([&] { return error.message(); })).get()));
    check(PyObject_SetAttrString(exception.get(), "error", new_proxy(error).get()));
    if (origin) check(PyException_SetTraceback(exception.get(), origin));
    PyErr_SetObject(g_exception_class, exception.get());
}

Object take_exception() noexcept {
    PyObject *type, *exception, *traceback;
    PyErr_Fetch(&type, &exception, &traceback);
    PyErr_NormalizeException(&type, &exception, &traceback);
    if (traceback) PyException_SetTraceback(exception, traceback);
    Py_XDECREF(type);
    Py_XDECREF(traceback);
    return Object(exception);
}

/// The Error that a `QuorError` stands for, else an empty handle.
Error error_in(PyObject* exception) {
    Object const error(PyErr_GivenExceptionMatches(exception, g_exception_class)
                           ? PyObject_GetAttrString(exception, "error")
                           : nullptr);
    PyErr_Clear();
    return error && is_proxy(error.get()) ? Error::cast(value_of(error.get())) : internal::empty_handle<Error>();
}

std::string text_of(PyObject* exception) {
    Object const text(PyObject_Str(exception));
    char const* const detail = text ? PyUnicode_AsUTF8(text.get()) : nullptr;
    PyErr_Clear();
    std::string const name = Py_TYPE(exception)->tp_name;
    return detail && *detail ? name + ": " + detail : name;
}

}  // namespace

std::string_view utf8_of(PyObject* text) {
    Py_ssize_t length = 0;
    char const* const utf8 = PyUnicode_AsUTF8AndSize(text, &length);
    if (!utf8) throw Raised();
    return std::string_view(utf8, length);
}

Object to_python(Any const& value, Containers containers) {
    bool const copied = containers == Containers::copied;
    switch (value.kind()) {
        case object_kind::none: return Object(Py_NewRef(Py_None));
        case object_kind::boolean: return owned(PyBool_FromLong(value.isTrue()));
        case object_kind::integer: return to_int(value);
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

    Nesting const nesting;
    if (PyList_Check(object)) return List_Generic(to_values(object));
    if (PyTuple_Check(object)) return to_tuple_value(object);
    if (PyDict_Check(object)) return to_map(object);
    if (PyCallable_Check(object)) return to_callable(object);
    if (Any const moment = to_moment(object)) return moment;
    raise(PyExc_TypeError, std::string("the runtime has no value for a '") + Py_TYPE(object)->tp_name + "' object");
}

internal::value_vector to_values(PyObject* sequence) {
    Object const snapshot = owned(PySequence_Tuple(sequence));
    internal::value_vector values;
    for (Py_ssize_t i = 0; i < PyTuple_GET_SIZE(snapshot.get()); ++i)
        values.push_back(to_runtime(PyTuple_GET_ITEM(snapshot.get(), i)));
    return values;
}

PyObject* create_exception_class() {
    g_exception_class = owned(PyErr_NewException("builtins.QuorError", PyExc_RuntimeError, nullptr)).release();
    return g_exception_class;
}

void raise_current() noexcept {
    try {
        try {
            throw;
        } catch (Error const& error) {
            raise_error(error);
        } catch (Raised) {
            // It is set already.
        } catch (std::bad_alloc const&) {
            PyErr_NoMemory();
        } catch (...) {
            raise_error(Error::fromCurrentException());
        }
    } catch (...) {
        if (!PyErr_Occurred()) PyErr_NoMemory();
    }
}

Error take_error() {
    Object exception = take_exception();
    if (PyErr_GivenExceptionMatches(exception.get(), PyExc_RecursionError)) internal::add_stack_refusal();
    if (PyErr_GivenExceptionMatches(exception.get(), PyExc_StopIteration)) return StopIteration();

    Error const own = error_in(exception.get());
    Object origin = own ? Object(PyException_GetTraceback(exception.get())) : std::move(exception);
    std::string const text = own ? "" : text_of(origin.get());
    return unlocked([&] {
        Error const error = own ? own : Error(text);
        if (origin) error.setCause(std::make_exception_ptr(PythonCause(std::move(origin))));
        return error;
    });
}

}  // namespace kestrimor::python
