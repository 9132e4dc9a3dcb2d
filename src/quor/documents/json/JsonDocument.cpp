#include "quor/documents/json/JsonDocument.h"

#include "quor/core/error/out_of_memory.h"
#include "quor/documents/json/json_conversion.h"
#include "quor/documents/json/json_print.h"
#include "quor/documents/json/json_storage.h"

namespace quor {

using namespace internal;

namespace {

/// An empty handle for a value that is no array or object.
JsonDocument document_of(Any const& container) {
    if (JsonArray array = JsonArray::cast(container)) return JsonDocument(std::move(array));
    if (JsonObject object = JsonObject::cast(container)) return JsonDocument(std::move(object));
    return empty_handle<JsonDocument>();
}

Any container_converted_from(Any const& value) {
    if (JsonArray::cast(value) || JsonObject::cast(value)) return copy_json_tree(value);
    if (Any object = unless_out_of_memory(JsonObject::tryFrom(value)).toOption()) return object;
    return unless_out_of_memory(JsonArray::tryFrom(value)).toOption();
}

}  // namespace

JsonDocument::JsonDocument(JsonArray array) : handle(unchecked, definition.allocate()) {
    $_array.store(*this, std::move(array));
}

JsonDocument::JsonDocument(JsonObject object) : handle(unchecked, definition.allocate()) {
    $_object.store(*this, std::move(object));
}

Result<JsonDocument> JsonDocument::fromString(String const& text) noexcept {
    return catching([&]() -> Result<JsonDocument> {
        Result<JsonValue> const value = JsonValue::fromString(text);
        if (value.isError()) return value.error();
        if (JsonDocument document = document_of(value)) return document;
        return Error::internal();
    });
}

Result<Option<JsonDocument>> JsonDocument::tryFrom(Any const& value) noexcept {
    return catching([&] {
        if (String const text = String::cast(value)) return as_handle<Result<Option<JsonDocument>>>(fromString(text));
        return converted_or_none<JsonDocument>(document_of(container_converted_from(value)));
    });
}

Option<JsonArray> JsonDocument::array() const { return $_array.load(*this); }

Option<JsonObject> JsonDocument::object() const { return $_object.load(*this); }

JsonValue JsonDocument::container() const {
    Any held = array();
    return as_handle<JsonValue>(held ? std::move(held) : object());
}

String JsonDocument::toString(uint32_t options) const {
    JsonValue const held = container();
    return held ? json_print_value(held, options) : String();
}

JsonDocument JsonDocument::clone() const {
    JsonDocument copy = document_of(copy_json_tree(container()));
    return copy ? copy : as_handle<JsonDocument>(definition.allocate());
}

JsonDocument JsonDocument::deepClone() const { return clone(); }

}  // namespace quor
