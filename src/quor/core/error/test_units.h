#pragma once

#include <string>
#include <utility>
#include <vector>

#include "quor/core/text/String.h"

// For host programs that run their own checks against the runtime. The library itself uses none of it.

namespace quor::internal {

struct test_unit_initializer {
    std::vector<std::pair<String, void (*)()>> tests;
    String name;
};

/// The process-wide registry. It has no lock.
std::vector<test_unit_initializer>& test_units_initializers();

/// The path without its extension and any leading "../", with "/" between its parts.
String generate_test_unit_name(char const* path);

/// Makes `test_failed` print its message and stop at a debugger trap, where it would throw.
void set_break_on_test_failure(bool enabled);

/// Each throws `std::logic_error`. A `line` below 1 stands for none.
[[noreturn]] void test_failed(int line, std::string text);
[[noreturn]] void test_failed(int line, std::string text, Any const& value);
[[noreturn]] void test_failed(int line, std::string text, Any const& left, Any const& right);

}  // namespace quor::internal
