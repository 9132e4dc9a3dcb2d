#include "quor/core/error/test_units.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <stdexcept>

#include "quor/core/inspection/display.h"
#include "quor/core/support/immortal.h"

namespace quor::internal {
namespace {

constinit immortal<std::vector<test_unit_initializer>> g_test_units;
constinit std::atomic<bool> g_break_on_test_failure{false};

[[noreturn]] void fail(std::string message, String const& details) {
    message += details.viewUtf8();
    if (!g_break_on_test_failure) throw std::logic_error(message);
    std::fprintf(stderr, "%s\n", message.c_str());
    std::fflush(stderr);
    __builtin_trap();
}

}  // namespace

std::vector<test_unit_initializer>& test_units_initializers() { return *g_test_units; }

String generate_test_unit_name(char const* path) {
    std::string name = path;
    std::ranges::replace(name, '\\', '/');
    if (size_t const last = name.find_last_of("./"); last != name.npos && name[last] == '.') name.resize(last);
    while (name.starts_with("../")) name.erase(0, 3);
    return name;
}

void set_break_on_test_failure(bool enabled) { g_break_on_test_failure = enabled; }

void test_failed(int line, std::string text) {
    fail(std::move(text), line >= 1 ? " - failed, line: {}."_string.arg(line) : " - failed."_string);
}

void test_failed(int line, std::string text, Any const& value) {
    fail(std::move(text), " - failed, evaluated value is '{}', line: {}."_string.arg(display(value), line));
}

void test_failed(int line, std::string text, Any const& left, Any const& right) {
    fail(std::move(text), " - failed,\nLeft: {}\nRight: {}\nLine: {}"_string.arg(display(left), display(right), line));
}

}  // namespace quor::internal
