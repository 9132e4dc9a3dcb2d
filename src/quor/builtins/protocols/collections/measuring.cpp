/*
 * Measures collections by the cheapest route available. Built-in kinds are read straight from
 * their objects, boxes report an optional size, and other values are asked through `__len__` or
 * `__isEmpty__`. The inherited `__isEmpty__` is derived from the length and stays lazy when the
 * length is.
 */
#include "quor/builtins/protocols/collections/measuring.h"

#include "quor/builtins/lazy/Computed.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/closure.h"
#include "quor/core/container/object_value_sequence.h"
#include "quor/core/container/object_value_table.h"
#include "quor/core/error/Error.h"

namespace quor::internal {
namespace {

/// Nothing for a value that is no built-in collection.
std::optional<int64_t> builtin_length(Any const& collection) {
    switch (collection.kind()) {
        case object_kind::byte_array: return borrowed<ByteArray>(collection.get())->length();
        case object_kind::string: return borrowed<String>(collection.get())->view().size();
        case object_kind::list:
        case object_kind::tuple: return collection.object<object_value_sequence>().length();
        case object_kind::hash_map:
        case object_kind::hash_set: return collection.object<object_value_table>().length();
        default: return std::nullopt;
    }
}

// A negative length counts as empty too.
bool is_less_than_one(Integer const& length) { return length.value() < 1; }

}  // namespace

Result<Integer> collection_length(Any const& collection) {
    if (std::optional<int64_t> const length = builtin_length(collection)) return *length;
    // A box of unknown size measures 0. An exception thrown while it is asked becomes an Error in
    // the result.
    if (auto const* box = collection.object_if<object_value_boxed_base>())
        return catching([&]() -> Result<Integer> { return static_cast<int64_t>(box->size().value_or(0)); });
    return I_Iterable_Generic::$$__len__.dispatch(collection);
}

Result<Boolean> collection_is_empty(Any const& collection) {
    if (std::optional<int64_t> const length = builtin_length(collection)) return *length == 0;
    if (auto const* box = collection.object_if<object_value_boxed_base>())
        return catching([&]() -> Result<Boolean> { return box->size().value_or(0) == 0; });
    // Asks for `__isEmpty__` rather than the length, so a class's own definition of it is
    // respected.
    return I_Iterable_Generic::$$__isEmpty__.dispatch(collection);
}

Result<Boolean> is_empty_by_length(Any const& collection) {
    Result<Integer> const length = collection_length(collection);
    if (length.isError()) return length.error();
    // A length that is already known is compared at once, and no computed object is created.
    if (!length.is(object_kind::computed)) return is_less_than_one(length.unwrap());
    // The unevaluated length becomes the argument of the comparison, so asking whether a
    // collection is empty does not force its length.
    return as_handle<Result<Boolean>>(
        Computed_Generic::createInstance(lazy_policy::LAZY, closure<&is_less_than_one>(), {length}));
}

}  // namespace quor::internal
