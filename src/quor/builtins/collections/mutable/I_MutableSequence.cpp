/*
 * Routes each change to whoever can make it. A list goes to a `list_editor`, or to `extend_list`
 * for many items; a frozen instance or box is turned away; another box is called directly where it
 * has a matching operation; the rest is dispatched to the class's method. `extend`, `swapItemsAt`,
 * `removeAll` and `removeIf` have no direct call to a box, so a box is dispatched there like an
 * instance.
 */
#include "quor/builtins/collections/mutable/I_MutableSequence.h"

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/builtins/collections/mutable/list_editor.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

// The first `{}` takes the element type's name and the second, where there is one, the refused
// item. `append_at` has only the first, so its message does not show the item.
constexpr list_refusals kRefusals{.name = list_refusals::naming::element_type,
                                  .append = "[List<{}>::append] An invalid object {}.",
                                  .append_at = "[List<{}>::appendAt] An invalid object.",
                                  .set = "[List<{}>::set] An invalid object: {}."};

// Call it only once the handle is known to hold a list: `object` gives a reference, with no null
// to test as `object_if` has.
list_editor edit(Any const& list) noexcept { return {list.object<object_value_list>(), list, kRefusals}; }

// An empty handle counts as not frozen, which keeps the call through `get()` from a null pointer.
bool is_frozen(Any const& sequence) noexcept { return sequence && sequence.get()->is_frozen(); }

/// A frozen instance or box is not asked at all.
bool is_closed(Any const& sequence) noexcept {
    // Other kinds pass, and their own route decides what a frozen one answers.
    return (sequence.is(object_kind::instance) || sequence.is(object_kind::boxed)) && is_frozen(sequence);
}

// Both routes have the complete run of items in hand before the list changes. So a list [1, 2]
// extended with itself becomes [1, 2, 1, 2] and the walk does not chase its own tail.
Result<None> extend_list(object_value_list& list, I_Iterable_Generic const& items) {
    if (auto const* source = items.object_if<object_value_list>())
        if (auto untested = untested_items(*source, list.elements_type()))
            return unless_frozen(list.extend(std::move(*untested)));

    value_vector gathered;
    Result<None> const walk = gather_matching(items, list.elements_type(), gathered, [](Any const& item) {
        return Error("[List::extend] The object's type isn't match to list: {}."_string.arg(quoted(item)));
    });
    // A refused item ends the matter before anything is appended.
    return walk.isError() ? walk : unless_frozen(list.extend(std::move(gathered)));
}

}  // namespace

Result<None> I_MutableSequence_Generic::append(Any const& item) const {
    if (is(object_kind::list)) return edit(*this).append(item);
    if (is_closed(*this)) return Error::frozen();
    if (auto* box = object_if<object_value_boxed_base>()) return box->sequence_append(item);
    return dispatch_change($append, *this, item);
}

Result<None> I_MutableSequence_Generic::appendAt(int64_t index, Any const& item) const {
    if (is(object_kind::list)) return edit(*this).append_at(index, item);
    if (is_closed(*this)) return Error::frozen();
    if (auto* box = object_if<object_value_boxed_base>()) return box->sequence_insert(index, item);
    return dispatch_change($appendAt, *this, index, item);
}

Result<None> I_MutableSequence_Generic::clear() const {
    if (is(object_kind::list)) return edit(*this).clear();
    if (is_closed(*this)) return Error::frozen();
    if (auto* box = object_if<object_value_boxed_base>()) return box->clear();
    return dispatch_change($clear, *this);
}

Result<None> I_MutableSequence_Generic::extend(I_Iterable_Generic const& items) const {
    if (auto* list = object_if<object_value_list>()) return catching([&] { return extend_list(*list, items); });
    if (is_closed(*this)) return Error::frozen();
    return dispatch_change($extend, *this, items);
}

Result<None> I_MutableSequence_Generic::set(int64_t index, Any const& item) const {
    // The frozen state is settled before the editor sees the index or the item, so a frozen list
    // gives the same answer to a bad index as to a good one. The `false` stands for a change that
    // the list refused.
    if (is(object_kind::list)) return is_frozen(*this) ? unless_frozen(false) : edit(*this).set(index, item);
    if (is_closed(*this)) return Error::frozen();
    if (auto* box = object_if<object_value_boxed_base>()) return box->sequence_set(index, item);
    return dispatch_change($set, *this, index, item);
}

Result<None> I_MutableSequence_Generic::swapItemsAt(int64_t index1, int64_t index2) const {
    // Asked for every kind, not just instances and boxes. Swapping 2 with 2 in a frozen sequence
    // therefore fails, though the class's own method would return at once for equal indices.
    if (is_frozen(*this)) return Error::frozen();
    if (is(object_kind::list)) return edit(*this).swap_items_at(index1, index2);
    return dispatch_change($swapItemsAt, *this, index1, index2);
}

Result<Any> I_MutableSequence_Generic::pop(int64_t index) const {
    if (is(object_kind::list)) return edit(*this).pop(index);
    if (is_closed(*this)) return Error::frozen();
    if (auto* box = object_if<object_value_boxed_base>()) return box->sequence_pop(index);
    return $pop.dispatch(*this, index);
}

Result<None> I_MutableSequence_Generic::removeAt(int64_t start, int64_t count) const {
    // A negative count wraps to a huge one: -1 becomes 18446744073709551615, which reaches past
    // any end, so everything from `start` on goes. The box and the dispatched method below get the
    // signed count unchanged.
    if (is(object_kind::list)) return edit(*this).remove_at(start, static_cast<uint64_t>(count));
    if (is_closed(*this)) return Error::frozen();
    if (auto* box = object_if<object_value_boxed_base>()) return box->sequence_remove_at(start, count);
    return dispatch_change($removeAt, *this, start, count);
}

Result<Boolean> I_MutableSequence_Generic::removeOne(Any const& item) const {
    if (is(object_kind::list)) return edit(*this).remove_one(item);
    if (is_closed(*this)) return Error::frozen();
    if (auto* box = object_if<object_value_boxed_base>()) return box->sequence_remove_one(item);
    return $removeOne.dispatch(*this, item);
}

Result<Integer> I_MutableSequence_Generic::removeAll(Any const& item) const {
    if (is(object_kind::list)) return edit(*this).remove_all(item);
    if (is_closed(*this)) return Error::frozen();
    return $removeAll.dispatch(*this, item);
}

Result<Integer> I_MutableSequence_Generic::removeIf(I_Callable<Boolean> const& predicate) const {
    if (is(object_kind::list)) return edit(*this).remove_if(predicate);
    if (is_closed(*this)) return Error::frozen();
    return $removeIf.dispatch(*this, predicate);
}

// The match is exact because items can be written as well as read. A list of Integer does not pass
// for a sequence of `Any`, through which a String could be appended; an untyped list passes for
// any element type.
bool I_MutableSequence_Generic::castInstance(I_MutableSequence_Generic const& sequence, Type const& element) noexcept {
    return has_exactly_elements_of(sequence, element);
}

// A box around a read-only sequence fails the first test, so it is not taken for a mutable one.
bool I_MutableSequence_Generic::is_mutable_sequence_box(Any const& value) noexcept {
    auto const* box = value.object_if<object_value_boxed_base>();
    return box && box->is_mutable_container() && box->is_sequence();
}

}  // namespace quor
