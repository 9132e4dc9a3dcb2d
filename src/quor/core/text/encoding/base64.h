#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace quor::internal {

struct base64_variant {
    bool url_safe = false;  ///< '-' and '_' in place of '+' and '/'.
    bool padded = true;
};

size_t base64_length(size_t byte_count, base64_variant variant) noexcept;

/// Writes exactly `base64_length` characters, without line breaks.
void encode_base64(std::string_view bytes, base64_variant variant, char* out) noexcept;

/// Takes both alphabets, also mixed, and skips spaces, tabs, form feeds and line ends. Padding is optional, but must
/// be complete and last where it is present. Returns nothing for any other text.
std::optional<std::string> decode_base64(std::string_view text);

}  // namespace quor::internal
