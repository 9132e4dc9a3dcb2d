#include "quor/core/inspection/print.h"

#include <cstdio>
#include <string>

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/core/inspection/display.h"
#include "quor/core/module/module_builder.h"

namespace quor::internal {
namespace {

void write_line(std::FILE* stream, std::span<Any const> values) {
    std::string line = format_args(values).c_str();
    line += '\n';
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

void print_impl(std::span<Any const> values) { write_line(stdout, values); }

void print_error_impl(std::span<Any const> values) { write_line(stderr, values); }

}  // namespace quor::internal
