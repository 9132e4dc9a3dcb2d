#include "bench/comparison.h"
#include "quor/core/text/encoding/utf.h"

#include <unicode/ustring.h>

#include <string>
#include <string_view>

namespace {

constexpr char ascii[] = "The quick brown fox jumps over the lazy dog, and the dog does not mind. ";
constexpr char mixed[] = "Order 1742: Größe 12, цвет синий, 配送は東京へ 😀 and then some plain text. ";

std::string megabyte_of(std::string_view line) {
    std::string text;
    while (text.size() < 1 << 20) text += line;
    return text;
}

size_t convert_with_ours(std::string_view text, std::u16string& out) {
    return quor::internal::convert_utf(quor::internal::unit_span(text), out.data());
}

size_t convert_with_icu(std::string_view text, std::u16string& out) {
    int32_t length = 0;
    UErrorCode status = U_ZERO_ERROR;
    u_strFromUTF8(out.data(), static_cast<int32_t>(out.size()), &length, text.data(), static_cast<int32_t>(text.size()),
                  &status);
    return U_SUCCESS(status) ? static_cast<size_t>(length) : 0;
}

template <auto convert, char const* line>
void utf8_to_utf16(benchmark::State& state) {
    std::string const text = megabyte_of(line);
    std::u16string out(text.size() + 1, u'\0');
    for (auto _ : state)
        if (convert(text, out) == 0) state.SkipWithError("the conversion failed");
}

bench::Comparison const ascii_text("utf8_to_utf16_ascii", 1.0, utf8_to_utf16<convert_with_ours, ascii>,
                                   utf8_to_utf16<convert_with_icu, ascii>);
bench::Comparison const mixed_text("utf8_to_utf16_mixed", 1.0, utf8_to_utf16<convert_with_ours, mixed>,
                                   utf8_to_utf16<convert_with_icu, mixed>);

}  // namespace
