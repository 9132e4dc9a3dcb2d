#pragma once

#include "QMX/publ/Base/UChar.h"

// Escaping text for XML, and for the SQL of engines that read a backslash as an escape, unlike the embedded one.

namespace qmx {

class String;

/// Appends the text to `out` with markup and control characters as references; the apostrophe stays.
/// The narrow form takes each byte as a character and writes those from 0x7F up as references.
void AddXmlEncoding_(UChar const* begin, UChar const* end, String& out);
void AddXmlEncoding_(char const* begin, char const* end, String& out);

/// Appends the text to `out` with the references of `AddXmlEncoding_` decoded. Any other '&' is text.
void RemoveXmlEncoding_(UChar const* begin, UChar const* end, String& out);
void RemoveXmlEncoding_(char const* begin, char const* end, String& out);

/// Whether the unit is an XML 1.0 character by itself, which no surrogate is.
bool IsXmlChar(UChar unit);
/// Whether the text holds a unit that is not.
bool ContainInvalidXMLChar(String const& text);

/// Copies `text`, up to its terminator or a non-zero `length`, with a backslash before each
/// apostrophe and backslash. `out` needs room for twice the text and a terminator. Returns the
/// number of units before the terminator.
unsigned EscapeStringU(UChar* out, UChar const* text, unsigned length);
unsigned EscapeStringA(char* out, char const* text, unsigned length);

/// The same into a new buffer, to be freed with `FreeStringU` or `FreeStringA`. Null gives null.
[[nodiscard]] UChar* EscapeStringU(UChar const* text, unsigned length);
[[nodiscard]] char* EscapeStringA(char const* text, unsigned length);
void FreeStringU(UChar const* text);
void FreeStringA(char const* text);

}  // namespace qmx
