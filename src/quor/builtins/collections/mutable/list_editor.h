#pragma once

#include "quor/builtins/protocols/collections/I_Iterable.h"
#include "quor/core/container/object_value_list.h"

namespace quor::internal {

/// How one way into a list words its refusal of an item. Each text is given a name and then the item.
struct list_refusals {
    enum class naming : bool { element_type, owner_class } name;
    char const* append;
    char const* append_at;
    char const* set;
};

/// The changes of a list object, with the tests of the element type and the frozen flag that the object leaves to its
/// callers. `List`, `I_MutableSequence` and the members that scripts call all go through it.
class list_editor {
public:
    /// `owner` is the list itself, or the instance whose items it holds. The editor keeps none of the three alive.
    list_editor(object_value_list& list, Any const& owner, list_refusals const& refusals) noexcept
        : list_(list), owner_(owner), refusals_(refusals) {}

    // The item's type is tested before the frozen flag.
    Result<None> append(Any const& item) const;
    Result<None> append_at(int64_t index, Any const& item) const;
    Result<None> set(int64_t index, Any const& item) const;

    /// As `object_value_list::splice`, with the refusal of `append_at`.
    Result<List_Generic> splice(int64_t index, uint64_t count, value_vector items) const;
    Result<None> clear() const;
    Result<Any> pop(int64_t index) const;
    Result<None> remove_at(int64_t index, uint64_t count) const;
    Result<Integer> remove_all(Any const& item) const;
    Result<Integer> remove_if(I_Callable_Generic const& predicate) const;
    Result<Boolean> remove_one(Any const& item) const;
    Result<None> swap_items_at(int64_t first, int64_t second) const;

private:
    bool accepts(Any const& item) const;
    Error refuse(char const* text, Any const& item) const;

    object_value_list& list_;
    Any const& owner_;
    list_refusals const& refusals_;
};

/// The iterable itself if it is a list; else its items, collected.
Result<List_Generic> as_list(I_Iterable_Generic const& items);

}  // namespace quor::internal
