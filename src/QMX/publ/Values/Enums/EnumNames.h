#pragma once

#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Util_classes/Strings/String.h"

/// Between the texts and the identifiers of an enumerated type's values. A text is an enumerator's name or its
/// number; identifier 0, written as the empty text or "0", means no value. Returned names belong to the type,
/// or are the given text itself.

namespace qmx {

class I_Type_Enumerated;

/// Throws `xValueError` for a text that stands for no enumerator.
unsigned short GetEnumValueAsInt(String const& text, smart_ptr<I_Type_Enumerated> const& type);

/// The same with the names of a locale.
unsigned short GetLocaleEnumValueAsInt(String const& locale, String const& text,
                                       smart_ptr<I_Type_Enumerated> const& type);

/// The name that a number stands for; `text` itself when it is a name or means no value.
/// Throws `xTypeError` for a text that stands for no enumerator.
String const& GetEnumValueAsString(String const& text, smart_ptr<I_Type_Enumerated> const& type);

/// Throws `xValueError` unless the identifier is 0 or has a name.
void CheckValue(unsigned short value, smart_ptr<I_Type_Enumerated> const& type);

/// From a default name or a number to the name in a locale.
String const& ConvertEnumValueTo(String const& locale, String const& text, smart_ptr<I_Type_Enumerated> const& type);

/// From a name in a locale or a number to the default name.
String const& ConvertEnumValueFrom(String const& locale, String const& text, smart_ptr<I_Type_Enumerated> const& type);

/// The name of an enumerated type; "Unknown" without one.
String GetEnumTypeName(I_Type_Enumerated const* type);

/// `kTypeEnum8` or `kTypeEnum16`, by the type's largest value. Throws `xFeatureError` for any other, and for no type.
unsigned int GetEnumValueType(I_Type_Enumerated const* type);

}  // namespace qmx
