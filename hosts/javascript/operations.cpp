#include "hosts/javascript/operations.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string_view>
#include <unordered_set>

#include "hosts/javascript/key_names.h"
#include "hosts/script/call_by_names.h"
#include "hosts/script/members.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/collections/derived_lists.h"
#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/builtins/time/Duration.h"
#include "quor/core/container/value_table.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/support/indexes.h"
#include "quor/core/type/Type.h"
#include "quor/documents/json/JsonDocument.h"
#include "quor/documents/xml/XmlNode.h"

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

/// What JavaScript calls a property: a text or an index.
struct Name {
    explicit Name(Any const& key) : text(name_of_key(key)), view(text.viewUtf8()), index(to_index(view)) {}

    String const text;
    std::string_view const view;
    std::optional<int64_t> const index;
};

bool takes_index(I_Map_Generic const& map, int64_t index) { return map.keysType().matches(index); }

bool contains(I_Map_Generic const& map, Any const& key) { return map.contains(key).unwrap().value(); }

bool has_index(I_Map_Generic const& map, std::optional<int64_t> index) {
    return index && takes_index(map, *index) && contains(map, *index);
}

/// What has the object's own properties: the object itself, or the text that it stands for.
Any data_of(Any const& self) {
    if (!::quor::kestrimor::Value::cast(self) && !Time::cast(self)) return self;
    Any const plain = plain_value_of(self);
    if (auto const time = Time::cast(plain)) return time.toISOString();
    return plain.is(object_kind::string) ? plain : self;
}

int64_t length_of(I_Sequence_Generic const& sequence) { return sequence.length().unwrap().value(); }

/// How many items the object has as an array; nothing for what is neither a sequence nor a set.
std::optional<int64_t> item_count(Any const& data) {
    if (auto const sequence = I_Sequence_Generic::cast(data)) return length_of(sequence);
    if (auto const set = I_Set_Generic::cast(data)) return set.length().unwrap().value();
    return std::nullopt;
}

/// The key, among the map's texts and integers, that spells the name. An index goes first, as it tells a position.
std::optional<Any> plain_key(I_Map_Generic const& map, Name const& name) {
    if (has_index(map, name.index)) return *name.index;
    return contains(map, name.text) ? std::optional<Any>(name.text) : std::nullopt;
}

/// The key of the map's entry, or the index of the item, that JavaScript calls by this name.
std::optional<Any> own_key(Any const& data, Name const& name) {
    if (auto const map = I_Map_Generic::cast(data)) {
        auto const key = plain_key(map, name);
        return key ? key : special_key(map, name.text);
    }
    if (!name.index || *name.index < 0) return std::nullopt;
    return *name.index < item_count(data) ? std::optional<Any>(*name.index) : std::nullopt;
}

PlainValue own_value(Any const& data, Any const& key) {
    if (auto const text = String::cast(data)) {
        int64_t const index = Integer::cast(key).value();
        return to_plain(text.sliced(index, index + 1));
    }
    bool const is_set = I_Set_Generic::cast(data) && !I_Sequence_Generic::cast(data);
    return is_set ? PlainValue{PlainValue::SetItem()} : to_plain(script::item_of(data, key));
}

/// Whether the key is a text that spells the index which is a key as well, and has the name.
bool is_shadowed(I_Map_Generic const& map, Any const& key) {
    return key.is(object_kind::string) && has_index(map, to_index(String::cast(key).viewUtf8()));
}

/// Gives each name once, though several keys may have it.
void for_each_name(I_Map_Generic const& map, auto const& action) {
    std::unordered_set<std::string> special_names;
    for (Any const& key : map.keys().unwrap()) {
        if (!internal::value_table::is_special(key)) {
            if (!is_shadowed(map, key)) action(name_of_key(key));
        } else if (Name const name(key); !plain_key(map, name) && special_names.emplace(name.view).second) {
            action(name.text);
        }
    }
}

/// Whether an index means a position here though this is no sequence. A class needs only the method.
bool has_positions(Any const& self) {
    return !I_Sequence_Generic::cast(self) && !I_Map_Generic::cast(self) && method_of(self, I_Sequence_Generic::$at);
}

// ---- Members

