/*
 * Answers the questions every iterable can be asked: what its elements are, how to walk them and
 * whether it contains an item. The built-in collections are read directly by kind, boxed values
 * ask their box, and instances of other classes go through the meta methods and properties
 * declared in the header. Walking a built-in collection starts from snapshot_of(), so a change
 * made during a loop does not reach that loop. The functions that return a plain value throw the
 * Error they meet, while contains() turns it into a Result. The last functions build and fill new
 * lists and make the class and Type for a given element type.
 */
#include "quor/builtins/protocols/collections/I_Iterable.h"

#include <algorithm>

#include "quor/builtins/iteration/SequenceIterator.h"
#include "quor/builtins/iteration/object_value_elements_type.h"
#include "quor/builtins/protocols/collections/I_Tuple.h"
#include "quor/builtins/protocols/collections/collection_types.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor {

using namespace internal;

namespace {

/// The elements of a built-in collection as a sequence that nobody else can change; empty for any other value.
I_Sequence_Generic snapshot_of(Any const& value) {
    auto const sequence = as_handle<I_Sequence_Generic>;
    switch (value.kind()) {
        // Texts are handed on as they are, whereas the containers below are copied or listed into
        // a new object first.
        case object_kind::byte_array:
        case object_kind::string: return sequence(value);
        case object_kind::list: return sequence(value.object<object_value_list>().copy());
        case object_kind::tuple: return sequence(value.object<object_value_tuple>().copy());
        case object_kind::hash_map:
            return sequence(object_value_list::create(value.object<object_value_hash_map>().toList()));
        case object_kind::hash_set:
            return sequence(object_value_list::create(value.object<object_value_hash_set>().to_list()));
        // The empty handle is a signal: iter() and cursor() test for it and then turn to the box
        // or the instance.
        default: return sequence({});
    }
}

bool are_equal(Any const& a, Any const& b) { return compare_objects_value(a, b) == 0; }

// Scans a copy of the pairs and compares both halves by value, so it costs time in proportion to
// the size of the map. An item that is not a tuple of exactly two is in no map. For a map with the
// entry (1, 2), the item (1, 2) is found, but (1, 3) and the bare key 1 are not.
bool map_has_pair(object_value_hash_map const& map, Any const& item) {
    I_Tuple_Generic const pair = I_Tuple_Generic::cast(item);
    if (!pair || pair.length() != 2) return false;
    Any const key = pair.at(0);
    Any const value = pair.at(1);
    return std::ranges::any_of(map.copy_and_load_pairs(), [&](auto const& entry) {
        return are_equal(entry.first, key) && are_equal(entry.second, value);
    });
}

}  // namespace

// Gives nothing for an instance, which tells elementsType() to ask the `elementsType` property
// instead.
std::optional<Type> internal::builtin_elements_type(Any const& value) {
    switch (value.kind()) {
        case object_kind::byte_array: return UInt8::getType();
        case object_kind::string: return UInt16::getType();
        case object_kind::list: return value.object<object_value_list>().elements_type();
        case object_kind::tuple: return value.object<object_value_tuple>().elements_type();
        case object_kind::hash_map: return value.object<object_value_hash_map>().elements_type();
        case object_kind::hash_set: return value.object<object_value_hash_set>().elements_type();
        case object_kind::boxed:
            // A box that reports no element type counts as holding Any, so the search for a type
            // ends here for boxed values and does not go on to the property.
            return value.object<object_value_boxed_base>().elements_type().unwrapOr(Any::getType());
        default: return std::nullopt;
    }
}

// Tries the cheapest source first: the built-in kinds, then the getter in the slot of the value's
// class. A getter that is an object_value_elements_type already carries its answer, which is read
// without a call. Any other getter is called on this value, and without a slot the property is
// evaluated the general way. A failure in either of those is thrown by unwrap().
Type I_Iterable_Generic::elementsType() const {
    if (std::optional<Type> type = builtin_elements_type(*this)) return *std::move(type);
    I_Callable_Generic const* getter = $$elementsType.slot_for(*this);
    if (!getter) return $$elementsType(*this).unwrap();
    if (auto const* fixed = callable_if<object_value_elements_type>(*getter)) return fixed->element();
    return getter->callOn(*this).as<Type>().unwrap();
}

// The length is measured on the snapshot and not on the live collection, so the bound and the
// items belong together even if the collection changes meanwhile.
I_Iterator_Generic I_Iterable_Generic::iter() const {
    if (I_Sequence_Generic const snapshot = snapshot_of(*this)) {
        // A tuple's iterator is made with Any, while the other built-in collections pass their own
        // element type.
        return SequenceIterator_Generic::createInstance(is(object_kind::tuple) ? Any::getType() : elementsType(),
                                                        snapshot, snapshot.length().unwrap().value());
    }
    if (auto const* box = object_if<object_value_boxed_base>()) return box->iter();
    return $iter(*this).unwrap();
}

