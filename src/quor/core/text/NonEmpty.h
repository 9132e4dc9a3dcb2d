#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// A String or a ByteArray that is not empty.
template <class T>
class NonEmpty : public T {
public:
    static constexpr internal::cast_rule kCast{};

    NonEmpty(internal::unchecked_t, Any value) noexcept : T(internal::unchecked, std::move(value)) {}

    static NonEmpty cast(Any const& value) {
        T whole = T::cast(value);
        return {internal::unchecked, whole.isEmpty() ? Any() : Any(std::move(whole))};
    }

    /// A predicate type, named "NonEmpty<String>" or "NonEmpty<ByteArray>".
    static Type const& getType();

    /// An argument is coerced through the Type, not through T's class.
    static void coercion_class(int) = delete;
};

}  // namespace quor