/// Whether the object inherits a better member of this name. A length would make an array of a database value.
bool is_hidden(Any const& self, std::string_view name) {
    if (name == "pop") return static_cast<bool>(I_Sequence_Generic::cast(self));
    if (name == "length") return ::quor::kestrimor::Value::cast(self) && !I_Sequence_Generic::cast(self);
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
    return {PlainValue::Inherited{XmlNode::cast(value) ? Shape::array : shape_of(value)}};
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

void set_entry(I_Map_Generic const& map, Name const& name, Any const& value) {
    auto key = own_key(map, name);
    if (!key && script::has_setter(map, name.view)) return script::set_member(map, name.view, value);
    if (!key) key = name.index && takes_index(map, *name.index) ? Any(*name.index) : Any(name.text);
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
    return {own_key(data_of(self), Name(arguments[0])).has_value()};
}

/// A date without a time begins at midnight.
DateTime moment_of(Any const& value) {
    if (auto const date = Date::cast(value)) return {date, Time()};
    return DateTime::cast(value);
}

String text_of(Any const& value) {
    if (auto const both = DateTime::cast(value)) return both.toISOString();
    if (auto const date = Date::cast(value)) return date.toISOString();
    if (auto const time = Time::cast(value)) return time.toISOString();
    if (auto const span = Duration::cast(value)) return span.toISOString();
    if (auto const decimal = Decimal::cast(value)) return decimal.toString();
    return "{}"_string.arg(value);
}

/// Gets "number", "string" or "default". A lazy value that failed gives its Error.
PlainValue to_primitive(Any const& self, Arguments arguments) {
    Any const value = plain_value_of(self);
    String const hint = String::cast(arguments[0]);
    // Whoever takes any primitive value gets a date as its text.
    if (auto const moment = hint == "number" ? moment_of(value) : internal::empty_handle<DateTime>()) {
        auto const instant = static_cast<DateTime::time_point>(moment).time_since_epoch();
        return {static_cast<double>(std::chrono::floor<std::chrono::milliseconds>(instant).count())};
    }
    // A text holds integers of any size.
    if (hint == "string" && value.is(object_kind::integer)) return to_plain(text_of(value));
    PlainValue plain = to_plain(value);
    if (!std::holds_alternative<PlainValue::Live>(plain.data)) return plain;
    if (hint != "string") {
        if (auto const decimal = Decimal::cast(value)) return to_plain(decimal.toFloat().unwrap());
        if (auto const span = Duration::cast(value))
            return {static_cast<double>(span.totalNanoseconds()) / Duration::kMillisecond};
        if (value.is(object_kind::integer)) return to_plain(Integer::cast(value).value());
    }
    return to_plain(text_of(value));
}

/// What `JSON.stringify` writes in place of the object.
PlainValue to_data(Any const& self, Arguments) {
    Any value = plain_value_of(self);
    if (auto const document = JsonDocument::cast(value)) value = document.container();
    if (auto const node = XmlNode::cast(value)) return to_plain(node.toString());
    if (I_Map_Generic::cast(value)) return {to_plain_object(script::pairs_of(value))};
    PlainValue plain = to_plain(value, Containers::copied);
    if (!std::holds_alternative<PlainValue::Live>(plain.data)) return plain;
    if (auto const iterable = I_Iterable_Generic::cast(value); iterable && !String::cast(value))
        return to_plain(iterable.collect().unwrap(), Containers::copied);
    Any const hint = String("default");
    return to_primitive(value, {&hint, 1});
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

/// The list or tuple itself, also where a lazy value has it for its result; nothing for what is neither.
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

PlainValue passes_for_array(Any const& self, Arguments) { return {is_array(shape_of(internal::unwrap(self)))}; }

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
    {"forEach", for_each},
    {"freeze", freeze},
    {"hasOwn", has_own},
    {"isArray", passes_for_array},
    {"isFrozen", is_frozen},
    {"isInstance", is_instance},
    {"iterate", iterator_of},
    {"listBehind", list_behind},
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
    Name const name(arguments[0]);
    if (self.is(object_kind::computed)) {
        auto const own = script::lazy_member(self, name.view);
        return own ? to_plain(*own) : get(evaluated(self), arguments);
    }

    // In one step, since another thread may shorten the list.
    if (self.is(object_kind::list) && name.index && *name.index >= 0)
        return to_plain(checked(I_Sequence_Generic::cast(self).atOr(*name.index, Undefined())));
    Any const data = data_of(self);
    if (auto const key = own_key(data, name)) return own_value(data, *key);
    if (name.index && has_positions(self)) return to_plain(script::item_of(self, *name.index));
    if (auto const found = member(name.text == "length" ? data : self, name.view)) return to_plain(*found);
    // As in the exception that holds one.
    if (name.text == "error" && Error::cast(self)) return to_plain(self);
    // A store does not tell which keys it has, and gives NULL for any other.
    if (::quor::kestrimor::KeyValue::cast(self)) {
        Any const value = script::item_of(self, name.index ? Any(*name.index) : Any(name.text));
        if (!plain_value_of(value).is(object_kind::none)) return to_plain(value);
    }
    return inherited_by(self);
}

PlainValue set(Any const& self, Arguments arguments) {
    Any const object = evaluated(self);
    Name const name(arguments[0]);
    Any const& value = arguments[1];
    auto const sequence = I_Sequence_Generic::cast(object);
    if (auto const map = I_Map_Generic::cast(object)) {
        set_entry(map, name, value);
    } else if (sequence && name.index && *name.index >= 0) {
        set_item(sequence, *name.index, value);
    } else if (sequence && name.text == "length") {
        set_length(sequence, value);
    } else if (name.index && has_positions(object)) {
        Any const item[] = {*name.index, value};
        checked(call_method(object, I_MutableSequence_Generic::$set, item));
    } else {
        script::set_member(object, name.view, value);
    }
    return {true};
}

PlainValue has(Any const& self, Arguments arguments) {
    Name const name(arguments[0]);
    Any const data = data_of(self);
    if (own_key(data, name) || has_member(name.text == "length" ? data : self, name.view)) return {true};
    return inherited_by(self);
}

PlainValue remove(Any const& self, Arguments arguments) {
    Any const object = evaluated(self);
    Name const name(arguments[0]);
    auto const key = own_key(data_of(object), name);
    bool const is_map = static_cast<bool>(I_Map_Generic::cast(object));
    if (!key) return {is_map || !has_member(object, name.view)};
    if (is_map) {
        if (object.get()->is_frozen()) return {false};
        checked(call_method(object, I_MutableMap_Generic::$remove, {&*key, 1}));
        return {true};
    }
    // An array would keep a hole anywhere else.
    auto const sequence = I_Sequence_Generic::cast(object);
    bool const is_last = sequence && Integer::cast(*key).value() == length_of(sequence) - 1;
    if (is_last) set_length(sequence, *key);
    return {is_last};
}

PlainValue own_keys(Any const& self, Arguments) {
    PlainValue::Array keys;
    auto const add = [&](String const& name) { keys.push_back(to_plain(name)); };
    Any const data = data_of(self);
    bool is_data = true;
    if (auto const map = I_Map_Generic::cast(data)) {
        for_each_name(map, add);
    } else if (auto const count = item_count(data)) {
        for (int64_t index = 0; index < *count; ++index) add(std::to_string(index));
    } else {
        is_data = false;
        for (std::string const& name : script::member_names(self))
            if (!is_hidden(self, name)) add(name);
    }
    return {PlainValue::Array{{std::move(keys)}, {is_data}}};
}

PlainValue call(Any const& self, Arguments arguments) {
    auto const callable = I_Callable_Generic::cast(self);
    auto const is_gap = [](Any const& argument) { return argument.is(object_kind::undefined); };
    return to_plain(checked(std::ranges::any_of(arguments, is_gap) ? *script::call_by_names(callable, arguments, {})
                                                                   : callable.callWith(arguments)));
}

PlainValue inherit(Any const& self, Arguments) { return inherited_by(self); }

PlainValue inherit_tag(Any const& self, Arguments) {
    Shape const shape = shape_of(internal::unwrap(self));
    // The interpreter says so itself, but not of a lazy array.
    if (is_array(shape)) return to_plain("Array"_string);
    return {PlainValue::Inherited{shape}};
}

}  // namespace kestrimor::javascript
