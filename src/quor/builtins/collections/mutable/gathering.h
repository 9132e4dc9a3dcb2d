#pragma once

#include <optional>
#include <utility>

#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/support/small_vector.h"
#include "quor/core/type/Type.h"

// How the operations that change a collection gather what they add, and what they answer.

namespace quor::internal {

/// The result of a change that a container refuses only when it is frozen.
inline Result<None> unless_frozen(bool accepted) noexcept {
    return accepted ? Result<None>() : Result<None>(Error::frozen());
}

/// The Error that the result of a change is or evaluates to, else an empty handle.
inline Error failure_of(Any const& outcome) { return raw_error(evaluate_result(outcome)); }

/// As `meta_method::dispatch`, but what the method returns is handed on as it is: by then the change has happened.
template <class... Args>
Result<None> dispatch_change(meta_method<None> const& method, Any const& self, Args const&... arguments) {
    return as_handle<Result<None>>(method.call_by_slot(self, borrowed_arguments(static_cast<Any const&>(arguments)...),
                                                       required_result_class<None>()));
}

/// Whether a collection whose items are of the Type `actual` can be both read and filled as one of `wanted`.
bool is_interchangeable(Type const& actual, Type const& wanted);

/// The same for the element type of a collection. One that cannot tell its element type is not.
bool has_exactly_elements_of(I_Iterable_Generic const& collection, Type const& element) noexcept;

/// Whether a collection's element type alone shows that its items match `wanted`. `conformsTo` does not: it lets in
/// errors and values without a type.
inline bool is_covered(Type const& actual, Type const& wanted) { return wanted.isUnconstrained() || actual == wanted; }

/// The items of the list if none of them needs a test to be one of `element`; else nothing.
std::optional<value_vector> untested_items(object_value_list const& list, Type const& element);

/// Calls `visit(item)`, which gives a result, for each item. The first Error, of the visit or of the walk, ends it.
template <class Visit>
Result<None> for_each_item(item_cursor items, Visit const& visit) {
    while (items.next())
        if (Error error = failure_of(visit(items.item()))) return error;
    return as_handle<Result<None>>(items.failure());
}

/// Adds the items to `gathered`, up to one that does not match `element`: that gives the Error `refuse(item)`.
template <class Refuse>
Result<None> gather_matching(I_Iterable_Generic const& items, Type const& element, value_vector& gathered,
                             Refuse const& refuse) {
    return for_each_item(items.cursor(), [&](Any const& item) -> Result<None> {
        if (!element.matches(item)) return refuse(item);
        gathered.push_back(item);
        return {};
    });
}

/// The value itself if it may be a key, or an item of a set, of that type; else an empty handle. Matching the type is
/// not enough: `Tuple` is an immutable type, but a tuple that holds a list is a mutable value.
inline I_Immutable as_key(Type const& type, Any const& value) {
    return type.matches(value) ? I_Immutable::cast(value) : empty_handle<I_Immutable>();
}

/// Adds the items to `gathered`, up to one that may not be in a set of `element`: that gives the Error `refuse(item)`.
template <class Refuse>
Result<None> gather_keys(I_Iterable_Generic const& items, Type const& element, value_vector& gathered,
                         Refuse const& refuse) {
    return for_each_item(items.cursor(), [&](Any const& item) -> Result<None> {
        I_Immutable key = as_key(element, item);
        if (!key) return refuse(item);
        gathered.push_back(std::move(key));
        return {};
    });
}

/// A walk over the entries of a map, each a tuple of an immutable key and a value.
item_cursor entries_of(I_Map_Generic const& map);

/// The first two items of a sequence. Throws for a value that is no sequence or has fewer.
std::pair<Any, Any> split_pair(Any const& pair);

/// Calls `map.set` for each pair, until one fails. The pairs before that one stay in the map.
/// By value: a watcher may let go of the map between two changes.
Result<None> set_each(I_MutableMap_Generic map, I_Map<I_Immutable, Any> const& pairs);

/// Adds each pair to `gathered`, where a key keeps its first value, up to one for which `check(key, value)` gives an
/// Error.
template <class Check>
Result<None> gather_pairs(item_cursor pairs, object_value_hash_map& gathered, Check const& check) {
    return for_each_item(std::move(pairs), [&](Any const& pair) {
        auto const [key, value] = split_pair(pair);
        Result<None> verdict = check(key, value);
        if (!verdict.isError()) gathered.insert_unsafe(key, value);
        return verdict;
    });
}

}  // namespace quor::internal
