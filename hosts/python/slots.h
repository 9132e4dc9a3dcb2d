#pragma once

#include <optional>
#include <span>

#include "hosts/python/conversion.h"
#include "hosts/python/exceptions.h"
#include "hosts/script/members.h"
#include "quor/builtins/members/methods.h"

// How a type of Python's gets its functions from ours. They throw, and may run the runtime.

namespace kestrimor::python {

/// What `body` gives, evaluated without the interpreter's lock, as a new reference for Python.
PyObject* result_of(auto const& body) {
    return to_python(script::checked(unlocked([&]() -> Any { return body(); }))).release();
}

/// Calls the object's method without the interpreter's lock. Nothing if the object has no such method.
std::optional<Any> call_if_any(Any const& object, auto const& method, std::span<Any const> arguments = {}) {
    return unlocked([&]() -> std::optional<Any> {
        if (!method_of(object, method)) return std::nullopt;
        return script::checked(call_method(object, method, arguments));
    });
}

/// Returns the result of a Python function, or throws `Raised` if it is -1, the sign of a failure.
auto succeeded(auto number) {
    if (number == -1) throw Raised();
    return number;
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

}  // namespace kestrimor::python
