#pragma once

#include "quor/core/handle/Union.h"

namespace quor {

/// None, or an object that has been frozen.
class Frozen : public Any {
public:
    Frozen(internal::unchecked_t, Any value) noexcept : Any(std::move(value)) {}

    static Frozen cast(Any const& value) noexcept { return {internal::unchecked, is_frozen(value) ? value : Any()}; }
    static bool accept(Any const& value, Any& out) noexcept { return out = value, is_frozen(value); }

    /// Called as a function, the Type freezes its argument.
    static Type const& getType();

private:
    static bool is_frozen(Any const& value) noexcept {
        return value.is(internal::object_kind::none) || value.get()->is_frozen();
    }
};

namespace internal {

/// Freezes the object, and what it stands for, for good, then calls the `__freeze__` of its class. What the object
/// holds is not frozen with it. Returns `object`.
Any freeze_impl(Any const& object);

}  // namespace internal

template <std::derived_from<Any> T>
Intersection<T, Frozen> freeze(T const& object) {
    return {internal::unchecked, internal::freeze_impl(object)};
}

}  // namespace quor
