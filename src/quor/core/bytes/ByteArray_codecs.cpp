#include "quor/core/bytes/Base64Options.h"
#include "quor/core/error/Error.h"
#include "quor/core/text/encoding/base64.h"
#include "quor/core/text/encoding/hex.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/text/text_makers.h"

namespace quor {

using namespace internal;

namespace {

ByteArray terminated_copy(std::string_view bytes) {
    return as_handle<ByteArray>(object_value_byte_array_with_null::create(bytes));
}

String base64_text(std::string_view bytes, base64_variant variant) {
    return as_string(
        make_utf8_string(base64_length(bytes.size(), variant), [&](char* out) { encode_base64(bytes, variant, out); }));
}

}  // namespace

String ByteArray::toHex() const {
    return as_string(make_utf8_string(2 * view().size(), [&](char* out) { encode_hex(view(), out); }));
}

String ByteArray::toBase64() const { return base64_text(view(), {}); }

String ByteArray::toBase64(Base64Options const& options) const {
    return base64_text(view(), {.url_safe = (options.value() & Base64Options::URL_SAFE) != 0,
                                .padded = (options.value() & Base64Options::OMIT_PADDING) == 0});
}

Result<ByteArray> ByteArray::fromHex(ByteArray const& text) noexcept {
    return catching([&]() -> Result<ByteArray> {
        hex_decoding const decoded = decode_hex(text.view());
        if (decoded.invalid_character)
            return Error("Invalid character: {}."_string.arg(static_cast<int8_t>(*decoded.invalid_character)));
        if (decoded.unterminated) return Error("Unterminated string."_string);
        return terminated_copy(decoded.bytes);
    });
}

Result<ByteArray> ByteArray::fromBase64(ByteArray const& text) noexcept {
    return catching([&]() -> Result<ByteArray> {
        if (text.isEmpty()) return ByteArray();
        if (auto const decoded = decode_base64(text.view())) return terminated_copy(*decoded);
        return Error("Invalid Base64 data."_string);
    });
}

}  // namespace quor
