#include "hosts/javascript/prelude_operations.h"

#include <algorithm>

#include "hosts/javascript/primitive.h"
#include "hosts/javascript/traps.h"
#include "hosts/script/call_by_names.h"
#include "hosts/script/members.h"
#include "quor/builtins/collections/derived_lists.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/support/indexes.h"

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

PlainValue push(Any const& self, Arguments items) {
    auto const sequence = evaluated(self);
    if (items.size() == 1)
        checked(call_method(sequence, I_MutableSequence_Generic::$append, items));
    else if (Any const all = List_Generic(items); !items.empty())
        checked(call_method(sequence, I_MutableSequence_Generic::$extend, {&all, 1}));
    auto const length = script::member(sequence, "__len__");
    if (!length) throw BadArgument("{} has no length."_string.arg(raw_class_of(sequence).name()));
    return to_plain(*length);
}

/// Gets the start, the count and the new items, and returns the removed ones. Does nothing unless the object is a list,
/// and then returns undefined.
PlainValue splice(Any const& self, Arguments arguments) {
    List_Generic const list = List_Generic::cast(evaluated(self));
    if (!list.is(object_kind::list)) return {PlainValue::Undefined()};
    constexpr double kEndless = 1e15;
    auto const bound = [&](Any const& number, double lowest) {
        return static_cast<int64_t>(std::clamp(convert_to<Float>(number).unwrap().value(), lowest, kEndless));
    };
    int64_t const start = bound(arguments[0], -kEndless);
    int64_t const count = bound(arguments[1], 0);

    // Fails now if JavaScript has no value for an item, which must stay then.
    auto const position = static_cast<int64_t>(internal::clamp_index(start, list.length()));
    to_items(list.sliced(position, std::min(position + count, list.length())));
    internal::list_editor const editor(list.object<internal::object_value_list>(), list,
                                       internal::kDerivedListRefusals);
    return to_items(editor.splice(start, count, internal::value_vector(arguments.subspan(2))).unwrap());
}

/// Removes the last item, or that at the index. Returns undefined if there is no last one.
PlainValue pop(Any const& self, Arguments index) {
    if (index.empty()) {
        Any const last[] = {-1, 1};
        PlainValue removed = splice(self, last);
        auto* const items = std::get_if<PlainValue::Array>(&removed.data);
        if (items && !items->empty()) return std::move(items->front());
        if (items || as<I_Sequence_Generic>(self).length().unwrap() == 0) return {PlainValue::Undefined()};
    }
    return to_plain(checked(call_method(evaluated(self), I_MutableSequence_Generic::$pop, index)));
}

/// A copy of the list that stays in the runtime, for `rearrange`; undefined for what is no list.
PlainValue snapshot(Any const& self, Arguments) {
    Any const list = evaluated(self);
    if (!list.is(object_kind::list)) return {PlainValue::Undefined()};
    return to_plain(List_Generic(List_Generic::cast(list).copyItems()));
}

/// Gets a snapshot of the list, and for each place the item's position in the snapshot.
/// Fails if the list no longer begins with the snapshot.
PlainValue rearrange(Any const& self, Arguments arguments) {
    std::vector<Any> const before = List_Generic::cast(arguments[0]).copyItems();
    internal::value_vector after;
    for (Any const& position : List_Generic::cast(arguments[1]).copyItems())
        after.push_back(before.at(Integer::cast(position).value()));

    auto const list = internal::raw_list_value(evaluated(self));
    if (list->is_frozen()) throw Error::frozen();
    if (!list->rearrange(internal::value_vector(before), std::move(after)))
        throw Error("The list has been changed while it was sorted.");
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
    {"snapshot", snapshot},
    {"splice", splice, /*stores_arguments=*/true},
    {"toData", to_data},
    {"toPrimitive", to_primitive},
};

}  // namespace

std::span<NamedOperation const> prelude_operations() noexcept { return kPreludeOperations; }

}  // namespace kestrimor::javascript
