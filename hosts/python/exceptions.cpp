#include "hosts/python/exceptions.h"

#include <frameobject.h>

#include <algorithm>
#include <memory>
#include <optional>
#include <ranges>
#include <stdexcept>
#include <utility>
#include <vector>

#include "QMX/publ/Base/xException.h"
#include "hosts/python/conversion.h"
#include "hosts/python/evaluation.h"
#include "hosts/python/held.h"
#include "hosts/python/proxy.h"
#include "quor/builtins/members/properties.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/module/main_thread.h"
#include "quor/core/support/immortal.h"
#include "quor/core/support/recursion_guard.h"

namespace kestrimor::python {
namespace {

PyObject* g_exception_class = nullptr;
PyObject* g_index_error = nullptr;
PyObject* g_memory_error = nullptr;
PyObject* g_type_error = nullptr;

/// What an Error keeps of the Python exception that it was.
struct KeptFailure {
    KeptFailure(PyObject* exception, Object const& traceback)
        : parts(owned(Py_BuildValue("[OO]", exception, traceback ? traceback.get() : Py_None))) {}

    bool has_ended() const noexcept { return !parts.get(); }

    PyObject* exception() const noexcept { return PyList_GET_ITEM(parts.get(), 0); }

    /// The traceback that the exception came with, or None. Each time that the Error is raised in Python, the exception
    /// gets this one back: its own has grown by all frames that it has passed since.
    PyObject* traceback() const noexcept { return PyList_GET_ITEM(parts.get(), 1); }

