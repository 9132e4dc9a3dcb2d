#pragma once

#include "QMX/publ/Base/UChar.h"

// Copying text between buffers that the caller owns.

namespace qmx {

/// Copies `count` units; the buffers must not overlap.
void ku_memcpy(UChar* target, UChar const* source, int count);

/// Stores `unit` into the first `count` units and returns `target`.
UChar* ku_memset(UChar* target, UChar unit, int count);

/// Writes a C string as a Pascal string (length byte first) of at most `max`, and 255, characters.
/// Does nothing when a pointer is null.
void c2pstrcpy(char const* source, unsigned char* target, unsigned short max);

/// Writes at most `max` characters of a Pascal string, and a zero after them.
void p2cstrcpy(unsigned char const* source, char* target, unsigned short max);

}  // namespace qmx
