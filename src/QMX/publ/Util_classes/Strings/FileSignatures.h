#pragma once

// The byte-order marks that start a text file, little-endian where that matters. Each function
// returns constant bytes and stores their number in `length`.

namespace qmx {

char const* Get_FileSignature_UTF_7(unsigned* length);
char const* Get_FileSignature_UTF_8(unsigned* length);
char const* Get_FileSignature_UTF_16(unsigned* length);
char const* Get_FileSignature_UTF_32(unsigned* length);
char const* Get_FileSignature_UTF_SCCU(unsigned* length);
char const* Get_FileSignature_UTF_BOCU_1(unsigned* length);
char const* Get_FileSignature_UTF_EBCDIC(unsigned* length);

}  // namespace qmx
