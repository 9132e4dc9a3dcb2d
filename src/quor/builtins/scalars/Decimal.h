#pragma once

#include <string>

#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/text/String.h"

namespace quor {

/// A number of any length, kept as its decimal text. It compares and converts, but does no arithmetic.
class Decimal : public internal::handle<Decimal, I_Immutable, I_Cloneable> {
public:
    using handle::handle;
    Decimal();

    template <internal::native_integer T>
    explicit Decimal(T value) : Decimal(fromText(std::to_string(+value))) {}
    explicit Decimal(Integer const& value) : Decimal(fromText(value.toString())) {}

    /// Keeps six decimals. Throws the Error "Not a number: {}." for NaN and the infinities.
    explicit Decimal(double value);

    /// Reads digits after an optional minus, and a fraction after "." or ",". There is no exponent; an empty text is
    /// zero.
    static Result<Decimal> fromString(String const& text);

    String toString() const;
    Result<Integer> toInteger() const;
    Result<Float> toFloat() const { return toString().toFloat(); }

    static inline constinit meta_field_fixed<String, 0> const $_str{"_str"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::Decimal};
    static internal::native_class definition;

private:
    static Decimal fromText(String const& normal_form);
};

}  // namespace quor
