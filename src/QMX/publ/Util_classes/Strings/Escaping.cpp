#include "QMX/publ/Util_classes/Strings/Escaping.h"

#include <algorithm>
#include <array>
#include <memory>
#include <optional>

#include "QMX/publ/Util_classes/Encodings/Hexadecimal.h"
#include "QMX/publ/Util_classes/Encodings/WidenBytes.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {
namespace {

struct Entity {
    UChar unit;
    UStringView reference;
};

constexpr std::array kEntities{
    Entity{'&', "&amp;"_u},
    Entity{'<', "&lt;"_u},
    Entity{'>', "&gt;"_u},
    Entity{'"', "&quot;"_u},
};

constexpr UStringView kHexPrefix = "&#x"_u;

/// Units from 0x7F to `lastControl` are written as references, as are those below the space.
void AddXmlEncoding(UStringView text, UChar lastControl, String& out) {
    UString encoded;
    for (UChar const unit : text) {
        if (unit < 0x20 || (unit >= 0x7F && unit <= lastControl)) {
            encoded.append(kHexPrefix).append(sHex[unit], sHex[unit] + 2) += ';';
        } else if (auto const entity = std::ranges::find(kEntities, unit, &Entity::unit); entity != kEntities.end()) {
            encoded += entity->reference;
        } else {
            encoded += unit;
        }
    }
    out.append(encoded.data(), TextLength(encoded.size()));
}

/// The well-formed reference that `text` starts with, if any.
std::optional<Entity> LeadingReference(UStringView text) {
    if (text.size() >= 6 && text.starts_with(kHexPrefix) && text[5] == ';') {
        std::optional<int> const high = HexDigitValue(text[3]);
        std::optional<int> const low = HexDigitValue(text[4]);
        if (high && low) return Entity{static_cast<UChar>(*high * 16 + *low), text.substr(0, 6)};
    }
    for (Entity const& entity : kEntities) {
        if (text.starts_with(entity.reference)) return entity;
    }
    return std::nullopt;
}

void RemoveXmlEncoding(UStringView text, String& out) {
    UString decoded;
    while (!text.empty()) {
        auto const entity = text.front() == '&' ? LeadingReference(text) : std::nullopt;
        decoded += entity ? entity->unit : text.front();
        text.remove_prefix(entity ? entity->reference.size() : 1);
    }
    out.append(decoded.data(), TextLength(decoded.size()));
}

/// The number of units before the terminator, but no more than a non-zero `limit`.
template <class Char>
std::size_t LengthWithin(Char const* text, unsigned limit) {
    std::size_t length = 0;
    while (text && (limit == 0 || length < limit) && text[length] != 0) ++length;
    return length;
}

template <class Char>
unsigned EscapeInto(Char* out, Char const* text, unsigned limit) {
    std::size_t const length = LengthWithin(text, limit);
    Char* next = out;
    for (std::size_t i = 0; i < length; ++i) {
        if (text[i] == '\'' || text[i] == '\\') *next++ = '\\';
        *next++ = text[i];
    }
    *next = 0;
    return static_cast<unsigned>(next - out);
}

template <class Char>
Char* EscapedCopy(Char const* text, unsigned limit) {
    if (!text) return nullptr;
    auto buffer = std::make_unique<Char[]>(2 * LengthWithin(text, limit) + 1);
    EscapeInto(buffer.get(), text, limit);
    return buffer.release();
}

}  // namespace

void AddXmlEncoding_(UChar const* begin, UChar const* end, String& out) { AddXmlEncoding({begin, end}, 0x9F, out); }

void AddXmlEncoding_(char const* begin, char const* end, String& out) {
    AddXmlEncoding(internal::WidenBytes({begin, end}).view(), 0xFF, out);
}

void RemoveXmlEncoding_(UChar const* begin, UChar const* end, String& out) { RemoveXmlEncoding({begin, end}, out); }

void RemoveXmlEncoding_(char const* begin, char const* end, String& out) {
    RemoveXmlEncoding(internal::WidenBytes({begin, end}).view(), out);
}

bool IsXmlChar(UChar unit) {
    return unit == '\t' || unit == '\n' || unit == '\r' || (unit >= 0x20 && unit <= 0xD7FF) ||
           (unit >= 0xE000 && unit <= 0xFFFD);
}

bool ContainInvalidXMLChar(String const& text) { return !std::ranges::all_of(text.view(), IsXmlChar); }

unsigned EscapeStringU(UChar* out, UChar const* text, unsigned length) { return EscapeInto(out, text, length); }
unsigned EscapeStringA(char* out, char const* text, unsigned length) { return EscapeInto(out, text, length); }

UChar* EscapeStringU(UChar const* text, unsigned length) { return EscapedCopy(text, length); }
char* EscapeStringA(char const* text, unsigned length) { return EscapedCopy(text, length); }

void FreeStringU(UChar const* text) { delete[] text; }
void FreeStringA(char const* text) { delete[] text; }

}  // namespace qmx
