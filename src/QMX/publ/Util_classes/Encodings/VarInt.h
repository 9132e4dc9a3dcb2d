#pragma once

// Variable-length integers: big-endian groups of seven bits, with the high bit set in every byte but the last.
// A ninth byte, needed from 2^56 on, carries eight bits.

namespace qmx {

inline constexpr int kMaxVarIntLength = 9;

/// Writes `value` in as few bytes as it needs and returns their number.
int PutVarInt64(unsigned char* out, unsigned long long value);

/// Reads one number and returns how many bytes it took.
int GetVarInt64(unsigned char const* in, unsigned long long* value);

/// As `GetVarInt64`; a number that needs more than 32 bits reads as 0xFFFFFFFF.
int GetVarInt32_(unsigned char const* in, unsigned int* value);

}  // namespace qmx
