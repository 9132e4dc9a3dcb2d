#pragma once

#include "quor/core/handle/Any.h"

namespace quor {

/// Any value, with no type checking at all: its Type conforms to every other.
class Untyped : public Any {
public:
    Untyped(Any value = {}) noexcept : Any(std::move(value)) {}
    Untyped(internal::unchecked_t, Any value) noexcept : Any(std::move(value)) {}

    static Untyped cast(Any const& value) noexcept { return value; }
    static bool accept(Any const& value, Any& out) noexcept { return out = value, true; }
    static Type const& getType();
};

}  // namespace quor
