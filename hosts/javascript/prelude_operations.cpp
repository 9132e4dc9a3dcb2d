#include "hosts/javascript/prelude_operations.h"

#include <algorithm>

#include "hosts/javascript/primitive.h"
#include "hosts/javascript/traps.h"
#include "hosts/javascript/whole_numbers.h"
#include "hosts/script/call_by_names.h"
#include "hosts/script/members.h"
#include "quor/builtins/collections/derived_lists.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/container/equality.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/support/indexes.h"
#include "quor/documents/json/JsonArray.h"
#include "quor/documents/json/json_conversion.h"

namespace kestrimor::javascript {
namespace {

using internal::object_kind;
using script::checked;
using script::evaluated;

/// The object as a T. Fails for another object, to which a script may have applied an inherited function.
template <class T>
T as(Any const& value) {
    return convert_to<T>(evaluated(value)).unwrap();
}

PlainValue iterator_of(Any const& self, Arguments) {
    return to_plain(as<I_Iterator_Generic>(checked(call_method(evaluated(self), I_Iterable_Generic::$iter, {}))));
}

/// The item in an array, or undefined at the end.
PlainValue next_item(Any const& self, Arguments) {
    Any const item = as<I_Iterator_Generic>(self).next();
    if (StopIteration::is_the_instance(item)) return {PlainValue::Undefined()};
    return {PlainValue::Array{to_plain(checked(item))}};
}

PlainValue call_by_names(Any const& self, Arguments arguments) {
    auto const callable = as<I_Callable_Generic>(self);
    script::Pairs named = script::pairs_of(arguments[0]);
    for (auto& [name, value] : named) name = "{}"_string.arg(name);
    auto const result = script::call_by_names(callable, {}, named);
    if (!result) throw BadArgument(script::refusal_of_names(callable));
    return to_plain(checked(*result));
}

/// The items in an array of JavaScript's own.
PlainValue to_items(List_Generic const& list) {
    PlainValue::Array items;
    for (Any const& item : list.copyItems()) items.push_back(to_plain(item));
    return {std::move(items)};
}

/// The same for a snapshot.
PlainValue copy_items(Any const& self, Arguments) { return to_items(List_Generic::cast(self)); }

/// The list or tuple that the object is, or that a lazy value results in; undefined for any other object.
PlainValue list_behind(Any const& self, Arguments) {
    Any const value = evaluated(self);
    if (value.is(object_kind::list) || value.is(object_kind::tuple)) return to_plain(value);
    return {PlainValue::Undefined()};
}

internal::value_vector as_items_of(Any const& collection, Arguments values) {
    internal::value_vector items;
    for (Any const& value : values) items.push_back(as_item_of(collection, value));
    return items;
}

PlainValue push(Any const& self, Arguments values) {
    auto const sequence = evaluated(self);
    internal::value_vector const items = as_items_of(sequence, values);
    if (items.size() == 1)
        checked(call_method(sequence, I_MutableSequence_Generic::$append, items));
    else if (Any const all = List_Generic(items); !items.empty())
        checked(call_method(sequence, I_MutableSequence_Generic::$extend, {&all, 1}));
    auto const length = script::member(sequence, "__len__");
    if (!length) throw BadArgument("{} has no length."_string.arg(raw_class_of(sequence).name()));
    return to_plain(*length);
}

/// Whether the sequence is neither a list nor a JSON array, but of a class that may have members of its own.
bool is_derived(Any const& sequence) {
    return !sequence.is(object_kind::list) && raw_class_of(sequence) != JsonArray::getClass();
}

/// Whether the object reads and changes its items by the members of the class, and by none of its own.
bool has_members_of(Class_Generic const& cls, Any const& sequence) {
    using Sequence = I_MutableSequence_Generic;
    meta_method_untyped const methods[] = {Sequence::$at, Sequence::$sliced, Sequence::$set, Sequence::$append,
                                           Sequence::$removeAt};
    auto const is_same = [&](auto name) { return method_of(sequence, name).get() == cls.definedMethod(name).get(); };
    return std::ranges::all_of(methods, is_same) &&
           property_of(sequence, Sequence::$$__len__).get() == cls.definedProperty(Sequence::$$__len__).get();
}

/// The list to change in one step: the sequence itself, or the one in which a derived list or a JSON array has its
/// items. Empty for all that changes by members of its own, and for a frozen object, whose methods refuse only real
/// changes.
List_Generic list_in(Any const& sequence) {
    bool const is_plain = !is_derived(sequence) || has_members_of(List_Generic::getClass(), sequence) ||
                          has_members_of(JsonArray::getClass(), sequence);
    bool const is_open = sequence.is(object_kind::list) || (is_plain && !sequence.get()->is_frozen());
    return internal::as_handle<List_Generic>(internal::raw_list_value(is_open ? sequence : Any()));
}

using Items = std::vector<Any>;

/// Whether the change is none. That of a derived list is then to tell no watcher, which may make it again each time.
bool are_equal(Items const& before, Items const& after) {
    return std::ranges::equal(before, after, internal::fast_equal);
}

Items items_from(I_Sequence_Generic const& sequence, int64_t position) {
    return sequence.sliced(position).unwrap().collect().unwrap().copyItems();
}

/// What scripts get for the removed items, which began at the position. If a derived list has both an `at` and a `set`
/// of its own, these may convert items, so `at` gives them. An `at` alone only shows them otherwise.
PlainValue removed_items(I_Sequence_Generic const& sequence, int64_t position, Items items) {
    auto const has_own = [&](auto const& method) {
        auto const definer = raw_class_of(sequence).definingClassOfMethod(method);
        return definer && definer.get() != List_Generic::getClass().get();
    };
    if (List_Generic::cast(sequence) && has_own(I_Sequence_Generic::$at) && has_own(I_MutableSequence_Generic::$set)) {
        for (Any& item : items) {
            Any const index = position++;
            Any const shown =
                internal::unless_out_of_memory(call_method(sequence, I_Sequence_Generic::$at, {&index, 1}));
            // What it refuses can be removed all the same.
            if (!Error::cast(shown)) item = shown;
        }
    }
    return to_items(List_Generic(items));
}

/// Makes `wanted` of the items from the position on, and tells in `items` how far it has come. What others append
/// meanwhile stays.
void change_items(I_Sequence_Generic const& sequence, int64_t position, Items& items, Items const& wanted) {
    // Going back after a failure may fail too. So that no item is gone then, the last ones move first to make room.
    bool const grows = items.size() < wanted.size();
    items.reserve(wanted.size());
    while (items.size() < wanted.size()) {
        Any const& item = wanted[items.size()];
        checked(call_method(sequence, I_MutableSequence_Generic::$append, {&item, 1}));
        items.push_back(item);
    }
    for (size_t step = 0; step < wanted.size(); ++step) {
        size_t const i = grows ? wanted.size() - 1 - step : step;
        if (items[i].get() == wanted[i].get()) continue;
        Any const item[] = {static_cast<int64_t>(position + i), wanted[i]};
        checked(call_method(sequence, I_MutableSequence_Generic::$set, item));
        items[i] = wanted[i];
    }
    if (items.size() == wanted.size()) return;
    int64_t const end = position + std::ssize(wanted);
    // A database array has none.
    if (!method_of(sequence, I_MutableSequence_Generic::$removeAt)) return script::set_member(sequence, "__len__", end);
    Any const surplus[] = {end, std::ssize(items) - std::ssize(wanted)};
    checked(call_method(sequence, I_MutableSequence_Generic::$removeAt, surplus));
}

/// Puts `after` in place of the items from the position on, which are `before`. When one is refused, they come back.
void replace_items(I_Sequence_Generic const& sequence, int64_t position, Items const& before, Items const& after) {
    Items items = before;
    try {
        change_items(sequence, position, items, after);
    } catch (...) {
        change_items(sequence, position, items, before);
        throw;
    }
}

/// Gets the start, the count and the new items, and returns the removed ones. Does nothing unless the object is a
/// mutable sequence, and then returns undefined.
PlainValue splice(Any const& self, Arguments arguments) {
    auto const sequence = I_MutableSequence_Generic::cast(evaluated(self));
    if (!sequence) return {PlainValue::Undefined()};
    constexpr double kEndless = 1e15;
    auto const bound = [&](Any const& number, double lowest) {
        return static_cast<int64_t>(std::clamp(convert_to<Float>(number).unwrap().value(), lowest, kEndless));
    };
    int64_t const start = bound(arguments[0], -kEndless);
    int64_t const count = bound(arguments[1], 0);
    internal::value_vector added = as_items_of(sequence, arguments.subspan(2));
    int64_t const length = sequence.length().unwrap().value();
    auto const position = static_cast<int64_t>(internal::clamp_index(start, length));

    // What is removed is read first: if JavaScript has no value for an item, that must stay.
    if (auto const list = list_in(sequence)) {
        List_Generic const before = list.sliced(position, std::min(position + count, length));
        PlainValue removed = to_items(before);
        if (internal::is_instance_of(sequence, internal::builtin_class::JsonArray))  // As its own methods do.
            for (Any& item : added)
                if (auto const converted = internal::json_item_from(item)) item = *converted;
        if (is_derived(sequence) && are_equal(before.copyItems(), {added.begin(), added.end()})) return removed;
        internal::list_editor const editor(list.object<internal::object_value_list>(), sequence,
                                           internal::kDerivedListRefusals);
        return to_items(editor.splice(start, count, std::move(added)).unwrap());
    }
    Items before = items_from(sequence, position);
    auto const end = before.begin() + std::min<int64_t>(count, std::ssize(before));
    PlainValue removed = removed_items(sequence, position, Items(before.begin(), end));
    Items after(added.begin(), added.end());
    // A removal leaves the others alone: their class may convert what it sets, and a watcher may remove more meanwhile.
    if (added.empty() && method_of(sequence, I_MutableSequence_Generic::$removeAt))
        before.erase(end, before.end());
    else
        after.insert(after.end(), end, before.end());
    replace_items(sequence, position, before, after);
    return removed;
}

/// Returns whether the object is a mutable sequence. Does nothing to any other.
PlainValue reverse(Any const& self, Arguments) {
    auto const sequence = I_MutableSequence_Generic::cast(evaluated(self));
    if (!sequence) return {false};
    if (auto const list = list_in(sequence)) {
        Items const before = is_derived(sequence) ? list.copyItems() : Items();
        if (!before.empty() && are_equal(before, {before.rbegin(), before.rend()})) return {true};
        if (list.length() > 1 && !list.object<internal::object_value_list>().reverse()) throw Error::frozen();
    } else {
        Items const before = items_from(sequence, 0);
        replace_items(sequence, 0, before, {before.rbegin(), before.rend()});
    }
    return {true};
}

/// Removes the last item, or that at the index. Returns undefined if there is no last one.
PlainValue pop(Any const& self, Arguments index) {
    Any const sequence = evaluated(self);
    // A database array has no method for it. A derived list lacks it only if its class drops it.
    bool const needs_splice = !List_Generic::cast(sequence) && !method_of(sequence, I_MutableSequence_Generic::$pop);
    if (index.empty() && (sequence.is(object_kind::list) || needs_splice)) {
        Any const last[] = {-1, 1};
        PlainValue const removed = splice(sequence, last);
        if (auto const* const items = std::get_if<PlainValue::Array>(&removed.data))
            return items->empty() ? PlainValue{PlainValue::Undefined()} : items->front();
    }
    if (index.empty() && as<I_Sequence_Generic>(sequence).length().unwrap() == 0) return {PlainValue::Undefined()};
    return to_plain(checked(call_method(sequence, I_MutableSequence_Generic::$pop, index)));
}

/// A copy of the items that stays in the runtime, for `rearrange`; undefined for what is no mutable sequence.
PlainValue snapshot(Any const& self, Arguments) {
    auto const sequence = I_MutableSequence_Generic::cast(evaluated(self));
    if (!sequence) return {PlainValue::Undefined()};
    if (auto const list = list_in(sequence)) return to_plain(List_Generic(list.copyItems()));
    // By `at`, which a derived class may have as the counterpart of its `set`.
    Items items;
    for (int64_t i = 0, end = sequence.length().unwrap().value(); i < end; ++i) {
        Any const index = i;
        items.push_back(checked(call_method(sequence, I_Sequence_Generic::$at, {&index, 1})));
    }
    return to_plain(List_Generic(items));
}

/// Gets a snapshot of the sequence, and for each place the item's position in the snapshot.
/// Fails if a list no longer begins with the snapshot.
PlainValue rearrange(Any const& self, Arguments arguments) {
    Items const before = List_Generic::cast(arguments[0]).copyItems();
    Items after;
    for (Any const& position : List_Generic::cast(arguments[1]).copyItems())
        after.push_back(before.at(Integer::cast(position).value()));

    auto const sequence = I_MutableSequence_Generic::cast(evaluated(self));
    if (auto const list = list_in(sequence)) {
        if (is_derived(sequence) && are_equal(before, after)) return {PlainValue::Undefined()};
        if (list.get()->is_frozen()) throw Error::frozen();
        auto& items = list.object<internal::object_value_list>();
        bool const is_done = items.rearrange(internal::value_vector(before), internal::value_vector(after));
        // A watcher may have sorted it already, as one that is told of another list's end.
        if (!is_done && !are_equal(list.copyItems(), after))
            throw Error("The list has been changed while it was sorted.");
    } else {
        replace_items(sequence, 0, before, after);
    }
    return {PlainValue::Undefined()};
}

PlainValue is_class(Any const& self, Arguments) { return {self.is(object_kind::class_)}; }

PlainValue passes_for_array(Any const& self, Arguments) { return {is_array(shape_of(evaluated(self)))}; }

PlainValue is_frozen(Any const& self, Arguments) { return {self.get()->is_frozen()}; }

PlainValue freeze(Any const& self, Arguments) {
    quor::freeze(self);
    return {};
}

PlainValue is_instance(Any const& self, Arguments arguments) {
    return {kind_of(arguments[0], Class_Generic::cast(self))};
}

constexpr NamedOperation kPreludeOperations[] = {
    {"callByNames", call_by_names},
    {"copyItems", copy_items},
    {"freeze", freeze},
    {"hasOwn", has_own},
    {"isArray", passes_for_array},
    {"isClass", is_class},
    {"isFrozen", is_frozen},
    {"isInstance", is_instance},
    {"iterate", iterator_of},
    {"listBehind", list_behind},
    {"next", next_item},
    {"pop", pop},
    {"push", push, /*stores_arguments=*/true},
    {"rearrange", rearrange},
    {"reverse", reverse},
    {"snapshot", snapshot},
    {"splice", splice, /*stores_arguments=*/true},
    {"toData", to_data},
    {"toPrimitive", to_primitive},
};

}  // namespace

std::span<NamedOperation const> prelude_operations() noexcept { return kPreludeOperations; }

}  // namespace kestrimor::javascript
