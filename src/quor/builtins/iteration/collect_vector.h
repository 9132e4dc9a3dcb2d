#pragma once

#include <type_traits>
#include <vector>

#include "quor/builtins/protocols/collections/I_Iterable.h"

namespace quor::internal {

/// The items of an iterable of Ts, held as `Item`s. Throws the Error of the iteration or of an item that is no T.
template <class T, class Item = T>
std::vector<Item> collect_vector(std::type_identity_t<I_Iterable<T>> const& iterable) {
    std::vector<Item> items;
    for (T item : iterable) items.push_back(std::move(item));
    return items;
}

}  // namespace quor::internal
