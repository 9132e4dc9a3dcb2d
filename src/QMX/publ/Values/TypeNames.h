#pragma once

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// What `String2TypeCode` gives for a text that names no type.
inline constexpr unsigned int kUnknownTypeCode = 0xFFFFFFFF;

/// The canonical name of a type ("UShort"); empty for an unknown identifier.
String Type2String(unsigned int type);

/// The type with this canonical name, in any letter case; `kTypeEmpty` when there is none.
unsigned int String2Type(String const& name);

/// The display name of a type ("Unsigned Short"), or the identifier's digits when it has none.
/// Names are the same in every locale.
String TypeCode2String(unsigned int type, char const* locale = nullptr);

/// The type with this display name, or `kUnknownTypeCode`. "Compound" is not recognised.
unsigned int String2TypeCode(UChar const* name, char const* locale = nullptr);

/// The name of a type in SQL literals ("USHORT"); null when it has none.
char const* GetInternalTypeCodeString(unsigned int type);

/// SQLite's affinity for a declared column type: "integer", "blob", "text", "real" or "numeric".
/// The string lives as long as the process.
String const& GetSqliteAffinityTypeByName(char const* declaredType);

}  // namespace qmx
