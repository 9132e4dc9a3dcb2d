#include "hosts/javascript/operations.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string_view>

#include "hosts/script/call_by_names.h"
#include "hosts/script/members.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "quor/builtins/collections/derived_lists.h"
#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/support/indexes.h"
#include "quor/core/type/Type.h"
#include "quor/documents/json/JsonDocument.h"

namespace kestrimor::javascript {
namespace {

using internal::object_kind;
using script::checked;
using script::evaluated;

// ---- Keys

std::optional<int64_t> to_index(std::string_view name) {
    int64_t index = 0;
    auto const [end, status] = std::from_chars(name.data(), name.data() + name.size(), index);
    return status == std::errc() && std::to_string(index) == name ? std::optional(index) : std::nullopt;
}

bool takes_index(I_Map_Generic const& map, int64_t index) { return map.keysType().matches(index); }

bool contains(I_Map_Generic const& map, Any const& key) { return map.contains(key).unwrap().value(); }

int64_t length_of(I_Sequence_Generic const& sequence) { return sequence.length().unwrap().value(); }

/// The key of the map's entry, or the index of the sequence's item, that JavaScript calls by this name.
std::optional<Any> own_key(Any const& self, String const& name) {
    auto const index = to_index(name.viewUtf8());
    if (auto const map = I_Map_Generic::cast(self)) {
        if (index && takes_index(map, *index) && contains(map, *index)) return *index;
        return contains(map, name) ? std::optional<Any>(name) : std::nullopt;
    }
    if (!index || *index < 0) return std::nullopt;
    auto const sequence = I_Sequence_Generic::cast(self);
    return sequence && *index < length_of(sequence) ? std::optional<Any>(*index) : std::nullopt;
}

/// Whether the key is a text that spells the index which is a key as well, and has the name.
bool is_shadowed(I_Map_Generic const& map, Any const& key) {
    if (!key.is(object_kind::string)) return false;
    auto const index = to_index(String::cast(key).viewUtf8());
    return index && takes_index(map, *index) && contains(map, *index);
}

/// Whether an index means a position here though this is no sequence. A class needs only the method.
bool has_positions(Any const& self) {
    return !I_Sequence_Generic::cast(self) && !I_Map_Generic::cast(self) && method_of(self, I_Sequence_Generic::$at);
}

// ---- Members

/// Whether the object inherits a better member of this name.
bool is_hidden(Any const& self, std::string_view name) {
    if (name == "pop") return static_cast<bool>(I_Sequence_Generic::cast(self));
    return (name == "call" || name == "callWithNamed") && I_Callable_Generic::cast(self);
}

/// `length` makes an array of an object, so no map has one.
bool is_length(Any const& self, std::string_view name) {
    return name == "size" || (name == "length" && !I_Map_Generic::cast(self));
}

std::optional<Any> member(Any const& self, std::string_view name) {
    if (is_hidden(self, name)) return std::nullopt;
    if (name == "length" && I_Sequence_Generic::cast(self)) return script::member(self, "__len__");
    if (auto found = script::member(self, name)) return found;
    return is_length(self, name) ? script::member(self, "__len__") : std::nullopt;
}

bool has_member(Any const& self, std::string_view name) {
    return (!is_hidden(self, name) && script::has_member(self, name)) ||
           (is_length(self, name) && script::has_member(self, "__len__"));
}

PlainValue inherited_by(Any const& self) {
    Any const value = internal::unwrap(self);
    if (I_Callable_Generic::cast(value)) return {Inherited::from_function};
    if (I_Sequence_Generic::cast(value)) return {Inherited::from_array};
    bool const is_iterable = I_Map_Generic::cast(value) || method_of(value, I_Iterable_Generic::$iter);
    return {is_iterable ? Inherited::from_iterable : Inherited::from_object};
}

// ---- Changes

/// Takes the value as the item behind the last, as an array's own methods add items.
void set_item(I_Sequence_Generic const& sequence, int64_t index, Any const& value) {
    Any const item[] = {index, value};
    bool const is_new = index == length_of(sequence);
    checked(is_new ? call_method(sequence, I_MutableSequence_Generic::$append, {&value, 1})
                   : call_method(sequence, I_MutableSequence_Generic::$set, item));
}

void set_length(I_Sequence_Generic const& sequence, Any const& value) {
    if (script::has_setter(sequence, "__len__")) return script::set_member(sequence, "__len__", value);
    int64_t const length = length_of(sequence);
    int64_t const wanted = value.is(object_kind::integer) ? Integer::cast(value).value() : -1;
    if (wanted < 0 || wanted > length) throw Error("A list can only be made shorter by its length.");
    Any const rest[] = {wanted, length - wanted};
    if (wanted < length) checked(call_method(sequence, I_MutableSequence_Generic::$removeAt, rest));
}

void set_entry(I_Map_Generic const& map, String const& name, Any const& value) {
    auto key = own_key(map, name);
    if (!key && script::has_setter(map, name.viewUtf8())) return script::set_member(map, name.viewUtf8(), value);
    if (!key) {
        auto const index = to_index(name.viewUtf8());
        key = index && takes_index(map, *index) ? Any(*index) : Any(name);
    }
    Any const entry[] = {*key, value};
    checked(call_method(map, I_MutableMap_Generic::$set, entry));
}

// ---- What the prelude builds on

/// A script can take an inherited function to an object of another class.
template <class T>
T as(Any const& value) {
    return convert_to<T>(evaluated(value)).unwrap();
}

PlainValue has_own(Any const& self, Arguments arguments) {
    return {own_key(self, String::cast(arguments[0])).has_value()};
}

/// A moment has its ISO text. A lazy value that failed gives its Error.
PlainValue to_primitive(Any const& self, Arguments arguments) {
    Any const value = evaluated(self);
    bool const wants_text = arguments.empty() || String::cast(arguments[0]) == "string";
    if (auto const both = DateTime::cast(value)) return to_plain(both.toISOString());
    if (auto const date = Date::cast(value)) return to_plain(date.toISOString());
    if (auto const time = Time::cast(value)) return to_plain(time.toISOString());
    if (auto const decimal = Decimal::cast(value))
        return to_plain(wants_text ? Any(decimal.toString()) : Any(decimal.toFloat().unwrap()));
    if (value.is(object_kind::integer) && !wants_text) return to_plain(Integer::cast(value).value());
    return to_plain(value.is(object_kind::float_) ? value : "{}"_string.arg(self));
}

/// What `JSON.stringify` writes in place of the object.
PlainValue to_data(Any const& self, Arguments) {
    Any value = evaluated(self);
    if (auto const document = JsonDocument::cast(value)) value = document.container();
    if (I_Map_Generic::cast(value)) return {to_plain_object(script::pairs_of(value))};
    PlainValue plain = to_plain(value, Containers::copied);
    if (!std::holds_alternative<PlainValue::Live>(plain.data)) return plain;
    if (auto const iterable = I_Iterable_Generic::cast(value))
        return to_plain(iterable.collect().unwrap(), Containers::copied);
    Any const hint = String("default");
    return to_primitive(self, {&hint, 1});
}

PlainValue iterator_of(Any const& self, Arguments) {
    return to_plain(checked(call_method(evaluated(self), I_Iterable_Generic::$iter, {})));
}

/// The item in an array, or nothing at the end.
PlainValue next_item(Any const& self, Arguments) {
    Any const item = as<I_Iterator_Generic>(self).next();
    if (StopIteration::is_the_instance(item)) return {PlainValue::Undefined()};
    return {PlainValue::Array{to_plain(checked(item))}};
}

PlainValue for_each(Any const& self, Arguments arguments) {
    auto const action = I_Callable_Generic::cast(arguments[0]);
    auto const iterator = as<I_Iterator_Generic>(checked(call_method(self, I_Iterable_Generic::$iter, {})));
    for (int64_t index = 0;; ++index) {
        Any const item = iterator.next();
        if (StopIteration::is_the_instance(item)) return {PlainValue::Undefined()};
        checked(action(checked(item), index));
    }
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

/// The same for any list or tuple, which is walked on a copy anyway; nothing for what is neither.
PlainValue copy_items(Any const& self, Arguments) {
    Any const sequence = evaluated(self);
    if (sequence.is(object_kind::list)) return to_items(List_Generic::cast(sequence));
    if (sequence.is(object_kind::tuple)) return to_items(I_Sequence_Generic::cast(sequence).collect().unwrap());
    return {PlainValue::Undefined()};
}

PlainValue push(Any const& self, Arguments items) {
    auto const sequence = evaluated(self);
    if (items.size() == 1)
        checked(call_method(sequence, I_MutableSequence_Generic::$append, items));
    else if (Any const all = List_Generic(items); !items.empty())
        checked(call_method(sequence, I_MutableSequence_Generic::$extend, {&all, 1}));
    return to_plain(*script::member(sequence, "__len__"));
}

/// Gets the start, the count and the new items. Returns the removed ones, and does nothing for what is no plain list.
PlainValue splice(Any const& self, Arguments arguments) {
    List_Generic const list = List_Generic::cast(evaluated(self));
    if (!list.is(object_kind::list)) return {PlainValue::Undefined()};
    constexpr double kEndless = 1e15;
    auto const bound = [&](Any const& number, double lowest) {
        return static_cast<int64_t>(std::clamp(convert_to<Float>(number).unwrap().value(), lowest, kEndless));
    };
    int64_t const start = bound(arguments[0], -kEndless);
    int64_t const count = bound(arguments[1], 0);

    // What cannot cross must not be removed.
    auto const position = static_cast<int64_t>(internal::clamp_index(start, list.length()));
    to_items(list.sliced(position, std::min(position + count, list.length())));
    internal::list_editor const editor(list.object<internal::object_value_list>(), list,
                                       internal::kDerivedListRefusals);
    return to_items(editor.splice(start, count, internal::value_vector(arguments.subspan(2))).unwrap());
}

/// Without an index, the last item is removed; undefined if there is none.
PlainValue pop(Any const& self, Arguments index) {
    if (index.empty()) {
        Any const last[] = {-1, 1};
        PlainValue removed = splice(self, last);
        auto* const items = std::get_if<PlainValue::Array>(&removed.data);
        if (items && !items->empty()) return std::move(items->front());
        if (items || length_of(as<I_Sequence_Generic>(self)) == 0) return {PlainValue::Undefined()};
    }
    return to_plain(checked(call_method(evaluated(self), I_MutableSequence_Generic::$pop, index)));
}

/// A copy that stays in the runtime, for `rearrange`; nothing for what is no plain list.
PlainValue snapshot(Any const& self, Arguments) {
    Any const list = evaluated(self);
    if (!list.is(object_kind::list)) return {PlainValue::Undefined()};
    return to_plain(List_Generic(List_Generic::cast(list).copyItems()));
}

/// Gets a snapshot and, for each place, the position there of the item that it is to have.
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

PlainValue is_frozen(Any const& self, Arguments) { return {self.get()->is_frozen()}; }

constexpr NamedOperation kPreludeOperations[] = {
    {"callByNames", call_by_names},
    {"copyItems", copy_items},
    {"forEach", for_each},
    {"hasOwn", has_own},
    {"isFrozen", is_frozen},
    {"iterate", iterator_of},
    {"next", next_item},
    {"pop", pop},
    {"push", push},
    {"rearrange", rearrange},
    {"snapshot", snapshot},
    {"splice", splice},
    {"toData", to_data},
    {"toPrimitive", to_primitive},
};

}  // namespace

std::span<NamedOperation const> prelude_operations() noexcept { return kPreludeOperations; }

PlainValue get(Any const& self, Arguments arguments) {
    String const name = String::cast(arguments[0]);
    if (self.is(object_kind::computed)) {
        auto const own = script::lazy_member(self, name.viewUtf8());
        return own ? to_plain(*own) : get(evaluated(self), arguments);
    }

    auto const index = to_index(name.viewUtf8());
    // In one step, since another thread may shorten the list.
    if (self.is(object_kind::list) && index && *index >= 0)
        return to_plain(checked(I_Sequence_Generic::cast(self).atOr(*index, Undefined())));
    if (auto const key = own_key(self, name)) return to_plain(script::item_of(self, *key));
    if (index && has_positions(self)) return to_plain(script::item_of(self, *index));
    if (auto const found = member(self, name.viewUtf8())) return to_plain(*found);
    // As in the exception that holds one.
    if (name == "error" && Error::cast(self)) return to_plain(self);
    // A store does not tell which keys it has.
    if (::quor::kestrimor::KeyValue::cast(self))
        return to_plain(script::item_of(self, index ? Any(*index) : Any(name)));
    return inherited_by(self);
}

PlainValue set(Any const& self, Arguments arguments) {
    Any const object = evaluated(self);
    String const name = String::cast(arguments[0]);
    Any const& value = arguments[1];
    auto const index = to_index(name.viewUtf8());
    auto const sequence = I_Sequence_Generic::cast(object);
    if (auto const map = I_Map_Generic::cast(object)) {
        set_entry(map, name, value);
    } else if (sequence && index && *index >= 0) {
        set_item(sequence, *index, value);
    } else if (sequence && name == "length") {
        set_length(sequence, value);
    } else if (index && has_positions(object)) {
        Any const item[] = {*index, value};
        checked(call_method(object, I_MutableSequence_Generic::$set, item));
    } else {
        script::set_member(object, name.viewUtf8(), value);
    }
    return {true};
}

PlainValue has(Any const& self, Arguments arguments) {
    String const name = String::cast(arguments[0]);
    if (own_key(self, name) || has_member(self, name.viewUtf8())) return {true};
    return inherited_by(self);
}

PlainValue remove(Any const& self, Arguments arguments) {
    Any const object = evaluated(self);
    String const name = String::cast(arguments[0]);
    auto const key = own_key(object, name);
    bool const is_map = static_cast<bool>(I_Map_Generic::cast(object));
    if (!key) return {is_map || !has_member(object, name.viewUtf8())};
    if (is_map) {
        if (object.get()->is_frozen()) return {false};
        checked(call_method(object, I_MutableMap_Generic::$remove, {&*key, 1}));
        return {true};
    }
    // An array would keep a hole anywhere else.
    auto const sequence = I_Sequence_Generic::cast(object);
    bool const is_last = Integer::cast(*key).value() == length_of(sequence) - 1;
    if (is_last) set_length(sequence, *key);
    return {is_last};
}

/// The keys or indexes of a collection, and the names of any other object's members.
PlainValue own_keys(Any const& self, Arguments) {
    PlainValue::Array keys;
    auto const add = [&](String const& name) { keys.push_back(to_plain(name)); };
    if (auto const map = I_Map_Generic::cast(self)) {
        for (Any const& key : map.keys().unwrap()) {
            if (!is_shadowed(map, key)) add(key.is(object_kind::string) ? String::cast(key) : "{}"_string.arg(key));
        }
    } else if (auto const sequence = I_Sequence_Generic::cast(self)) {
        int64_t const length = length_of(sequence);
        for (int64_t index = 0; index < length; ++index) add(std::to_string(index));
    } else {
        for (std::string const& name : script::member_names(self))
            if (!is_hidden(self, name)) add(name);
    }
    return {std::move(keys)};
}

PlainValue call(Any const& self, Arguments arguments) {
    return to_plain(checked(I_Callable_Generic::cast(self).callWith(List_Generic::cast(arguments[0]).copyItems())));
}

PlainValue inherit(Any const& self, Arguments) { return inherited_by(self); }

}  // namespace kestrimor::javascript
