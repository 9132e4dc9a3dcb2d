#pragma once

#include "QMX/publ/Base/UChar.h"

// The engine's routines for raw UTF-16 text. It sets them before the first value, stream or property container is made;
// until then they throw `std::logic_error`.

namespace qmx {

class I_Collator;

/// The number of units before the terminating zero.
extern int (*pku_strlen)(UChar const* text);

/// Widens `count` ASCII bytes, or fewer if a zero comes first, and returns the position after them. With `terminate` a
/// zero is written there.
extern UChar* (*pku_a2u)(char const* source, UChar* target, int count, bool terminate);

/// Narrows `count` units, or fewer if a zero comes first, to one byte each and returns the position after them. With
/// `terminate` a zero is written there.
extern char* (*pku_u2a)(UChar const* source, char* target, int count, bool terminate);

/// Copies at most `count` units, stopping at a zero, and returns the position after them. Writes no
/// terminator.
extern UChar* (*pku_strncpy)(UChar* target, UChar const* source, int count);

/// Compares UTF-16 text with narrow text; 0 when they are equal.
extern int (*pku_strcmp_ua)(UChar const* a, char const* b);

/// 0 when the texts are equal but for letter case.
extern int (*pku_stricmp_uu)(UChar const* a, UChar const* b);

/// The order of two counted texts under a localizable object's collator.
extern int (*pku_strcoll_uu)(UChar const* a, int lengthA, UChar const* b, int lengthB, I_Collator const* collator);

extern bool (*pku_isdigit)(UChar unit);

/// One character between the system's 8-bit code page and UTF-16.
extern UChar (*pFromDefaultCPToUnicode)(char character);
extern char (*pFromUnicodeToDefaultCP)(UChar unit);

}  // namespace qmx
