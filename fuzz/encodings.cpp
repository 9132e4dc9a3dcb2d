// Base64, hexadecimal and the UTF forms: any bytes as the text to decode, and as the data to encode.

#include <utf8proc.h>

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "QMX/publ/Util_classes/Encodings/Base64.h"
#include "QMX/publ/Util_classes/Encodings/Hexadecimal.h"
#include "fuzz/support/target.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/error/Error.h"
#include "quor/core/text/String.h"
#include "quor/core/text/encoding/utf.h"

namespace fuzz {
namespace {

using namespace quor::internal;
using quor::ByteArray;

bool holds_bytes(qmx::String const& units, ByteArray const& bytes) {
    return std::equal(units.begin(), units.end(), bytes.data(), bytes.data() + bytes.length());
}

/// The two layers have a codec each, and they agree.
void check_base64(ByteArray const& input) {
    quor::String const encoded = input.toBase64();
    require(encoded == qmx::DataToBase64AsStdString(input.view().data(), input.length(), false));
    require(ByteArray::fromBase64(encoded.toUtf8()).unwrap() == input);
    require(holds_bytes(qmx::DataFromBase64(qmx::DataToBase64(input.view().data(), input.length(), true)), input));

    qmx::String const units = qmx::DataFromBase64(qmx::String(input.view()));
    if (auto const bytes = ByteArray::fromBase64(input); !bytes.isError() && !units.isEmpty())
        require(holds_bytes(units, bytes.unwrap()));
}

void check_hex(ByteArray const& input) {
    require(ByteArray::fromHex(input.toHex().toUtf8()).unwrap() == input);

    uint32_t length = input.length();
    std::unique_ptr<unsigned char[]> const lenient(qmx::DataFromHexString(input.view().data(), length));
    if (auto const strict = ByteArray::fromHex(input); !strict.isError())
        require(strict.unwrap() == ByteArray(lenient.get(), length));
}

/// Converts into a block of just the announced room.
template <class To, class From>
std::basic_string<To> convert(unit_span<From> text) {
    std::vector<To> room(converted_length<To>(text));
    size_t const written = convert_utf(text, room.data());
    require(written == 0 || written == room.size());
    return {room.data(), written};
}

/// Valid text comes back from another form as it was, and invalid text converts to nothing.
template <class Unit, class Other>
void check_round_trip(std::string_view input, bool (*validate)(unit_span<Unit>)) {
    unit_span<Unit> const text(input.data(), input.size() / sizeof(Unit));
    std::basic_string<Other> const other = convert<Other>(text);
    if (!validate(text)) return require(other.empty());

    std::basic_string<Unit> const back = convert<Unit>(unit_span<Other>(other));
    require(back.size() == text.size());
    for (size_t i = 0; i < back.size(); ++i) require(back[i] == text[i]);
}

/// By a decoder that is not ours; nothing for invalid text.
std::optional<std::u32string> code_points_of(std::string_view text) {
    std::u32string points;
    while (!text.empty()) {
        int32_t point = 0;
        auto const size = utf8proc_iterate(reinterpret_cast<uint8_t const*>(text.data()), std::ssize(text), &point);
        if (size < 0) return std::nullopt;
        points += static_cast<char32_t>(point);
        text.remove_prefix(size);
    }
    return points;
}

void check_utf(std::string_view input) {
    check_round_trip<char, char16_t>(input, validate_utf8);
    check_round_trip<char, char32_t>(input, validate_utf8);
    check_round_trip<char16_t, char>(input, validate_utf16);
    check_round_trip<char16_t, char32_t>(input, validate_utf16);
    check_round_trip<char32_t, char>(input, validate_utf32);
    check_round_trip<char32_t, char16_t>(input, validate_utf32);

    auto const points = code_points_of(input);
    require(validate_utf8(input) == points.has_value());
    if (!points) return;
    quor::String const text(input);
    require(std::u32string(text) == *points);
    require(std::ranges::equal(text.view(), qmx::String(input).view()));
}

}  // namespace

void run(std::string_view input) {
    auto const* const bytes = reinterpret_cast<unsigned char const*>(input.data());
    ByteArray const borrowed = ByteArray::fromRawDataUnsafe(bytes, std::ssize(input));
    check_base64(borrowed);
    check_hex(borrowed);

    // The second time the wider units are not aligned.
    check_utf(input);
    take_byte(input);
    check_utf(input);
}

}  // namespace fuzz