item_cursor I_Iterable_Generic::cursor() const {
    // The other built-in collections hold items of their element type by their nature; a list can be filled unchecked.
    bool const needs_no_check = kCast.kinds.contains(kind()) && !is(object_kind::list);
    // Asking for Any means that no item needs coercion. A set therefore gets Any, but a list, a
    // box or an instance gets its elementsType(), which can throw before the first item is taken.
    return cursor(needs_no_check ? Any::getType() : elementsType());
}

item_cursor I_Iterable_Generic::cursor(Type const& element) const {
    // A built-in collection is read by position straight from the snapshot, without creating an
    // iterator object. For the rest, iter() finds no snapshot either and goes on to the box or the
    // `iter` method.
    if (I_Sequence_Generic const snapshot = snapshot_of(*this))
        return {element, snapshot, snapshot.length().unwrap().value()};
    return {element, iter()};
}

iterator_iterable I_Iterable_Generic::begin() const { return iterator_iterable(cursor()); }

// The typed handles start their range-for loops here with the type of their own parameter, so that
// type, and not the collection's own, decides what the items are coerced to.
iterator_iterable I_Iterable_Generic::beginImpl(Type const& element) const {
    return iterator_iterable(cursor(element));
}

// The meaning of `item` depends on the kind: a unit or a part for texts, a pair for maps, an
// element elsewhere. I_Map_Generic hides this method with one that looks for a key, so the type of
// the handle decides which question a hash map is asked.
Result<Boolean> I_Iterable_Generic::contains(Any const& item) const {
    return catching([&]() -> Result<Boolean> {
        switch (kind()) {
            case object_kind::byte_array:
            case object_kind::string:
                // Only a number can be searched for as a single unit. Anything else, such as a
                // string within a string, is left to the `contains` method.
                if (!Integer::cast(item)) return $contains(*this, item);
                [[fallthrough]];
            // Lists and numbers in texts share the sequence search, where -1 means not found. For
            // the string "abc", 97 is at index 0, so the answer is true; a number that fits no
            // unit gives -1 and so false.
            case object_kind::list: return borrowed<I_Sequence_Generic>(get())->indexOf(item).unwrap().value() >= 0;
            case object_kind::tuple:
                return std::ranges::any_of(object<object_value_tuple>().copy_and_load_items(),
                                           [&](Any const& own) { return are_equal(own, item); });
            case object_kind::hash_map: return map_has_pair(object<object_value_hash_map>(), item);
            case object_kind::hash_set: {
                // An item that is not immutable cannot be a member, so the answer is false without
                // a lookup in the set.
                I_Immutable const member = I_Immutable::cast(item);
                return member && object<object_value_hash_set>().contains(member);
            }
            case object_kind::boxed: return object<object_value_boxed_base>().contains(item);
            default: return $contains.dispatch(*this, item);
        }
    });
}

Result<Boolean> I_Iterable_Generic::any(I_Callable<Boolean> const& predicate) const { return $any(*this, predicate); }

Result<Integer> I_Iterable_Generic::compareElements(I_Iterable_Generic const& other) const {
    return $compareElements(*this, other);
}

I_Iterable_Generic I_Iterable_Generic::createInstance() {
    return as_handle<I_Iterable_Generic>(object_value_list::create());
}

I_Iterable_Generic I_Iterable_Generic::createInstance(Type const& element) {
    return as_handle<I_Iterable_Generic>(object_value_list::create({}, element));
}

// The handle must hold a list, as those from createInstance() do. The method is const because it
// changes the list behind the handle and not the handle itself.
void I_Iterable_Generic::appendUnsafe(Any value) const {
    object<object_value_list>().storage_unsafe().push_back(std::move(value));
}

void I_Iterable_Generic::reserveUnsafe(size_t count) const {
    object<object_value_list>().storage_unsafe().reserve(count);
}

Class_Generic I_Iterable_Generic::genericInstance(Type const& element) { return instantiate(definition, {element}); }

// The test first casts the value to an iterable and then compares its element type, so a value
// that is no iterable fails without being asked for one.
Type I_Iterable_Generic::getTypeInstance(Type const& element, Class_Generic const& cls) {
    return make_collection_type(cls, holds_elements_of<I_Iterable_Generic>, {element});
}

// A box is iterable when it reports an element type. Asking may throw, and an exception leaving a
// noexcept function would end the program, so a failure counts as not iterable.
bool I_Iterable_Generic::is_iterable_box(Any const& value) noexcept {
    try {
        auto const* box = value.object_if<object_value_boxed_base>();
        return box && box->elements_type();
    } catch (...) {
        return false;
    }
}

}  // namespace quor
