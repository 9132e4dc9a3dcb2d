#pragma once

#include <algorithm>
#include <cstdint>

#include "quor/core/container/container.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor::internal {

enum class search_direction : int8_t { forward = 1, backward = -1 };

/// The position, nearest to `from` in that direction, at which `item_at` gives a value equal to `item`; else -1.
/// A negative `from` counts from the end, and one before the start of the search is moved up to it.
template <class ItemAt>
int64_t search_positions(int64_t length, ItemAt const& item_at, Any const& item, int64_t from,
                         search_direction direction) {
    if (length < 1) return -1;
    int64_t position = normalise(from, length);
    position = direction == search_direction::forward ? std::max<int64_t>(position, 0) : std::min(position, length - 1);
    for (; is_inside(position, length); position += static_cast<int64_t>(direction))
        if (compare_objects_value(item, item_at(position)) == 0) return position;
    return -1;
}

}  // namespace quor::internal
