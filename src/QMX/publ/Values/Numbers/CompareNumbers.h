#pragma once

namespace qmx {

/// -1, 0 or 1 as the left number is smaller, equal or greater. NaN on either side gives 1.
template <class T>
int CompareNumbers(T inLeft, T inRight) {
    if (inLeft == inRight) return 0;
    return inLeft < inRight ? -1 : 1;
}

}  // namespace qmx
