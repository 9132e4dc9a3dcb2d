#pragma once

#include <cstddef>

#include "QMX/publ/Base/UChar.h"

// UTF-16 text as a sequence of characters.

namespace kestrimor::engine {

using qmx::UChar;
using qmx::UString;
using qmx::UStringView;

constexpr char32_t kReplacementCharacter = 0xFFFD;

constexpr bool IsHighSurrogate(char32_t unit) { return unit >= 0xD800 && unit <= 0xDBFF; }
constexpr bool IsLowSurrogate(char32_t unit) { return unit >= 0xDC00 && unit <= 0xDFFF; }

/// The text that a pointer and a length stand for: null is empty, a negative length ends at the zero.
UStringView View(UChar const* text, int length = -1);
std::string_view View(char const* text, int length = -1);

/// Removes the first character from a text that is not empty. A lone surrogate is returned as it is.
char32_t TakeCharacter(UStringView& text);

/// Writes a character as one or two units and returns their number.
std::size_t PutCharacter(char32_t character, UChar* units);

/// Simple case mappings: one character for one.
UString ToUpper(UStringView text);
UString ToLower(UStringView text);

/// The order of two texts when letter case is ignored.
int CompareIgnoringCase(UStringView a, UStringView b);

bool IsWhiteSpace(UChar unit);

}  // namespace kestrimor::engine
