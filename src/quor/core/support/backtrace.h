#pragma once

#include <string>

namespace quor::internal {

/// The readable form of a mangled native type name; the name itself when it has none.
std::string cpp_demangle_name(char const* name);

/// The symbols of up to 25 frames of this thread's stack, innermost first, one a line.
std::string get_backtrace();

}  // namespace quor::internal
