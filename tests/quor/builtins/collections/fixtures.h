#pragma once

#include <string>
#include <vector>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/core/class/builders/class_builder.h"
#include "tests/support/recorder.h"
#include "tests/support/types.h"

namespace quor::test {

using messages = std::vector<std::string>;

inline constexpr char kFrozen[] = "Cannot modify frozen value";

/// The value without quotes and class names, "[1,a]", or the message of an Error.
inline std::string plain(Any const& value) {
    return Error::cast(value) ? error_of(value) : internal::format_args({&value, 1}).c_str();
}

/// Whether the result of a change is a plain success.
inline testing::AssertionResult succeeds(Any const& result) {
    return is_none(result) ? testing::AssertionSuccess() : testing::AssertionFailure() << shown(result);
}

/// The class that a text such as "List<Integer>" names.
inline Class_Generic class_named(char const* text) { return type(text).toClass().unwrap(); }

template <class... Args>
Any construct(char const* cls, Args const&... arguments) {
    return class_named(cls)(arguments...);
}

template <class Handle>
Handle frozen(Handle value) {
    internal::freeze_impl(value);
    return value;
}

}  // namespace quor::test
