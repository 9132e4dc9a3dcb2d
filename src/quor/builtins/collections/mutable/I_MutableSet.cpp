/*
 * Makes changes to a set by one of three routes: on the hash set itself, through a box, or by
 * dispatching to the class's method. For a hash set, `insert` and `remove` first turn the item
 * into an immutable key and then hand it to a `HashSet_Generic` borrowed from the same object.
 * `extend` gathers and tests its items before the set changes, and has no direct route for a box.
 */
#include "quor/builtins/collections/mutable/I_MutableSet.h"

#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

// The items wait in a vector until the walk has passed, so a bad one late in the run leaves the
// set as it was. It also lets a set be extended with itself, since the walk is over before the set
// is written.
Result<None> extend_hash_set(object_value_hash_set& set, I_Iterable_Generic const& items) {
    value_vector gathered;
    Result<None> const walk = gather_keys(items, set.elements_type(), gathered, [](Any const& item) {
        return Error("[HashSet::extend] An invalid object: {}."_string.arg(quoted(item)));
    });
    if (walk.isError()) return walk;
    return unless_frozen(set.extend(gathered));
}

}  // namespace

Result<None> I_MutableSet_Generic::clear() const {
    if (auto* set = object_if<object_value_hash_set>()) return unless_frozen(set->clear());
    if (auto* box = object_if<object_value_boxed_base>()) return box->clear();
    return dispatch_change($clear, *this);
}

Result<None> I_MutableSet_Generic::extend(I_Iterable<Any> const& items) const {
    if (auto* set = object_if<object_value_hash_set>()) return catching([&] { return extend_hash_set(*set, items); });
    return dispatch_change($extend, *this, items);
}

Result<Boolean> I_MutableSet_Generic::insert(Any const& item) const {
    if (auto const* set = object_if<object_value_hash_set>()) {
        Type const element = set->elements_type();
        // `as_key` gives an empty handle for an item that cannot be a key of this element type.
        // Only a tested member goes on to `insertChecked`, so a wrong item is reported as invalid
        // even when the set is frozen.
        if (I_Immutable const member = as_key(element, item))
            return borrowed<HashSet_Generic>(set)->insertChecked(member);
        return Error("[HashSet<{}>::insert] An invalid object: {}."_string.arg(element.name(), quoted(item)));
    }
    if (auto* box = object_if<object_value_boxed_base>()) return box->set_insert(item);
    return $insert.dispatch(*this, item);
}

Result<Boolean> I_MutableSet_Generic::remove(Any const& item) const {
    if (is(object_kind::hash_set)) {
        I_Immutable const member = I_Immutable::cast(item);
        // A value that is not immutable cannot be a member, so the answer is a plain false, with
        // no Error for the type.
        return member ? borrowed<HashSet_Generic>(get())->remove(member) : Result<Boolean>(false);
    }
    if (auto* box = object_if<object_value_boxed_base>()) return box->set_remove(item);
    return $remove.dispatch(*this, item);
}

bool I_MutableSet_Generic::castInstance(I_MutableSet_Generic const& set, Type const& element) noexcept {
    // Exact for the same reason as with sequences: a set of Integer seen as a set of `Any` would
    // seem to accept a String.
    return has_exactly_elements_of(set, element);
}

bool I_MutableSet_Generic::is_mutable_set_box(Any const& value) noexcept {
    auto const* box = value.object_if<object_value_boxed_base>();
    return box && box->is_mutable_container() && box->is_set();
}

}  // namespace quor
