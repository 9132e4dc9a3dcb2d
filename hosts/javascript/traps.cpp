#include "hosts/javascript/traps.h"

#include <charconv>
#include <optional>
#include <string_view>
#include <unordered_set>

#include "hosts/javascript/key_names.h"
#include "hosts/javascript/whole_numbers.h"
#include "hosts/script/call_by_names.h"
#include "hosts/script/members.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/time/Time.h"
#include "quor/core/container/value_table.h"
#include "quor/core/type/Type.h"
#include "quor/documents/json/JsonArray.h"
#include "quor/documents/json/JsonObject.h"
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
    explicit Name(Any const& key)
        : text(name_of_key(key)),
          view(text.viewUtf8()),
          index(to_index(view)),
          is_text(!key.is(object_kind::integer)) {}

    String const text;
    std::string_view const view;
    std::optional<int64_t> const index;
    bool const is_text;
};

bool takes_index(I_Map_Generic const& map, int64_t index) { return map.keysType().matches(index); }

bool contains(I_Map_Generic const& map, Any const& key) { return map.contains(key).unwrap().value(); }

bool has_index(I_Map_Generic const& map, std::optional<int64_t> index) {
    return index && takes_index(map, *index) && contains(map, *index);
}

/// Whether scripts see a copy of what the object holds: that of a database value which is neither array nor compound.
bool lends_copy(Any const& object) {
    return ::quor::kestrimor::Value::cast(object) && !I_Sequence_Generic::cast(object);
}

/// By these, scripts learn whether a database value is NULL and get what it holds, so no key of a document hides them.
bool is_reserved(Any const& self, std::string_view name) {
    return (name == "isNull" || name == "toScriptValue") && lends_copy(self);
}

/// What has the object's own properties: the object itself, the result of a lazy value, or the text that a time or a
/// database value stands for.
Any data_of(Any const& self) {
    Any const plain = plain_value_of(self);
    if (lends_copy(self) && (JsonObject::cast(plain) || JsonArray::cast(plain))) return script::frozen_copy(plain);
    if (auto const time = Time::cast(plain)) return time.toISOString();
    return plain.is(object_kind::string) ? plain : evaluated(self);
}

int64_t length_of(I_Sequence_Generic const& sequence) { return sequence.length().unwrap().value(); }

/// How many items the object has as an array; nothing for what is neither a sequence nor a set.
std::optional<int64_t> item_count(Any const& data) {
    if (auto const sequence = I_Sequence_Generic::cast(data)) return length_of(sequence);
    if (auto const set = I_Set_Generic::cast(data)) return set.length().unwrap().value();
    return std::nullopt;
}

