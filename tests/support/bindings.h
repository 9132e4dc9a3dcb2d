#pragma once

#include "quor/core/module/modules.h"
#include "tests/support/runtime.h"

// A test program that links `bindings_test_support` runs after `quor_init`, with the embedded engine installed.

namespace quor::test {

/// A class, enumeration, function or property of module `kestrimor`.
inline Any kestrimor_member(char const* name) { return get_module("kestrimor").unwrap().propertyValue(name); }

/// Calls a function or a class of module `kestrimor` by name, as a script does.
template <class... Args>
Any call_kestrimor(char const* name, Args const&... arguments) {
    return convert_to<I_Callable_Generic>(kestrimor_member(name)).unwrap()(arguments...);
}

/// The display texts of an iterable's items: "1,None,'a'".
inline std::string items_of(Any const& iterable) {
    std::string text;
    for (Any const& item : convert_to<I_Iterable_Generic>(iterable).unwrap()) text += ',' + shown(item);
    return text.erase(0, 1);
}

}  // namespace quor::test