    Held const parts;
    bool has_been_raised = false;
};

using Failure = std::shared_ptr<KeptFailure>;

/// The outermost first.
std::vector<PyTracebackObject const*> entries_of(Object const& traceback) {
    std::vector<PyTracebackObject const*> entries;
    for (PyObject* entry = traceback.get(); entry && entry != Py_None;) {
        entries.push_back(reinterpret_cast<PyTracebackObject*>(entry));
        entry = reinterpret_cast<PyObject*>(entries.back()->tb_next);
    }
    return entries;
}

Object code_of(PyTracebackObject const* entry) {
    return owned(reinterpret_cast<PyObject*>(PyFrame_GetCode(entry->tb_frame)));
}

/// A copy of the traceback whose frames have no variables; None if there is no traceback.
Object without_variables(Object const& traceback) {
    // The new frames have no closure. Python would crash on reading it, so their code must name no variables in it.
    Object const no_arguments = owned(PyTuple_New(0));
    Object const no_closure = owned(Py_BuildValue("{sO}", "co_freevars", no_arguments.get()));
    Object lines(Py_NewRef(Py_None));
    for (PyTracebackObject const* const entry : entries_of(traceback) | std::views::reverse) {
        Object const replace = owned(PyObject_GetAttrString(code_of(entry).get(), "replace"));
        Object const code = owned(PyObject_Call(replace.get(), no_arguments.get(), no_closure.get()));
        Object const globals = owned(PyFrame_GetGlobals(entry->tb_frame));
        Object const frame = owned(reinterpret_cast<PyObject*>(
            PyFrame_New(PyThreadState_Get(), reinterpret_cast<PyCodeObject*>(code.get()), globals.get(), nullptr)));
        lines = owned(PyObject_CallFunction(reinterpret_cast<PyObject*>(&PyTraceBack_Type), "OOii", lines.get(),
                                            frame.get(), entry->tb_lasti, entry->tb_lineno));
    }
    return lines;
}

/// Removes the variables from the tracebacks of the exception and of all that led to it, but not of what others hold.
void drop_variables(Object exception) {
    struct Link {
        Object exception;
        Py_ssize_t references;  // Those from this list and from the links before.
    };
    std::vector<Link> chain;
    auto const add = [&](Object link) {
        if (!link) return;
        auto const known = std::ranges::find(chain, link, &Link::exception);
        known == chain.end() ? chain.push_back({std::move(link), 2}) : void(++known->references);
    };
    Py_ssize_t const all_references = Py_REFCNT(exception.get());
    chain.push_back({std::move(exception), all_references});
    for (size_t next = 0; next < chain.size(); ++next) {
        PyObject* const link = chain[next].exception.get();
        if (Py_REFCNT(link) > chain[next].references) continue;
        check(PyException_SetTraceback(link, without_variables(Object(PyException_GetTraceback(link))).get()));
        add(Object(PyException_GetCause(link)));
        add(Object(PyException_GetContext(link)));
        if (!PyErr_GivenExceptionMatches(link, PyExc_BaseExceptionGroup)) continue;
        PyObject* const members = reinterpret_cast<PyBaseExceptionGroupObject*>(link)->excs;
        for (Py_ssize_t i = 0; i < PyTuple_GET_SIZE(members); ++i) add(Object(Py_NewRef(PyTuple_GET_ITEM(members, i))));
    }
}

void drop_variables(KeptFailure const& failure) {
    if (failure.has_ended()) return;
    try {
        Object const parts(Py_NewRef(failure.parts.get()));
        Object exception(Py_NewRef(failure.exception()));
        Object const traceback(Py_NewRef(failure.traceback()));
        check(PyList_SetItem(parts.get(), 1, without_variables(traceback).release()));
        drop_variables(std::move(exception));
    } catch (...) {
        PyErr_Clear();
    }
}

/// The failures whose tracebacks may have variables, the latest first.
internal::immortal<std::vector<std::weak_ptr<KeptFailure>>> g_failures;

/// Adds the latest failure, and removes the variables of those that no script uses any more. A variable may be the lazy
/// value that keeps the failure, and Python's garbage collector sees no such cycle through the runtime.
void add_failure(Failure const& latest) {
    // A failure that is among its own variables always seems to be used, so the oldest ones go in any case.
    constexpr size_t kMostFailures = 16;
    std::vector<Failure> all{latest};
    for (auto const& known : *g_failures)
        if (Failure failure = known.lock(); failure && failure != latest && !failure->has_ended())
            all.push_back(std::move(failure));

    auto const is_used = [&](Failure const& failure) {
        return !failure->has_been_raised ||
               Py_REFCNT(failure->exception()) > std::ranges::count(all, failure->exception(), &KeptFailure::exception);
    };
    std::vector<Failure> unused;
    g_failures->clear();
    for (Failure const& failure : all) {
        bool const stays = failure == latest || (g_failures->size() < kMostFailures && is_used(failure));
        stays ? g_failures->push_back(failure) : unused.push_back(failure);
    }
    for (Failure const& failure : unused) drop_variables(*failure);
}

/// The property in which an Error keeps its Python exception.
constinit meta_property<Any> const kException{"__exception__"};
using FailureBox = Boxed<Failure>;

/// Null for an Error that has not been a Python exception, and once the interpreter has ended.
Failure failure_behind(Error const& error) {
    auto const box = unlocked([&] { return FailureBox::cast(try_property_value_of(error, kException)); });
    return box.get() && !box.value()->has_ended() ? box.value() : nullptr;
}

void keep_exception(Error const& error, PyObject* exception) try {
    auto const failure = std::make_shared<KeptFailure>(exception, Object(PyException_GetTraceback(exception)));
    add_failure(failure);
    unlocked([&] { (void)raw_insert_property_value(error, kException, FailureBox(failure)); });
} catch (Raised) {
    // The runtime gets this failure as a C++ exception, so Python's must not stay set.
    PyErr_Clear();
    throw std::bad_alloc();
}

/// What an Error is raised as if it has not been a Python exception.
struct Appearance {
    PyObject* cls = g_exception_class;
    /// The database engine's number for the failure.
    std::optional<unsigned> code = {};
};

Appearance appearance_of(Error const& error) {
    try {
        if (std::exception_ptr const cause = unlocked([&] { return error.cause(); })) std::rethrow_exception(cause);
    } catch (std::out_of_range const&) {
        return {.cls = g_index_error};
    } catch (qmx::xException const& failure) {
        return {.code = failure.get_ErrorCode()};
    } catch (...) {
        // No other cause changes the class.
    }
    if (BadAlloc::cast(error)) return {.cls = g_memory_error};
    return {.cls = examine(error, BadArgument::cast) ? g_type_error : g_exception_class};
}

/// Raises the exception with the context that it has. `PyErr_SetObject` would replace that.
void raise_again(Object const& exception) noexcept {
    PyErr_Restore(Py_NewRef(Py_TYPE(exception.get())), Py_NewRef(exception.get()),
                  PyException_GetTraceback(exception.get()));
}

void raise_error(Error const& error) {
    if (StopIteration::cast(error)) return PyErr_SetNone(PyExc_StopIteration);
    if (Failure const failure = failure_behind(error)) {
        Object const exception(Py_NewRef(failure->exception()));
        check(PyException_SetTraceback(exception.get(), failure->traceback()));
        failure->has_been_raised = true;
        add_failure(failure);
        return raise_again(exception);
    }

    auto const [cls, code] = appearance_of(error);
    Object const exception = owned(PyObject_CallOneArg(cls, to_str(unlocked([&] { return error.message(); })).get()));
    check(PyObject_SetAttrString(exception.get(), "error", new_proxy(error).get()));
    if (code) check(PyObject_SetAttrString(exception.get(), "code", owned(PyLong_FromUnsignedLong(*code)).get()));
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

/// The Error that a `QuorError` stands for; an empty handle for any other exception.
Error error_in(PyObject* exception) {
    Object const error(PyErr_GivenExceptionMatches(exception, g_exception_class)
                           ? PyObject_GetAttrString(exception, "error")
                           : nullptr);
    PyErr_Clear();
    return error && is_proxy(error.get()) ? examine(value_of(error.get()), Error::cast)
                                          : internal::empty_handle<Error>();
}

std::string text_of(PyObject* exception) {
    Object const detail(PyObject_Str(exception));
    std::string text = Py_TYPE(exception)->tp_name;
    if (std::string_view const utf8 = valid_utf8_of(detail.get()); !utf8.empty()) text.append(": ").append(utf8);
    return text;
}

/// The places that Python prints for the exception, without the sources' text. Only the outermost and the innermost
/// ones of a deep stack, as each takes time.
std::string stack_of(PyObject* exception) {
    constexpr size_t kMostAtEachEnd = 8;
    Object const traceback(PyException_GetTraceback(exception));
    auto const entries = entries_of(traceback);
    std::string lines;
    for (size_t i = 0, shown = 0; i < entries.size(); ++i) {
        if (shown == kMostAtEachEnd && entries.size() - i > kMostAtEachEnd) {
            lines.append("  ...\n");
            i = entries.size() - kMostAtEachEnd;
        }
        auto const* const entry = entries[i];
        Object const code = code_of(entry);
        auto* const parts = reinterpret_cast<PyCodeObject*>(code.get());
        std::string_view const file = valid_utf8_of(parts->co_filename);
        if (file == kEvaluatorFile) continue;
        // Some versions of Python leave the entry's own line number to be found on demand.
        int const line = PyCode_Addr2Line(parts, entry->tb_lasti);
        lines.append("  File \"").append(file).append("\", line ").append(std::to_string(line));
        lines.append(", in ").append(valid_utf8_of(parts->co_name)).append("\n");
        ++shown;
    }
    return lines;
}

}  // namespace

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
            // Python's exception is set already.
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
    Object const exception = take_exception();
    // Python may have no memory even for the exception.
    if (!exception || PyErr_GivenExceptionMatches(exception.get(), PyExc_MemoryError)) return BadAlloc();
    if (PyErr_GivenExceptionMatches(exception.get(), PyExc_RecursionError)) internal::add_stack_refusal();
    if (PyErr_GivenExceptionMatches(exception.get(), PyExc_StopIteration)) return StopIteration();

