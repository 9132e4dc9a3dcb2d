#include "hosts/python/conversion.h"

#include <memory>
#include <optional>
#include <stdexcept>
#include <tuple>

#include "QMX/publ/Base/xException.h"
#include "hosts/python/function.h"
#include "hosts/python/held.h"
#include "hosts/python/plain_value.h"
#include "hosts/python/proxy.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/container/object_value_sequence.h"
#include "quor/core/module/main_thread.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/object_value_string.h"

namespace kestrimor::python {
namespace {

using internal::object_kind;

PyObject* g_exception_class = nullptr;
PyObject* g_index_error = nullptr;
PyObject* g_memory_error = nullptr;
PyObject* g_type_error = nullptr;

/// Raises `RecursionError` for a container that holds itself.
class Nesting {
public:
    Nesting() {
        if (Py_EnterRecursiveCall(" while converting a value")) throw Raised();
    }
    Nesting(Nesting const&) = delete;
    ~Nesting() { Py_LeaveRecursiveCall(); }
};

/// For text in Latin-1 a plain copy, which is the fastest; only other text can hold surrogates.
Object from_utf16(std::u16string_view text) {
    Object copy = owned(PyUnicode_FromKindAndData(PyUnicode_2BYTE_KIND, text.data(), std::ssize(text)));
    if (PyUnicode_KIND(copy.get()) == PyUnicode_1BYTE_KIND) return copy;
    int little_endian = -1;
    auto const* bytes = reinterpret_cast<char const*>(text.data());
    return owned(PyUnicode_DecodeUTF16(bytes, std::ssize(text) * sizeof(char16_t), "replace", &little_endian));
}

Object to_int_or_proxy(Any const& value) {
    auto const& integer = value.object<internal::object_value_integer_base>();
    return integer.is_enum() || integer.is_pointer() ? new_proxy(value) : to_int(integer);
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

/// The cause of an Error that stands for a Python exception. Python's own grows with each frame that it reaches, and an
/// Error may be raised again and again, so the cause keeps the traceback of the first time.
struct PythonCause : std::exception {
    explicit PythonCause(PyObject* exception) {
        Object const traceback(PyException_GetTraceback(exception));
        PyObject* const kept = traceback ? traceback.get() : Py_None;
        exception_and_traceback = std::make_shared<Held>(owned(PyTuple_Pack(2, exception, kept)));
    }

    std::shared_ptr<Held const> exception_and_traceback;
};

struct PythonInterruption : PythonCause, internal::interruption {
    using PythonCause::PythonCause;
};

/// An Error that has passed through Python code has the traceback in this property.
constinit meta_property<Any> const kTraceback{"__traceback__"};
using TracebackBox = Boxed<std::shared_ptr<Held const>>;

Object traceback_of(Error const& error) {
    auto const box = unlocked([&] { return TracebackBox::cast(try_property_value_of(error, kTraceback)); });
    return Object(box.get() ? Py_XNewRef(box.value()->get()) : nullptr);
}

/// Remembers the traceback, unless it has only gained the frames of another reader: a lazy value gives the same Error
/// again and again.
void keep_traceback(Error const& error, Object traceback) {
    auto const parts = [](Object const& of) { return reinterpret_cast<PyTracebackObject*>(of.get()); };
    if (Object const known = traceback_of(error)) {
        PyTracebackObject const* caller = parts(traceback);
        while (caller && caller->tb_next != parts(known)) caller = caller->tb_next;
        Object const actual_caller(reinterpret_cast<PyObject*>(PyFrame_GetBack(parts(known)->tb_frame)));
        if (!caller || reinterpret_cast<PyObject*>(caller->tb_frame) != actual_caller.get()) return;
    }
    TracebackBox const box(std::make_shared<Held>(std::move(traceback)));
    unlocked([&] { (void)raw_insert_property_value(error, kTraceback, box); });
}

/// What an Error becomes in Python.
struct Appearance {
    /// What is behind the Error, borrowed from it; null if it did not come from Python.
    PyObject* exception_and_traceback = nullptr;
    PyObject* cls = g_exception_class;
    /// The database engine's number for the failure.
    std::optional<unsigned> code = {};
};

Appearance appearance_of(Error const& error) {
    try {
        if (std::exception_ptr const cause = error.cause()) std::rethrow_exception(cause);
    } catch (PythonCause const& cause) {
        return {.exception_and_traceback = cause.exception_and_traceback->get()};
    } catch (std::out_of_range const&) {
        return {.cls = g_index_error};
    } catch (qmx::xException const& failure) {
        return {.code = failure.get_ErrorCode()};
    } catch (...) {
        // Some other cause.
    }
    if (BadAlloc::cast(error)) return {.cls = g_memory_error};
    return {.cls = BadArgument::cast(error) ? g_type_error : g_exception_class};
}

void raise_error(Error const& error) {
    if (StopIteration::cast(error)) return PyErr_SetNone(PyExc_StopIteration);
    auto const [original, cls, code] = appearance_of(error);
    if (original) {
        PyObject* const exception = PyTuple_GET_ITEM(original, 0);
        check(PyException_SetTraceback(exception, PyTuple_GET_ITEM(original, 1)));
        return PyErr_SetObject(reinterpret_cast<PyObject*>(Py_TYPE(exception)), exception);
    }

    Object const exception = owned(PyObject_CallOneArg(cls, to_str(unlocked([&] { return error.message(); })).get()));
    check(PyObject_SetAttrString(exception.get(), "error", new_proxy(error).get()));
    if (code) check(PyObject_SetAttrString(exception.get(), "code", owned(PyLong_FromUnsignedLong(*code)).get()));
    if (Object const traceback = traceback_of(error)) check(PyException_SetTraceback(exception.get(), traceback.get()));
    PyErr_SetObject(cls, exception.get());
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

Object to_str(String const& string) {
    auto const* object = string.object_if<internal::object_value_string>();
    if (object && !object->is_stored_as_u8()) return from_utf16(object->u16());
    std::string_view const utf8 = string.viewUtf8();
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

    Nesting const nesting;
    if (PyList_Check(object)) return List_Generic(to_values(object));
    if (PyTuple_Check(object)) return to_tuple_value(object);
    if (PyDict_Check(object)) return to_map(object);
    if (PyCallable_Check(object)) return to_callable(object);
    if (Any const counterpart = to_runtime_counterpart(object)) return counterpart;
    raise(PyExc_TypeError, std::string("the runtime has no value for a '") + Py_TYPE(object)->tp_name + "' object");
}

internal::value_vector to_values(PyObject* sequence) {
    Object const snapshot = owned(PySequence_Tuple(sequence));
    internal::value_vector values;
    for (Py_ssize_t i = 0; i < PyTuple_GET_SIZE(snapshot.get()); ++i)
        values.push_back(to_runtime(PyTuple_GET_ITEM(snapshot.get(), i)));
    return values;
}

void create_exception_classes() {
    auto const create = [](std::string const& name, std::initializer_list<PyObject*> parents) {
        Object const bases = owned(PyTuple_New(std::ssize(parents)));
        for (Py_ssize_t i = 0; PyObject* const parent : parents) PyTuple_SET_ITEM(bases.get(), i++, Py_NewRef(parent));
        Object cls = owned(PyErr_NewException(("builtins." + name).c_str(), bases.get(), nullptr));
        check(PyDict_SetItemString(PyEval_GetBuiltins(), name.c_str(), cls.get()));
        return cls.release();
    };
    g_exception_class = create("QuorError", {PyExc_RuntimeError});
    check(PyObject_SetAttrString(g_exception_class, "code", Py_None));
    g_index_error = create("QuorIndexError", {g_exception_class, PyExc_IndexError});
    g_memory_error = create("QuorMemoryError", {g_exception_class, PyExc_MemoryError});
    g_type_error = create("QuorTypeError", {g_exception_class, PyExc_TypeError});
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
    if (PyErr_GivenExceptionMatches(exception.get(), PyExc_MemoryError)) return BadAlloc();

    if (Error const own = error_in(exception.get())) {
        if (Object traceback(PyException_GetTraceback(exception.get())); traceback)
            keep_traceback(own, std::move(traceback));
        return own;
    }

    bool const is_interrupt = PyErr_GivenExceptionMatches(exception.get(), PyExc_KeyboardInterrupt) ||
                              PyErr_GivenExceptionMatches(exception.get(), PyExc_SystemExit);
    // Without Python code further up, the Error goes to the host.
    if (is_interrupt && PyEval_GetFrame()) Py_XSETREF(t_interrupt, Py_NewRef(exception.get()));
    std::string const text = text_of(exception.get());
    auto const cause = is_interrupt ? std::make_exception_ptr(PythonInterruption(exception.get()))
                                    : std::make_exception_ptr(PythonCause(exception.get()));
    return unlocked([&] {
        Error const error(text);
        error.setCause(cause);
        return error;
    });
}

bool raise_interrupt() noexcept {
    if (!t_interrupt) return false;
    Object const interrupt(std::exchange(t_interrupt, nullptr));
    PyErr_SetObject(reinterpret_cast<PyObject*>(Py_TYPE(interrupt.get())), interrupt.get());
    return true;
}

}  // namespace kestrimor::python
