#include "QMX/publ/Util_classes/Encodings/Base64.h"

#include <openssl/evp.h>

#include <algorithm>
#include <array>
#include <string_view>

#include "QMX/publ/Util_classes/Encodings/WidenBytes.h"

namespace qmx {
namespace {

constexpr int kLineLength = 76;
constexpr size_t kBytesPerLine = kLineLength / 4 * 3;

bool IsWhiteSpace(UChar unit) { return unit == ' ' || (unit >= '\t' && unit <= '\r'); }

unsigned char const* AsBytes(char const* text) { return reinterpret_cast<unsigned char const*>(text); }

unsigned char* AsBytes(char* text) { return reinterpret_cast<unsigned char*>(text); }

}  // namespace

std::string DataToBase64AsStdString(char const* data, uint32_t length, bool withLineBreaks) {
    if (!data) return {};
    std::string text;
    text.reserve((size_t{length} + 2) / 3 * 4);
    std::array<char, kLineLength + 1> line;
    for (size_t done = 0; done < length; done += kBytesPerLine) {
        int const bytes = static_cast<int>(std::min(length - done, kBytesPerLine));
        int const characters = EVP_EncodeBlock(AsBytes(line.data()), AsBytes(data + done), bytes);
        text.append(line.data(), characters);
        if (withLineBreaks && characters == kLineLength) text += "\r\n";
    }
    return text;
}

String DataToBase64(char const* data, uint32_t length, bool withLineBreaks) {
    return internal::WidenBytes(DataToBase64AsStdString(data, length, withLineBreaks));
}

String DataFromBase64(String const& text) {
    std::string digits;
    for (UChar const unit : text) {
        if (unit > 0x7F) return String();
        if (!IsWhiteSpace(unit)) digits += static_cast<char>(unit);
    }
    digits.erase(digits.find_last_not_of('=') + 1);
    if (digits.size() % 4 == 1 || digits.find_first_of("=-") != std::string::npos) return String();

    // The decoder takes whole groups only, and gives three bytes for each.
    size_t const length = digits.size() * 3 / 4;
    digits.resize((digits.size() + 3) / 4 * 4, '=');
    std::string bytes(digits.size() / 4 * 3, '\0');
    constexpr size_t kPiece = 1 << 30;  // The decoder counts in an `int`.
    for (size_t done = 0; done < digits.size(); done += kPiece) {
        int const count = static_cast<int>(std::min(digits.size() - done, kPiece));
        if (EVP_DecodeBlock(AsBytes(bytes.data() + done / 4 * 3), AsBytes(digits.data() + done), count) < 0)
            return String();
    }
    return internal::WidenBytes(std::string_view(bytes).substr(0, length));
}

}  // namespace qmx
