#pragma once

#include <cmath>
#include <type_traits>

namespace qmx {

/// -1, 0 or 1 as the left number is smaller, equal or greater. NaN on either side gives 1.
template <class T>
int CompareNumbers(T left, T right) {
    if (left == right) return 0;
    return left < right ? -1 : 1;
}

/// The same for index keys, where NaN has a place: it equals itself and comes after all numbers.
template <class T>
int CompareNumberKeys(T left, T right) {
    if constexpr (std::is_floating_point_v<T>) {
        if (std::isnan(left) || std::isnan(right)) return std::isnan(left) - std::isnan(right);
    }
    return CompareNumbers(left, right);
}

}  // namespace qmx
