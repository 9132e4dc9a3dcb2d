#pragma once

#include "quor/builtins/enums/enumeration.h"

namespace quor {
namespace internal {

inline constexpr enum_declaration kOrdering{.name = "Ordering",
                                            .constants = "LESS = -1, EQUAL = 0, GREATER = 1, UNORDERED = 2",
                                            .doc = "Result type of a comparison.",
                                            .exact_type = true};

}  // namespace internal

/// The result of a comparison.
class Ordering : public internal::enumeration<Ordering, internal::kOrdering> {
public:
    enum Value : int32_t { LESS = -1, EQUAL = 0, GREATER = 1, UNORDERED = 2 };
    using enumeration::enumeration;
};

}  // namespace quor
