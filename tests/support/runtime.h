#pragma once

#include <gtest/gtest.h>

#include <ostream>
#include <string>

#include "quor/core/callable/closure.h"
#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/display.h"

// A test program that links `quor_test_support` runs after `quor_init`.

namespace quor {

/// Lets GoogleTest show a handle.
inline std::ostream& operator<<(std::ostream& out, Any const& value) { return out << display(value).c_str(); }

namespace test {

/// The value as `display` writes it: `<List<Any> [1,'a']>`.
inline std::string shown(Any const& value) { return display(value).c_str(); }

/// The message of the Error that the value is or evaluates to; else "no error: " and the value.
inline std::string error_of(Any const& value) {
    Error const error = Error::cast(value);
    return error ? error.what() : "no error: " + shown(value);
}

/// Calls a method by name, as a script does.
template <class... Args>
Any call(Any const& self, char const* method, Args const&... arguments) {
    return internal::method_key(method).call_by_name(
        self, internal::borrowed_arguments(static_cast<Any const&>(arguments)...), nullptr);
}

/// Calls a function or a class of module `quor` by name, as a script does.
Any call_quor_with(char const* name, internal::argument_span arguments);

template <class... Args>
Any call_quor(char const* name, Args const&... arguments) {
    return call_quor_with(name, internal::borrowed_arguments(static_cast<Any const&>(arguments)...));
}

/// A new untyped list, or tuple, of the items.
Any list(std::initializer_list<Any> items);
Any tuple(std::initializer_list<Any> items);

/// A new untyped map of the pairs.
Any map(std::initializer_list<std::pair<Any, Any>> pairs);

}  // namespace test
}  // namespace quor
