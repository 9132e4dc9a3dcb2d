#include "quor/documents/json/JsonObject.h"

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/documents/json/json_conversion.h"
#include "quor/documents/json/json_parse.h"
#include "quor/documents/json/json_print.h"
#include "quor/documents/json/json_storage.h"

namespace quor {

using namespace internal;

namespace {

/// An object that was never initialised reads as empty.
object_value_hash_map::pointer readable_members(JsonObject const& object) {
    auto members = raw_json_members(object);
    return members ? members : new_json_members();
}

/// Makes a change that the map refuses only when it is frozen.
template <class Change>
Result<None> change_members(JsonObject const& object, Change const& change) {
    auto const members = raw_json_members(object);
    if (!members) return error_no_json_storage();
    return unless_frozen(change(*members));
}

}  // namespace

JsonObject::JsonObject() : JsonObject(new_json_object(new_json_members())) {}

JsonObject::JsonObject(std::initializer_list<std::pair<String, JsonValue>> pairs) : JsonObject() {
    auto const members = raw_json_members(*this);
    for (auto const& [key, value] : pairs) members->insert_unsafe(key.toString(), value);
}

Result<JsonObject> JsonObject::fromString(String const& text) noexcept {
    return json_parse_as<JsonObject>(text, "The document doesn't contain an object.");
}

Result<Option<JsonObject>> JsonObject::tryFrom(Any const& value) noexcept {
    return catching([&] {
        if (JsonDocument const document = JsonDocument::cast(value)) return container_copied_from<JsonObject>(document);
        if (I_Map_Generic const map = I_Map_Generic::cast(value)) return json_object_from(map);
        if (String const text = String::cast(value)) return container_in_text<JsonObject>(text);
        return converted_or_none<JsonObject>({});
    });
}

String JsonObject::toString(uint32_t options) const { return json_print_value(*this, options); }

JsonObject JsonObject::clone() const { return as_handle<JsonObject>(copy_json_tree(*this)); }

JsonObject JsonObject::deepClone() const { return clone(); }

bool JsonObject::contains(String const& key) const { return readable_members(*this)->contains(key.toString()); }

bool JsonObject::empty() const { return length() == 0; }

uint64_t JsonObject::length() const { return readable_members(*this)->length(); }

JsonValue JsonObject::get(String const& key, JsonValue const& def) const {
    return as_handle<JsonValue>(readable_members(*this)->get(key.toString(), def));
}

List<String> JsonObject::keys() const {
    return as_handle<List<String>>(object_value_list::create(readable_members(*this)->keys(), &String::getType));
}

List<JsonValue> JsonObject::values() const {
    return as_handle<List<JsonValue>>(
        object_value_list::create(readable_members(*this)->values(), &JsonValue::getType));
}

Result<None> JsonObject::set(String const& key, JsonValue const& value) const {
    if (key.isEmpty()) return Error("Empty key."_string);
    // Of a document its content is kept, which belongs to the tree: it is copied, converted and printed with the rest.
    JsonDocument const document = JsonDocument::cast(value);
    JsonValue const kept = document ? document.container() : value;
    return change_members(*this, [&](auto& members) { return members.set(key.toString(), kept); });
}

JsonValue JsonObject::remove(String const& key) const {
    return as_handle<JsonValue>(readable_members(*this)->remove(key.toString()));
}

Result<None> JsonObject::clear() const {
    return change_members(*this, [](auto& members) { return members.clear(); });
}

Result<None> JsonObject::swap(JsonObject const& other) const {
    auto const theirs = raw_json_members(other);
    if (!theirs) return error_no_json_storage();
    return change_members(*this, [&](auto& members) { return members.swap(*theirs); });
}

}  // namespace quor
