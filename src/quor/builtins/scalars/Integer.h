#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/core/object/object_value_scalars.h"

namespace quor {

/// A 64-bit integer. One made from an unsigned number may exceed what `value` can give.
class Integer : public internal::handle<Integer, I_Immutable, I_Cloneable> {
public:
    using handle::handle;
    Integer() : Integer(0) {}
    template <internal::native_integer T>
    Integer(T value) : handle(internal::unchecked, value) {}

    int64_t value() const noexcept {
        auto const* integer = object_if<internal::object_value_integer_base>();
        return integer ? integer->to_int64() : 0;
    }

    /// The low bits of the value, as in a conversion between native integers. A conversion to plain T would hide those
    /// to the protocols.
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    operator T const() const noexcept {
        return static_cast<T>(value());
    }

    double toDouble() const noexcept {
        auto const* integer = object_if<internal::object_value_integer_base>();
        return integer ? integer->to_double() : 0;
    }

    /// Lower-case digits. A base outside 2 to 36 throws the invalid-argument Error.
    String toString(int base = 10) const;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::integer},
                                               .bit = internal::builtin_class::Integer};
    static internal::native_class definition;
};

}  // namespace quor
