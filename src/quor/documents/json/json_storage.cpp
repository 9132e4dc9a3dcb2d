#include "quor/documents/json/json_storage.h"

#include "quor/core/class/object_value_class.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {
namespace {

void throw_if_error(Any const& loaded) {
    if (is_error_result(loaded)) throw_error(loaded);
}

JsonArray copy_array(JsonArray const& array) {
    value_vector items = json_items(array);
    for (Any& item : items) item = copy_json_tree(item);
    return new_json_array(std::move(items));
}

JsonObject copy_object(JsonObject const& object) {
    value_pairs const pairs = json_members(object);
    auto members = new_json_members(pairs.size());
    for (auto const& [key, value] : pairs) members->insert_unsafe(key, copy_json_tree(value));
    return new_json_object(std::move(members));
}

template <class Container>
Container instance_over(Any items) {
    object_value_class& cls = class_object(Container::definition.get());
    auto instance = object_value_instance::create(cls);
    instance->initilize_field_unsafe(cls.members().items_slot, std::move(items));
    return as_handle<Container>(std::move(instance));
}

}  // namespace

JsonArray new_json_array(value_vector items) {
    return instance_over<JsonArray>(object_value_list::create(std::move(items), &JsonValue::getType));
}

JsonObject new_json_object(object_value_hash_map::pointer members) {
    return instance_over<JsonObject>(std::move(members));
}

object_value_hash_map::pointer new_json_members(size_t capacity) {
    auto members = object_value_hash_map::create(&String::getType, &Any::getType);
    members->reserve(capacity);
    return members;
}

object_value_hash_map::pointer raw_json_members(JsonObject const& object) {
    Any members = JsonObject::$_pairs.raw(object);
    return {unchecked, members.is(object_kind::hash_map) ? std::move(members) : Any()};
}

value_vector json_items(JsonArray const& array, size_t limit) {
    auto const list = raw_list_value(array);
    value_vector items = list ? list->copy_and_load_items(limit) : value_vector();
    for (Any const& item : items) throw_if_error(item);
    return items;
}

value_pairs json_members(JsonObject const& object, size_t limit) {
    auto const members = raw_json_members(object);
    value_pairs pairs = members ? members->copy_and_load_pairs(limit) : value_pairs();
    for (auto const& pair : pairs) throw_if_error(pair.second);
    return pairs;
}

Error error_no_json_storage() { return Error("An invalid object."_string); }

Any copy_json_tree(Any const& value) {
    if (!value.is(object_kind::instance) && !is_wrapped(value)) return value;

    recursion_guard const guard(recursive_operation::deep_copy, value.get());
    if (guard.refused()) throw error_recursion();
    if (JsonArray const array = JsonArray::cast(value)) return copy_array(array);
    if (JsonObject const object = JsonObject::cast(value)) return copy_object(object);
    return value;
}

}  // namespace quor::internal
