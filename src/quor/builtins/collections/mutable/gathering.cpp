#include "quor/builtins/collections/mutable/gathering.h"

#include <algorithm>

#include "quor/core/container/object_value_sequence.h"

namespace quor::internal {

bool is_interchangeable(Type const& actual, Type const& wanted) { return actual.isUntyped() || actual == wanted; }

bool has_exactly_elements_of(I_Iterable_Generic const& collection, Type const& element) noexcept {
    return catching([&]() -> Any { return is_interchangeable(collection.elementsType(), element); }).isTrue();
}

std::optional<value_vector> untested_items(object_value_list const& list, Type const& element) {
    if (!is_covered(list.elements_type(), element)) return std::nullopt;
    value_vector items = list.copy_and_load_items();
    // What a failed load has left is no item of that type.
    if (std::ranges::any_of(items, is_error_result)) return std::nullopt;
    return items;
}

item_cursor entries_of(I_Map_Generic const& map) { return map.cursor(I_Tuple<I_Immutable, Any>::getType()); }

std::pair<Any, Any> split_pair(Any const& pair) {
    I_Sequence_Generic const items = pair.as<I_Sequence_Generic>().unwrap();
    if (int64_t const length = items.length().unwrap().value(); length < 2) throw error_index_out_of_range(length);

    // In a list or a tuple an Error is an item like any other; from another sequence it is a failure to read one.
    if (auto const* native = object_value_sequence::of(items)) return {unwrap(native->at(0)), native->at(1)};
    return {items.at(0).unwrap(), items.at(1).unwrap()};
}

Result<None> set_each(I_MutableMap_Generic map, I_Map<I_Immutable, Any> const& pairs) {
    return for_each_item(entries_of(pairs), [&](Any const& pair) {
        auto const [key, value] = split_pair(pair);
        return map.set(key, value);
    });
}

}  // namespace quor::internal
