/*
 * Puts the tests of element type and frozen flag in front of the raw changes of a list object. A
 * call that adds items runs them through `accepts` first, and a rejected one becomes an Error
 * worded from the caller's `list_refusals`. Only then does the change reach `list_`. Where the
 * list answers with a plain bool, `unless_frozen` turns false into the frozen Error; the other
 * calls test the flag here or hand on the list's own result.
 */
#include "quor/builtins/collections/mutable/list_editor.h"

#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/class/Class.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

// A list that stores no element type takes every item, so the match is skipped.
bool list_editor::accepts(Any const& item) const {
    return !list_.stored_elements_type() || list_.elements_type().matches(item);
}

// The text is filled in order: first the name of the element type or of the owner's class, then
// the quoted item. A new text must keep its placeholders in that order.
Error list_editor::refuse(char const* text, Any const& item) const {
    bool const by_type = refusals_.name == list_refusals::naming::element_type;
    return Error(String(text).arg(by_type ? list_.elements_type().name() : class_of(owner_).name(), quoted(item)));
}

Result<None> list_editor::append(Any const& item) const {
    if (!accepts(item)) return refuse(refusals_.append, item);
    return unless_frozen(list_.append(item));
}

Result<None> list_editor::append_at(int64_t index, Any const& item) const {
    if (!accepts(item)) return refuse(refusals_.append_at, item);
    return unless_frozen(list_.append_at(index, item));
}

Result<None> list_editor::set(int64_t index, Any const& item) const {
    if (!accepts(item)) return refuse(refusals_.set, item);
    return as_handle<Result<None>>(list_.set(index, item));
}

// All items are tested before the list is touched, so a bad third item does not leave the first
// two behind.
Result<List_Generic> list_editor::splice(int64_t index, uint64_t count, value_vector items) const {
    for (Any const& item : items)
        if (!accepts(item)) return refuse(refusals_.append_at, item);
    // Tested here because the result of `list_.splice` goes straight into `create`, which leaves
    // no place for an Error.
    if (list_.is_frozen()) return Error::frozen();
    return as_handle<List_Generic>(object_value_list::create(list_.splice(index, count, std::move(items))));
}

Result<None> list_editor::clear() const { return unless_frozen(list_.clear()); }

Result<Any> list_editor::pop(int64_t index) const {
    if (list_.is_frozen()) return Error::frozen();
    return list_.pop(index);
}

Result<None> list_editor::remove_at(int64_t index, uint64_t count) const {
    return as_handle<Result<None>>(list_.remove_at(index, count));
}

Result<Integer> list_editor::remove_all(Any const& item) const {
    if (list_.is_frozen()) return Error::frozen();
    return list_.remove_all(item);
}

Result<Integer> list_editor::remove_if(I_Callable_Generic const& predicate) const {
    return as_handle<Result<Integer>>(list_.remove_if(predicate));
}

Result<Boolean> list_editor::remove_one(Any const& item) const {
    if (list_.is_frozen()) return Error::frozen();
    return list_.remove_one(item);
}

Result<None> list_editor::swap_items_at(int64_t first, int64_t second) const {
    return as_handle<Result<None>>(list_.swap_items_at(first, second));
}

Result<List_Generic> as_list(I_Iterable_Generic const& items) {
    if (List_Generic list = List_Generic::cast(items)) return list;
    return items.collect().evaluate();
}

}  // namespace quor::internal
