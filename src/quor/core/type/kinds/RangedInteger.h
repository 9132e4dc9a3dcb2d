#pragma once

#include <cstdint>

#include "quor/core/class/Class.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace internal {

/// The class "[min:max]", derived from Integer, whose Type matches the integers within the bounds.
Class_Generic create_ranged_integer_class(int64_t min, int64_t max);
Class_Generic create_unsigned_ranged_integer_class(uint64_t min, uint64_t max);

/// The bounds of a ranged Type, capped to the signed range; those of `int64_t` for any other Type.
int64_t ranged_integer_type_min(Type const& type);
int64_t ranged_integer_type_max(Type const& type);

}  // namespace internal

/// Names the Type of the integers from `Min` to `Max`, both included.
template <int64_t Min, int64_t Max>
struct RangedInteger {
    static Type const& getType() {
        static constinit internal::once<Type> cell;
        return cell.get("RangedInteger", [] { return Type(internal::create_ranged_integer_class(Min, Max)); });
    }
};

}  // namespace quor
