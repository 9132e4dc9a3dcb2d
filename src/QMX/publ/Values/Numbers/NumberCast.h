#pragma once

#include <cmath>
#include <concepts>
#include <limits>
#include <type_traits>

namespace qmx {

/// Truncates toward zero. A number outside the integer's range gives the nearest limit, and NaN gives 0.
template <std::integral Integer>
Integer TruncateToInteger(double inValue) {
    using Limits = std::numeric_limits<Integer>;
    if (std::isnan(inValue)) return 0;
    if (inValue <= static_cast<double>(Limits::min())) return Limits::min();
    if (inValue >= static_cast<double>(Limits::max())) return Limits::max();
    return static_cast<Integer>(inValue);
}

/// The conversion between the native forms of numbers; defined for every input.
///
/// Integers keep their low-order bits. A floating-point number is truncated to the smallest of `int`,
/// `long long` and `unsigned long long` that covers the target, and then keeps its low-order bits.
template <class To, class From>
To NumberCast(From inValue) {
    if constexpr (std::is_same_v<To, bool>)
        return inValue != From{};
    else if constexpr (std::is_integral_v<From> || std::is_floating_point_v<To>)
        return static_cast<To>(inValue);
    else if constexpr (std::numeric_limits<To>::digits <= std::numeric_limits<int>::digits)
        return static_cast<To>(TruncateToInteger<int>(inValue));
    else if constexpr (std::numeric_limits<To>::digits <= std::numeric_limits<long long>::digits)
        return static_cast<To>(TruncateToInteger<long long>(inValue));
    else
        return inValue < 0 ? static_cast<To>(TruncateToInteger<long long>(inValue)) : TruncateToInteger<To>(inValue);
}

/// The sum, wrapping around at the ends of the type's range.
template <std::integral T>
T WrappingAdd(T inLeft, T inRight) {
    return static_cast<T>(static_cast<unsigned long long>(inLeft) + static_cast<unsigned long long>(inRight));
}

/// The product, wrapping around at the ends of the type's range.
template <std::integral T>
T WrappingMultiply(T inLeft, T inRight) {
    return static_cast<T>(static_cast<unsigned long long>(inLeft) * static_cast<unsigned long long>(inRight));
}

}  // namespace qmx
