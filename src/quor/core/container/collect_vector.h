#pragma once

#include <vector>

#include "quor/core/callable/closure.h"
#include "quor/core/container/object_value_sequence.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// The items of an iterable, each converted as a T argument is. Throws the Error of the iteration or of an item.
template <class T>
std::vector<T> collect_vector(Any const& iterable) {
    static constinit meta_method<Any> const $collect{"collect"};
    Any const items = object_value_sequence::of(iterable) ? iterable : $collect(iterable).unwrap();

    std::vector<T> converted;
    if (auto const* sequence = object_value_sequence::of(items))
        for (Any const& item : sequence->copy_and_load_items()) converted.push_back(convert_to<T>(item).unwrap());
    return converted;
}

}  // namespace quor::internal
