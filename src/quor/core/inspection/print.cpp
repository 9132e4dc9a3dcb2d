#include "quor/core/inspection/print.h"

#include <atomic>
#include <cstdio>
#include <string>

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/core/inspection/display.h"
#include "quor/core/module/module_builder.h"

namespace quor::internal {
namespace {

std::string to_line(std::span<Any const> values) { return format_args(values).c_str() + std::string("\n"); }

void write(std::string const& line, std::FILE* stream) {
    std::fputs(line.c_str(), stream);
    std::fflush(stream);
}

void print_func(Ellipsis<Any> const& values) { print_impl(values.items()); }

void print_error_func(Ellipsis<Any> const& values) { print_error_impl(values.items()); }

void define_functions(module_builder& m) {
    m.function<&print_func>("print", "( args...: Any )").doc("Prints arguments to stdout.");
    m.function<&print_error_func>("print_error", "( args...: Any )").doc("Prints arguments to stderr.");
}

module_registration const registration("quor", define_functions);

}  // namespace

constinit std::atomic<void (*)()> g_before_print{nullptr};

void print_impl(std::span<Any const> values) {
    std::string const line = to_line(values);
    if (auto* const hook = g_before_print.load()) hook();
    write(line, stdout);
}

void print_error_impl(std::span<Any const> values) { write(to_line(values), stderr); }

}  // namespace quor::internal
