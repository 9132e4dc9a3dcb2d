#pragma once

#include <array>
#include <atomic>
#include <bit>
#include <cstdint>
#include <span>

#include "QMX/publ/Sets/SetOperation.h"
#include "QMX/publ/Sets/SetStorage.h"

namespace qmx {

/// A string of the bits 1 to a maximum that knows how many of them are set. Not locked.
///
/// Bit `n` is bit `(n - 1) % 8` of byte `(n - 1) / 8`. The storage beyond the maximum is always clear, and bit numbers
/// outside the string are ignored.
class Bits {
public:
    /// The byte lengths of all live bit strings, summed; a statistic for the host.
    static std::atomic<unsigned> sTotalSize;

    /// For each bit of a byte, its mask.
    static std::array<uint8_t, 8> const sMasks;
    /// For each byte value, the 1-based number of its lowest set bit (0 for none) and the number of its set bits.
    static std::array<unsigned, 256> const sFirstBitIndex;
    static std::array<unsigned, 256> const sBitsCount;

    /// All bits are clear.
    explicit Bits(unsigned maximum = 0);
    /// The bits up to `maximum` of `bytes`, in a storage of `byteLength` bytes. Throws `xInternalError` when the bytes
    /// do not reach the maximum or the length is no multiple of 4.
    Bits(std::span<uint8_t const> bytes, unsigned maximum, unsigned byteLength);
    Bits(Bits const& other);
    Bits(Bits&& other) noexcept;
    void swap(Bits& other) noexcept;

    /// Copies the other's bytes over this string's as far as both reach. The maximum stays.
    Bits& operator=(Bits const& other);
    /// Sets bit `i + 1` for each character `text[i]` other than '0'; clears none.
    Bits& operator=(char const* text);

    /// Starts again with a new maximum and all bits clear.
    void InitSelf(unsigned maximum);

    /// The byte length that a string gets for a maximum: a multiple of 4, with one to four bytes to spare.
    static constexpr uint64_t ByteLengthFor(uint64_t maximum) { return maximum == 0 ? 0 : (maximum + 7) / 32 * 4 + 4; }

    unsigned get_MaxValue() const { return mMaximum; }
    /// Moves the maximum within the storage; bits above it are lost.
    void put_MaxValue(unsigned maximum);
    unsigned get_ByteLength() const { return static_cast<unsigned>(mStorage.bytes()); }
    unsigned get_Count() const { return mCount; }

    std::span<uint8_t const> get_Bytes() const { return {Bytes(), get_ByteLength()}; }
    /// The storage in whole 64-bit words.
    std::span<uint64_t const> get_Words() const { return {mStorage.data(), (mStorage.bytes() + 7) / 8}; }

    bool IsSet(unsigned n) const { return Holds(n) && (Word(n) & Mask(n)); }

    void SetBit(unsigned n) {
        if (!Holds(n)) return;
        mCount += !(Word(n) & Mask(n));
        Word(n) |= Mask(n);
    }

    void ClearBit(unsigned n) {
        if (!IsSet(n)) return;
        --mCount;
        Word(n) &= ~Mask(n);
    }

    /// Sets the bits named in [begin, end), or in (stop, last].
    void AppendSorted_123(unsigned const* begin, unsigned const* end);
    void AppendSorted_321(unsigned const* stop, unsigned const* last);

    /// The bounds are inclusive. Nothing happens when `from` is above `to`; otherwise a bound of 0 counts as 1.
    void SetBits(unsigned from, unsigned to);
    void SetItemsInRange(unsigned from, unsigned to) { SetBits(from, to); }
    void ClearBits(unsigned from, unsigned to);

    void SetAll();
    void ClearAll();
    void Invert();

    /// The other string may be shorter, longer or this one.
    void CombineInPlace(SetOperation operation, Bits const& other);
    void UnionInPlace(Bits const& other) { CombineInPlace(SetOperation::kUnion, other); }
    void IntersectionInPlace(Bits const& other) { CombineInPlace(SetOperation::kIntersection, other); }
    void DifferenceInPlace(Bits const& other) { CombineInPlace(SetOperation::kDifference, other); }
    void SymmetricDifferenceInPlace(Bits const& other) { CombineInPlace(SetOperation::kSymmetricDifference, other); }

    /// Whether the maxima and the bits are the same.
    bool IsEqual(Bits const& other) const;

    /// The number of the first or `n`-th set bit, or 0.
    unsigned FindFirst_1_Bit() const { return FindNth_1_Bit(1); }
    unsigned FindNth_1_Bit(unsigned n) const;

    /// Counts the set bits afresh; `RefreshCount_1` also keeps the result.
    unsigned CountBits_1() const;
    void RefreshCount_1() { mCount = CountBits_1(); }
    /// The bounds are inclusive; 0 when `from` is 0.
    unsigned CountInRange(unsigned from, unsigned to) const;

    /// The indexes of the first and last 32-bit words that are not zero. When all are zero, `first` is the number of
    /// words and `last` one less.
    void get_NonZeroBounds(unsigned& first, unsigned& last) const;

    /// The binary form is the byte length and the maximum, 32 bits each, and then the storage.
    unsigned get_BinaryRepresentationByteLength() const;
    void ToBinaryRepresentation(char* out) const;
    /// The caller has checked that `in` holds as many bytes as it announces. Throws `xInternalError`, changing nothing,
    /// for a byte length that is no multiple of 4 or too small for the maximum.
    void FromBinaryRepresentation(char const* in);

private:
    static_assert(std::endian::native == std::endian::little, "The words and the bytes must number their bits alike.");

    bool Holds(unsigned n) const { return n - 1 < mMaximum; }
    uint64_t& Word(unsigned n) const { return mStorage.data()[(n - 1) / 64]; }
    static uint64_t Mask(unsigned n) { return uint64_t{1} << (n - 1) % 64; }
    uint8_t* Bytes() const { return reinterpret_cast<uint8_t*>(mStorage.data()); }

    void FillRange(unsigned from, unsigned to, bool value);
    void ClearPadding();

    unsigned mMaximum = 0;
    details::SetStorage<uint64_t, sTotalSize> mStorage;
    unsigned mCount = 0;
};

/// The number of set bits in `length` bytes; long blocks are shared out to the thread pool.
unsigned CountBits_1_Aligned_by_4(unsigned char const* bytes, unsigned length);
/// The same in the calling thread.
unsigned CountBits_1_Aligned_by_4_alg(unsigned char const* bytes, unsigned length);

}  // namespace qmx