/// The text or integer with that name among the map's keys. In a row, the integer is a position, and a text names a
/// column, which may be called "1".
std::optional<Any> plain_key(I_Map_Generic const& map, Name const& name) {
    if (name.is_text && contains(map, name.text)) return name.text;
    if (has_index(map, name.index)) return *name.index;
    return !name.is_text && contains(map, name.text) ? std::optional<Any>(name.text) : std::nullopt;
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

/// Whether the key is a text such as "7", and the map also has the integer, which gives that name too.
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

/// Whether the object is no collection, but has the method that gives the item at an index.
bool has_positions(Any const& self) {
    return !I_Sequence_Generic::cast(self) && !I_Map_Generic::cast(self) && method_of(self, I_Sequence_Generic::$at);
}

// ---- Members

/// Whether scripts get what the prelude or JavaScript has under this name, and not the object's own member. A database
/// value with a length would pass for an array.
bool is_hidden(Any const& self, std::string_view name) {
    if (name == "pop") return static_cast<bool>(I_Sequence_Generic::cast(self));
    if (name == "length") return ::quor::kestrimor::Value::cast(self) && !I_Sequence_Generic::cast(self);
    return (name == "call" || name == "callWithNamed") && I_Callable_Generic::cast(self);
}

/// Whether the name stands for `__len__`. A map has only a size, as it would pass for an array with a length.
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

/// What a key-value store has under this name. It does not tell which keys it has, and gives NULL for any other.
std::optional<Any> stored_value(Any const& self, Name const& name) {
    auto const store = ::quor::kestrimor::KeyValue::cast(self);
    if (!store) return std::nullopt;
    auto const value_at = [&](Any const& key) {
        Any const value = script::item_of(self, key);
        return plain_value_of(value).is(object_kind::none) ? std::nullopt : std::optional(value);
    };
    auto const value = value_at(name.index ? Any(*name.index) : Any(name.text));
    if (value || !name.index) return value;
    // Only a store without a key structure tells "7" from 7. Others may refuse the text.
    auto const structure = store.pointer()->get_KeyStructure();
    return structure && !structure->IsEmpty() ? std::nullopt : value_at(name.text);
}

/// An XML element has the methods of an array for its children, though it passes for no array.
PlainValue inherited_by(Any const& self) {
    Any const value = evaluated(self);
    if (XmlNode::cast(value)) return {PlainValue::Inherited{Shape::array}};
    Shape const shape = shape_of(value);
    // A `__method__` may give `iter`.
    bool const is_iterable = shape == Shape::object && method_of(value, I_Iterable_Generic::$iter);
    return {PlainValue::Inherited{is_iterable ? Shape::iterable : shape}};
}

// ---- Changes

/// Appends the value if the index is that behind the last item, as the methods of JavaScript's arrays need it.
void set_item(I_Sequence_Generic const& sequence, int64_t index, Any const& value) {
    Any const item[] = {index, as_item_of(sequence, value)};
    bool const is_new = index == length_of(sequence);
    checked(is_new ? call_method(sequence, I_MutableSequence_Generic::$append, {&item[1], 1})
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
    Any const entry[] = {*key, as_item_of(map, value)};
    checked(call_method(map, I_MutableMap_Generic::$set, entry));
}

}  // namespace

PlainValue get(Any const& self, Arguments arguments) {
    Name const name(arguments[0]);
    if (self.is(object_kind::computed)) {
        auto const own = script::lazy_member(self, name.view);
        return own ? to_plain(*own) : get(evaluated(self), arguments);
    }

    // In one step, since another thread may shorten the list.
    if (self.is(object_kind::list) && name.index && *name.index >= 0)
        return to_plain(checked(I_Sequence_Generic::cast(self).atOr(*name.index, Undefined())));
    if (is_reserved(self, name.view)) return to_plain(*member(self, name.view));
    Any const data = data_of(self);
    if (auto const key = own_key(data, name)) return own_value(data, *key);
    if (name.index && has_positions(self)) return to_plain(script::item_of(self, *name.index));
    if (auto const found = member(name.text == "length" ? data : self, name.view)) return to_plain(*found);
    // The exception that holds an Error has it there, and a script may have caught either.
    if (name.text == "error" && Error::cast(self)) return to_plain(self);
    if (auto const value = stored_value(self, name)) return to_plain(*value);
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
        if (lends_copy(object) && (own_key(data_of(object), name) || !script::has_setter(object, name.view)))
            throw Error(script::kChangeOfCopy);
        script::set_member(object, name.view, value);
    }
    return {true};
}

PlainValue has(Any const& self, Arguments arguments) {
    Name const name(arguments[0]);
    Any const data = data_of(self);
    if (own_key(data, name) || has_member(name.text == "length" ? data : self, name.view) || stored_value(self, name))
        return {true};
    return inherited_by(self);
}

PlainValue remove(Any const& self, Arguments arguments) {
    Any const object = evaluated(self);
    Name const name(arguments[0]);
    auto const key = own_key(data_of(object), name);
    bool const is_map = static_cast<bool>(I_Map_Generic::cast(object));
    if (lends_copy(object)) throw Error(script::kChangeOfCopy);
    if (stored_value(object, name)) throw Error("A key of a store is removed by its method delete.");
    if (!key) return {is_map || !has_member(object, name.view)};
    if (is_map) {
        if (object.get()->is_frozen() && !JsonObject::cast(object)) return {false};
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
        // A loop would get the value's own members under these names.
        if (lends_copy(evaluated(self)) && (contains(map, "isNull"_string) || contains(map, "toScriptValue"_string)))
            throw Error(script::kChangeOfCopy);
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

PlainValue call(Any const& self, Arguments given) {
    auto const callable = I_Callable_Generic::cast(self);
    auto const changed = as_items_for(self, given);
    Arguments const arguments = changed ? *changed : given;
    auto const is_gap = [](Any const& argument) { return argument.is(object_kind::undefined); };
    return to_plain(checked(std::ranges::any_of(arguments, is_gap) ? *script::call_by_names(callable, arguments, {})
                                                                   : callable.callWith(arguments)));
}

PlainValue inherit(Any const& self, Arguments) { return inherited_by(self); }

PlainValue inherit_tag(Any const& self, Arguments) {
    Shape const shape = shape_of(evaluated(self));
    // The interpreter says so itself, but not of a lazy array.
    if (is_array(shape)) return to_plain("Array"_string);
    return {PlainValue::Inherited{shape}};
}

PlainValue has_own(Any const& self, Arguments arguments) {
    Name const name(arguments[0]);
    return {own_key(data_of(self), name) || stored_value(self, name)};
}

}  // namespace kestrimor::javascript
