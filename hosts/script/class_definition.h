#pragma once

#include <span>

#include "hosts/script/runtime.h"

namespace kestrimor::script {

struct Member {
    char const* name;
    Quor_InvokableCallback callback;
};

/// A class whose methods and read-only properties override those of its base.
struct ClassDefinition {
    char const* name;
    Ref base;
    std::vector<char const*> fields = {};
    std::span<Member const> methods;
    std::span<Member const> properties;
    /// Whether the methods are called without an instance.
    bool independent = false;
};

Ref define_class(ClassDefinition const& definition);

}  // namespace kestrimor::script
