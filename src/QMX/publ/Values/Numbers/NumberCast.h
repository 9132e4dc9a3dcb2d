#pragma once

#include <cmath>
#include <concepts>
#include <limits>
#include <type_traits>

namespace qmx {

/// Truncates toward zero. A number outside the integer's range gives the nearest limit, and NaN gives 0.
template <std::integral Integer>
Integer TruncateToInteger(double value) {
    using Limits = std::numeric_limits<Integer>;
    if (std::isnan(value)) return 0;
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    return static_cast<Integer>(value);
}

/// The conversion between the native forms of numbers; defined for every input.
///
/// Integers keep their low-order bits. A floating-point number is truncated to the smallest of `int`,
/// `long long` and `unsigned long long` that covers the target, and then keeps its low-order bits.
template <class To, class From>
To NumberCast(From value) {
    if constexpr (std::is_same_v<To, bool>)
        return value != From{};
    else if constexpr (std::is_integral_v<From> || std::is_floating_point_v<To>)
        return static_cast<To>(value);
    else if constexpr (std::numeric_limits<To>::digits <= std::numeric_limits<int>::digits)
        return static_cast<To>(TruncateToInteger<int>(value));
    else if constexpr (std::numeric_limits<To>::digits <= std::numeric_limits<long long>::digits)
        return static_cast<To>(TruncateToInteger<long long>(value));
    else
        return value < 0 ? static_cast<To>(TruncateToInteger<long long>(value)) : TruncateToInteger<To>(value);
}

/// The sum, wrapping around at the ends of the type's range.
template <std::integral T>
T WrappingAdd(T left, T right) {
    return static_cast<T>(static_cast<unsigned long long>(left) + static_cast<unsigned long long>(right));
}

/// The product, wrapping around at the ends of the type's range.
template <std::integral T>
T WrappingMultiply(T left, T right) {
    return static_cast<T>(static_cast<unsigned long long>(left) * static_cast<unsigned long long>(right));
}

}  // namespace qmx