    bool const is_interrupt = PyErr_GivenExceptionMatches(exception.get(), PyExc_KeyboardInterrupt) ||
                              PyErr_GivenExceptionMatches(exception.get(), PyExc_SystemExit);
    // If no Python code has called the runtime, there is no script to interrupt, and the host gets the Error.
    if (is_interrupt && PyEval_GetFrame()) Py_XSETREF(t_interrupt, Py_NewRef(exception.get()));

    Error const own = error_in(exception.get());
    std::string const text = own ? std::string() : text_of(exception.get());
    std::string const stack = stack_of(exception.get());
    Error const error = unlocked([&] {
        if (own) {
            // A copy, as the exception holds `own`, and the Error that is returned will hold the exception.
            Error copy = internal::as_handle<Error>(I_Cloneable::copyFields(internal::as_handle<I_Cloneable>(own)));
            if (copy.stack().isEmpty()) copy.setStack(stack);
            return copy;
        }
        Error const made = script::new_error(text, stack);
        if (is_interrupt) made.setCause(std::make_exception_ptr(internal::interruption()));
        return made;
    });
    keep_exception(error, exception.get());
    return error;
}

bool raise_interrupt() noexcept {
    if (!t_interrupt) return false;
    Object const interrupt(std::exchange(t_interrupt, nullptr));
    raise_again(interrupt);
    return true;
}

}  // namespace kestrimor::python
