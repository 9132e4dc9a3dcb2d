#pragma once

#include <string>

#include "quor/builtins/enums/JsonFormat.h"
#include "quor/documents/json/JsonDocument.h"
#include "tests/support/runtime.h"

namespace quor::test {

/// The compact, sorted text of a JSON container or document; else "none", or the message of an Error.
inline std::string json_of(Any const& value) {
    if (Error const error = Error::cast(value)) return error.what();
    if (is_none(value)) return "none";
    Any const text = call(value, "toString", JsonFormat::COMPACT | JsonFormat::SORT_KEYS);
    return text.is(internal::object_kind::string) ? String::cast(text).toStdString() : error_of(text);
}

inline JsonArray array_in(String const& text) { return JsonArray::fromString(text).unwrap(); }
inline JsonObject object_in(String const& text) { return JsonObject::fromString(text).unwrap(); }

/// The text of `depth` arrays, one inside the other.
inline std::string nested_arrays(size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); }

}  // namespace quor::test
