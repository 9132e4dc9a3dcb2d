#pragma once

#include "quor/builtins/scalars/Integer.h"

namespace quor {

/// The result of a comparison.
class Ordering : public internal::handle<Ordering, Integer> {
public:
    enum Value : int32_t { LESS = -1, EQUAL = 0, GREATER = 1, UNORDERED = 2 };

    using handle::handle;
    Ordering(Value value);

    static Ordering cast(Any const& value);
    static internal::native_class definition;
};

}  // namespace quor
