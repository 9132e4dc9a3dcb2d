#pragma once

#include "quor/core/text/plain_string.h"
#include "quor/documents/json/JsonValue.h"

namespace quor::internal {

/// The first value in a UTF-8 text that ends with a zero byte; whatever follows the value is not looked at.
///
/// Commas and colons are optional, and a number is anything that `strtod` reads after a minus or from a digit on.
/// An empty key is an Error, and of two equal keys the last wins. Nesting is bounded by memory alone. U+FFFD stands for
/// each sequence in a string that is not UTF-8.
Result<JsonValue> json_parse(char const* text);

/// The same for a text whose value must be a `Container`; any other gives the Error `refusal`.
template <class Container>
Result<Container> json_parse_as(String const& text, char const* refusal) noexcept {
    return catching([&]() -> Result<Container> {
        Result<JsonValue> const value = json_parse(plain_string(text)->u8_data_null_terminated());
        if (value.isError()) return value.error();
        if (Container container = Container::cast(value)) return container;
        return Error(refusal);
    });
}

}  // namespace quor::internal
