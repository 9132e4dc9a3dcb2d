/*
 * Builds tuples from iterables and tests whether a value is a tuple of given item types. `make`
 * gathers the items in a list first, since a tuple's length is fixed at creation. `castInstance`
 * reports a mismatch as an empty handle, not as an error.
 */
#include "quor/builtins/collections/Tuple.h"

#include <algorithm>

#include "quor/builtins/collections/List.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/error/Error.h"
#include "quor/core/type/Type.h"

namespace quor {

using namespace internal;

Result<Tuple_Generic> Tuple_Generic::make(I_Iterable<Any> const& items) noexcept {
    return catching([&]() -> Result<Tuple_Generic> {
        Result<List<Any>> const collected = items.collect<Any>().evaluate();
        if (collected.isError()) return collected.error();
        // An evaluation without an error may still yield no raw list, which becomes an Error of
        // its own.
        auto const list = raw_list_value(collected);
        if (!list) return Error("Unable to collect items from: {}."_string.arg(quoted(items)));
        return as_handle<Tuple_Generic>(object_value_tuple::create(list->copy_items_unsafe()));
    });
}

Tuple_Generic Tuple_Generic::castInstance(Any const& value, std::span<Type const> types) {
    Any candidate = unwrap(value);
    auto const* tuple = candidate.object_if<object_value_tuple>();
    // The null test must come first, as the other operands dereference `tuple`. Types and items
    // are then matched pairwise, so no types at all fit just the empty tuple.
    bool const fits = tuple && tuple->length() == types.size() &&
                      std::ranges::equal(types, tuple->copy_and_load_items(), &Type::matches);
    return as_handle<Tuple_Generic>(fits ? std::move(candidate) : Any());
}

Tuple_Generic Tuple_Generic::castInstance(Any const& value, std::initializer_list<Type> types) {
    return castInstance(value, std::span<Type const>(types));
}

}  // namespace quor
