#pragma once

#include <span>

#include "hosts/script/runtime.h"

namespace kestrimor::script {

struct Member {
    char const* name;
    Quor_InvokableCallback callback;
};

/// A class to derive from, with the methods and read-only properties that override its own.
struct Base {
    Ref cls;
    std::span<Member const> methods = {};
    std::span<Member const> properties;
};

struct ClassDefinition {
    char const* name;
    std::vector<Base> bases;
    std::vector<char const*> fields = {};
    /// Whether the methods are called without an instance.
    bool independent = false;
};

Ref define_class(ClassDefinition const& definition);

}  // namespace kestrimor::script
