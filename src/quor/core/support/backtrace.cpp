/*
 * Turns the malloc-allocated answers of the C++ runtime and glibc into strings, with owners that
 * free each block even when building the string throws.
 */
#include "quor/core/support/backtrace.h"

#include <cxxabi.h>
#include <execinfo.h>

#include <cstdlib>
#include <memory>
#include <string_view>

namespace quor::internal {
namespace {

constexpr int kMaxFrames = 25;

template <class T>
using malloc_ptr = std::unique_ptr<T, decltype([](void* block) { std::free(block); })>;

/// "library(symbol+offset) [address]" gives "symbol".
std::string_view symbol_of(std::string_view frame) {
    // "./app(_Z3runv+0x1c) [0x40]" loses everything through "(" and is cut at "+", which leaves
    // "_Z3runv"; "./app(+0x1c) [0x40]" leaves nothing.
    if (size_t const open = frame.find('('); open != frame.npos) frame.remove_prefix(open + 1);
    return frame.substr(0, frame.find_first_of(")+"));
}

}  // namespace

std::string cpp_demangle_name(char const* name) {
    malloc_ptr<char> const readable(abi::__cxa_demangle(name, nullptr, nullptr, nullptr));
    return readable ? readable.get() : name;
}

std::string get_backtrace() {
    void* addresses[kMaxFrames];
    int const count = backtrace(addresses, kMaxFrames);
    // One block holds the array and its strings, so only the outer pointer is freed. Null leaves
    // the text empty.
    malloc_ptr<char*> const frames(backtrace_symbols(addresses, count));

    std::string text;
    for (int i = 0; frames && i < count; ++i) {
        std::string_view const symbol = symbol_of(frames.get()[i]);
        if (symbol.empty()) continue;
        if (i > 0) text += '\n';
        text += symbol;
    }
    return text;
}

}  // namespace quor::internal
