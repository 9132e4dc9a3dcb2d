#pragma once

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Util_classes/Strings/String.h"

// Reading the definition text of an enumerated type: its values, which are those of the locale "en",
// and then any translations.
//
//     ('red', 'green'), 'de':('rot', 'grün')
//
// An empty text, a quote that is not closed and a colon inside a group throw `xExternalError` with
// the byte position at which the scan stopped. A length of 0 means "up to the terminator".

namespace qmx {

/// "en" and then the names of the translations, in order.
smart_ptr<ArrayOfStrings> EnumType_GetLocales(String const& text);
smart_ptr<ArrayOfStrings> EnumType_GetLocales(char const* text, unsigned length);

/// The values of the first group of the locale; none when the text does not declare it. What follows
/// that group is not looked at.
smart_ptr<ArrayOfStrings> EnumType_GetLocaleItems(String const& text, String const& locale);
smart_ptr<ArrayOfStrings> EnumType_GetLocaleItems(char const* text, unsigned length, char const* locale);

}  // namespace qmx
