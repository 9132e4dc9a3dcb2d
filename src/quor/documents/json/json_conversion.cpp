#include "quor/documents/json/json_conversion.h"

#include <algorithm>

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/documents/json/json_storage.h"
#include "quor/documents/xml/XmlNode.h"

namespace quor::internal {
namespace {

bool has_object_keys(value_pairs const& pairs) {
    return std::ranges::none_of(pairs, [](auto const& pair) { return pair.first.template asOr<String>().isEmpty(); });
}

/// Returns the Error that ends the walk early.
Result<None> collect_pairs(I_Map_Generic const& map, value_pairs& pairs) {
    return for_each_item(map.cursor(), [&](Any const& entry) {
        pairs.push_back(split_pair(entry));
        return Any();
    });
}

Option<JsonObject> object_of(value_pairs const& pairs) {
    auto members = new_json_members(pairs.size());
    for (auto const& [key, value] : pairs) {
        std::optional<JsonValue> const converted = json_value_try_from(value);
        if (!converted) return {};
        members->insert_unsafe(String::cast(key).toString(), *converted);
    }
    return new_json_object(std::move(members));
}

/// An empty handle when the conversion fails.
Any container_of(Any const& value) {
    if (I_Map_Generic const map = I_Map_Generic::cast(value); map && !I_Sequence_Generic::cast(value)) {
        // The keys decide alone: trying both forms at every level would take exponential time.
        value_pairs pairs;
        if (unless_out_of_memory(collect_pairs(map, pairs)).isError()) return {};
        if (has_object_keys(pairs)) return object_of(pairs);
    }
    I_Iterable_Generic const items = I_Iterable_Generic::cast(value);
    return items ? Any(unless_out_of_memory(json_array_from(items)).toOption()) : Any();
}

}  // namespace

std::optional<JsonValue> json_value_try_from(Any const& given) {
    Any const value = unwrap(given);
    if (value.is(object_kind::none)) return JsonValue();
    if (Boolean const flag = Boolean::cast(value); flag.get()) return flag;
    if (Integer const integer = Integer::cast(value)) return integer.toDouble();
    if (Float const number = Float::cast(value)) return number;
    if (String const text = String::cast(value)) return text;
    if (JsonArray const array = JsonArray::cast(value)) return array;
    if (JsonObject const object = JsonObject::cast(value)) return object;
    if (JsonDocument const document = JsonDocument::cast(value); document && document.container())
        return document.container();
    if (XmlNode const node = XmlNode::cast(value)) return node.toString();

    recursion_guard const guard(recursive_operation::conversion, value.get());
    Any container = guard.refused() ? Any() : container_of(value);
    if (!container) return std::nullopt;
    return as_handle<JsonValue>(std::move(container));
}

std::optional<JsonValue> json_item_from(Any const& given) {
    Any const value = unwrap(given);
    if (value.is(object_kind::integer) && !JsonValue::cast(value)) return std::nullopt;
    return json_value_try_from(value);
}

Any unconvertible_part_of(Any const& value) {
    recursion_guard const guard(recursive_operation::conversion, value.get());
    I_Iterable_Generic const items = I_Iterable_Generic::cast(value);
    if (guard.refused() || !items) return value;
    I_Map_Generic const map = I_Map_Generic::cast(value);
    item_cursor cursor = items.cursor();
    while (cursor.next()) {
        Any const part = map ? split_pair(cursor.item()).second : cursor.item();
        if (!json_value_try_from(part)) return unconvertible_part_of(part);
    }
    return value;
}

Result<Option<JsonArray>> json_array_from(I_Iterable_Generic const& source) {
    value_vector items;
    item_cursor cursor = source.cursor();
    while (cursor.next()) {
        std::optional<JsonValue> converted = json_value_try_from(cursor.item());
        if (!converted) return converted_or_none<JsonArray>({});
        items.push_back(*std::move(converted));
    }
    if (cursor.failure()) return as_handle<Error>(cursor.failure());
    return converted_or_none<JsonArray>(new_json_array(std::move(items)));
}

Result<Option<JsonObject>> json_object_from(I_Map_Generic const& source) {
    value_pairs pairs;
    if (Result<None> const walk = collect_pairs(source, pairs); walk.isError()) return walk.error();
    return converted_or_none<JsonObject>(has_object_keys(pairs) ? object_of(pairs) : Option<JsonObject>());
}

}  // namespace quor::internal
