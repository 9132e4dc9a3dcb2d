#pragma once

#include <cstddef>
#include <cstdint>

namespace qmx {
class BitSet;
}

/// Inner loops over bit strings and arrays of record identifiers. Each uses 256-bit vectors where the processor has
/// them and a plain loop elsewhere. None needs aligned data, and none keeps state.
namespace qmx::simd {

/// Whether the processor supports AVX2.
bool IsAvailable();

/// Each combines `n` bytes of `source` into `destination` and advances both pointers past them.
void BitOr(uint8_t*& destination, uint8_t const*& source, uint32_t n);
void BitAnd(uint8_t*& destination, uint8_t const*& source, uint32_t n);
void BitAndNot(uint8_t*& destination, uint8_t const*& source, uint32_t n);
void BitXor(uint8_t*& destination, uint8_t const*& source, uint32_t n);

/// The number of set bits in `n` bytes.
uint64_t CountBits(uint8_t const* bytes, size_t n);

/// Copies `source[0]`, `source[-1]`, ... to `destination[0]`, `destination[1]`, ..., moves both pointers past the `n`
/// identifiers and leaves `n` at 0.
void ReverseCopy(uint32_t*& destination, uint32_t*& source, uint32_t& n);

/// Writes the `n` identifiers `start`, `start + 1`, ...
void SeqFill(uint32_t* destination, uint32_t start, uint32_t n);

/// The first occurrence of `id` in [begin, end), or null.
uint32_t* FindItem(uint32_t* begin, uint32_t const* end, uint32_t id);

/// Converts between `n` identifiers and `n` 64-bit items that carry an identifier in their upper half.
void DeinterleaveRecIDs(uint32_t* destination, uint32_t const* source, uint32_t n);
void InterleaveRecIDs(uint32_t* destination, uint32_t const* source, uint32_t n);

/// Appends `base + 32 * i + b` to `set` for every set bit `b` of `words[i]`.
void AppendGroupMapPositions(uint32_t const* words, uint32_t n, uint32_t base, BitSet* set);

}  // namespace qmx::simd
