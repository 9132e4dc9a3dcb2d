/*
 * Names the operations that the set algebra passes on as values.
 */
#pragma once

namespace qmx {

enum class SetOperation {
    kIntersection = 1,
    kUnion = 2,
    kDifference = 3,
    kSymmetricDifference = 4,
};

}  // namespace qmx
