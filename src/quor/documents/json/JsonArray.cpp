#include "quor/documents/json/JsonArray.h"

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/documents/json/json_conversion.h"
#include "quor/documents/json/json_parse.h"
#include "quor/documents/json/json_print.h"
#include "quor/documents/json/json_storage.h"

namespace quor {

using namespace internal;

JsonArray::JsonArray() : JsonArray(new_json_array({})) {}

JsonArray::JsonArray(std::initializer_list<JsonValue> values) : JsonArray() {
    filled_with(as_handle<I_Iterable_Generic>(raw_list_value(*this)), values);
}

Result<JsonArray> JsonArray::fromString(String const& text) noexcept {
    return json_parse_as<JsonArray>(text, "The document doesn't contain an array.");
}

Result<Option<JsonArray>> JsonArray::tryFrom(Any const& value) noexcept {
    return catching([&] {
        if (String const text = String::cast(value)) return container_in_text<JsonArray>(text);
        if (JsonDocument const document = JsonDocument::cast(value)) return container_copied_from<JsonArray>(document);
        if (I_Iterable_Generic const items = I_Iterable_Generic::cast(value)) return json_array_from(items);
        return converted_or_none<JsonArray>({});
    });
}

String JsonArray::toString(uint32_t options) const { return json_print_value(*this, options); }

JsonArray JsonArray::clone() const { return as_handle<JsonArray>(copy_json_tree(*this)); }

JsonArray JsonArray::deepClone() const { return clone(); }

Result<None> JsonArray::swap(JsonArray const& other) const {
    auto const ours = raw_list_value(*this);
    auto const theirs = raw_list_value(other);
    if (!ours || !theirs) return error_no_json_storage();
    return unless_frozen(ours->swap(*theirs));
}

}  // namespace quor
