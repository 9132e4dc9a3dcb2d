#pragma once

// The names under which the engine's enumerations are written in project files, dumps and logs.

#include "qmx_engine_interfaces/engine_enumerations.h"

namespace qmx {

// A constant text; null for a value without a name.

char const* TypeCategory2String(TYPE_CATEGORY category);
char const* DatabaseMode2String(DbMode mode);
char const* Bool2String(bool value);
char const* StorageType2String(EStorageType storage);
char const* DateFormat2String(EDateFormat format);
char const* TableKind2String(ETableKind kind);
/// How many records one side of a link takes: 0 is "Many", 1 is "One".
char const* LinkType2String(unsigned short type);
char const* OnDelete2String(EOnDeletion rule);
char const* OnUpdate2String(EOnUpdate rule);
char const* LinkKind2String(ELinkKind kind);
char const* GetClientInfoKindAsString(EKClientHandlerKind kind);
char const* GetKObjectKindAsString(EkObjectKind kind);
char const* SP_Language2String(SP_Language language);
char const* ColAttribValue2String(UColAttributeValue value);

// The value with this name in any letter case. A null or unknown name gives the value noted.

TYPE_CATEGORY String2TypeCategory(char const* name);         ///< `vcUnknownType`
DbMode String2DatabaseMode(char const* name);                ///< -1
EDateFormat String2DateFormat(char const* name);             ///< -1
UColAttributeValue String2ColAttribValue(char const* name);  ///< `kCollation_Default`
EStorageType String2StorageType(char const* name);           ///< `kStorage_Default`
SP_Language String2SP_Language(char const* name);            ///< `kLanguage_SQL`

}  // namespace qmx
