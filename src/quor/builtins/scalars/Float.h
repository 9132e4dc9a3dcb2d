#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/core/object/object_value_scalars.h"

namespace quor {

/// A double-precision number.
class Float : public internal::handle<Float, I_Immutable, I_Cloneable> {
public:
    using handle::handle;
    Float() : Float(0.0) {}
    template <std::floating_point T>
    Float(T value) : handle(internal::unchecked, value) {}

    double value() const noexcept {
        auto const* number = object_if<internal::object_value_float>();
        return number ? number->value() : 0;
    }

    /// Up to six decimals, and no zero before the point: ".5".
    String toString() const;

    /// An Error beyond 53 bits.
    static Union<Float, Error> tryFromInteger(int64_t value);

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::float_}};
    static internal::native_class definition;
};

}  // namespace quor
