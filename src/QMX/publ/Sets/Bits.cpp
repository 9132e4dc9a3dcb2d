/*
 * Stores one bit per identifier, with identifier 1 in the lowest bit of the first byte, and keeps
 * the number of set bits beside them. Two rules tie the code together: bits above the maximum are
 * zero, and the stored count matches the bits. Operations that write whole bytes or words
 * therefore clear the padding before they recount. Counting, comparing and searching rely on these
 * rules and would go wrong without them.
 */
#include "QMX/publ/Sets/Bits.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Sets/Kernels/simd.h"
#include "QMX/publ/Threads/ThreadPool.h"

namespace qmx {
namespace {

struct BinaryHeader {
    uint32_t byteLength;
    uint32_t maximum;
};

template <class T, size_t size>
constexpr std::array<T, size> Tabulate(auto entry) {
    std::array<T, size> table{};
    for (unsigned i = 0; i < size; ++i) table[i] = entry(i);
    return table;
}

/// The bytes that the bits `from` to `to` touch, with the masks of those bits in the first and the last of them.
struct ByteRange {
    // Both ends count from 1, and `from` must not exceed `to`. For 5 to 20 the first byte is 0
    // with mask 0xF0, the last is 2 with mask 0x0F, and one whole byte lies between.
    ByteRange(unsigned from, unsigned to)
        : first((from - 1) / 8),
          last((to - 1) / 8),
          firstMask(0xFF << (from - 1) % 8),
          lastMask(0xFF >> (7 - (to - 1) % 8)) {
        // Within a single byte the first mask takes the overlap and the last becomes 0, so that no
        // bit is handled twice: 3 to 6 gives 0xFC & 0x3F = 0x3C.
        if (first == last) firstMask &= std::exchange(lastMask, 0);
    }

    /// The number of bytes between the first and the last.
    unsigned Inner() const { return first == last ? 0 : last - first - 1; }

    unsigned first;
    unsigned last;
    uint8_t firstMask;
    uint8_t lastMask;
};

/// The C library gives the end of its heap back to the system once that is more than twice as large as the largest
/// block of up to 32 MB that was freed outside the heap. To get it again takes longer than to combine sets, so this
/// frees a block that lets four sets stay: for the 1st, 2nd, 4th, 8th ... set since the largest, as the heap may have
/// room for it.
void KeepFreedMemory(size_t bytes) {
    static constinit std::atomic<size_t> largest = 0;
    static constinit std::atomic<unsigned> sets = 0;
    if (bytes < 32 * 1024) return;
    if (bytes > largest) {
        largest = bytes;
        sets = 0;
    }
    if (!std::has_single_bit(++sets)) return;
    // The cap keeps the block below the 32 MB up to which a freed block has this effect. Sets of 1
    // MB lead to a block of 2.25 MB, and twice that holds four of them.
    size_t const size = std::min<size_t>(2 * largest + 256 * 1024, 31 * 1024 * 1024);
    void* const volatile block = std::malloc(size);  // Volatile, or the compiler leaves both calls out.
    std::free(block);
}

}  // namespace

std::atomic<unsigned> Bits::sTotalSize{0};

constexpr std::array<uint8_t, 8> Bits::sMasks = Tabulate<uint8_t, 8>([](unsigned i) { return 1u << i; });

// Positions count from 1, so that 0 can mean no bit: byte 12, binary 1100, gives 3.
constexpr std::array<unsigned, 256> Bits::sFirstBitIndex =
    Tabulate<unsigned, 256>([](unsigned byte) { return byte == 0 ? 0 : std::countr_zero(byte) + 1; });

constexpr std::array<unsigned, 256> Bits::sBitsCount =
    Tabulate<unsigned, 256>([](unsigned byte) { return std::popcount(byte); });

Bits::Bits(unsigned maximum) : mMaximum(maximum), mStorage(ByteLengthFor(maximum)) {
    KeepFreedMemory(get_ByteLength());
    ClearAll();
}

Bits::Bits(std::span<uint8_t const> bytes, unsigned maximum, unsigned byteLength) : mMaximum(maximum) {
    // In 32 bits, adding 7 to a maximum near the limit would wrap to a tiny size and pass the
    // check below.
    uint64_t const needed = (uint64_t{maximum} + 7) / 8;
    if (byteLength % 4 != 0 || needed > std::min<uint64_t>(bytes.size(), byteLength))
        throw xInternalError(kErrInternal, "Bits", "the byte length does not fit the maximum");
    mStorage = decltype(mStorage)(byteLength);
    KeepFreedMemory(byteLength);
    // Only the bytes that the maximum needs are copied. The storage may be longer, so
    // `ClearPadding` has to zero the rest before the bits are counted.
    details::CopyBytes(Bytes(), bytes.data(), needed);
    ClearPadding();
    RefreshCount_1();
}

Bits::Bits(Bits const& other) : mMaximum(other.mMaximum), mStorage(other.get_ByteLength()), mCount(other.mCount) {
    KeepFreedMemory(get_ByteLength());
    details::CopyBytes(Bytes(), other.Bytes(), get_Words().size_bytes());
}

Bits::Bits(Bits&& other) noexcept { swap(other); }

void Bits::swap(Bits& other) noexcept {
    std::swap(mMaximum, other.mMaximum);
    std::swap(mStorage, other.mStorage);
    std::swap(mCount, other.mCount);
}

Bits& Bits::operator=(Bits const& other) {
    if (this == &other) return *this;
    details::CopyBytes(Bytes(), other.Bytes(), std::min(get_ByteLength(), other.get_ByteLength()));
    // The set keeps its own maximum, so the copied bytes can bring in bits above it.
    ClearPadding();
    RefreshCount_1();
    return *this;
}

Bits& Bits::operator=(char const* text) {
    // Each character stands for the identifier at its place, and a '0' leaves its bit as it is:
    // "0110" sets 2 and 3.
    for (unsigned i = 0; i < mMaximum && text[i] != '\0'; ++i)
        if (text[i] != '0') SetBit(i + 1);
    return *this;
}

void Bits::InitSelf(unsigned maximum) { Bits(maximum).swap(*this); }

void Bits::put_MaxValue(unsigned maximum) {
    // The storage is not reallocated, so its size limits the new maximum. Lowering the maximum
    // erases the members above it; raising it again shows zeros there.
    mMaximum = std::min<uint64_t>(maximum, 8 * mStorage.bytes());
    ClearPadding();
    RefreshCount_1();
}

void Bits::ClearPadding() {
    size_t used = mMaximum / 8;
    // For a maximum of 10, byte 1 keeps its two low bits through the mask 3, and clearing goes on
    // from byte 2.
    if (mMaximum % 8 != 0) Bytes()[used++] &= (1u << mMaximum % 8) - 1;
    details::FillBytes(Bytes() + used, 0, get_Words().size_bytes() - used);
}

void Bits::AppendSorted_123(unsigned const* begin, unsigned const* end) {
    for (; begin < end; ++begin) SetBit(*begin);
}

// The range includes `last` and excludes `stop`, the mirror image of `AppendSorted_123`.
void Bits::AppendSorted_321(unsigned const* stop, unsigned const* last) {
    for (; last > stop; --last) SetBit(*last);
}

void Bits::SetBits(unsigned from, unsigned to) { FillRange(from, to, true); }

void Bits::ClearBits(unsigned from, unsigned to) { FillRange(from, to, false); }

void Bits::FillRange(unsigned from, unsigned to, bool value) {
    if (from > to || std::max(from, 1u) > mMaximum) return;
    from = std::max(from, 1u);
    to = std::clamp(to, 1u, mMaximum);

    // This must run before the bytes change, as it subtracts the members now in the range. With 5
    // members, 2 of them within 4 to 9, setting that range gives 5 - 2 + 6 = 9.
    unsigned const count = mCount - CountInRange(from, to) + (value ? to - from + 1 : 0);
    ByteRange const range(from, to);
    details::FillBytes(Bytes() + range.first + 1, value ? 0xFF : 0, range.Inner());
    // If the range lies in one byte, the second mask is 0 and that pass changes nothing.
    for (auto [index, mask] : {std::pair{range.first, range.firstMask}, {range.last, range.lastMask}})
        Bytes()[index] = value ? Bytes()[index] | mask : Bytes()[index] & ~mask;
    mCount = count;
}

void Bits::SetAll() {
    details::FillBytes(Bytes(), 0xFF, get_ByteLength());
    ClearPadding();
    mCount = mMaximum;
}

void Bits::ClearAll() {
    details::FillBytes(Bytes(), 0, get_Words().size_bytes());
    mCount = 0;
}

void Bits::Invert() {
    // Whole words are flipped, so the padding turns to ones and must be cleared again. The new
    // count then follows from the maximum without a recount.
    for (uint64_t& word : std::span(mStorage.data(), get_Words().size())) word = ~word;
    ClearPadding();
    mCount = mMaximum - mCount;
}

void Bits::CombineInPlace(SetOperation operation, Bits const& other) {
    // Beyond the end of `other` its bits count as zero, so union, difference and symmetric
    // difference can leave the remaining bytes of the target alone.
    unsigned const shared = std::min(get_ByteLength(), other.get_ByteLength());
    uint8_t* target = Bytes();
    uint8_t const* source = other.Bytes();
    switch (operation) {
        case SetOperation::kUnion: simd::BitOr(target, source, shared); break;
        case SetOperation::kDifference: simd::BitAndNot(target, source, shared); break;
        case SetOperation::kSymmetricDifference: simd::BitXor(target, source, shared); break;
        case SetOperation::kIntersection:
            simd::BitAnd(target, source, shared);
            details::FillBytes(target, 0, get_ByteLength() - shared);
            break;
    }
    // `other` may have a larger maximum, and its extra bits can reach the last shared bytes. They
    // must go before the recount.
    ClearPadding();
    RefreshCount_1();
}

bool Bits::IsEqual(Bits const& other) const {
    // Equal maxima may still come with storage of different lengths. The longer tail is only
    // padding and therefore zero, so the shared bytes decide.
    size_t const shared = std::min(get_ByteLength(), other.get_ByteLength());
    return mMaximum == other.mMaximum && mCount == other.mCount && std::equal(Bytes(), Bytes() + shared, other.Bytes());
}

unsigned Bits::FindNth_1_Bit(unsigned n) const {
    // This check also bounds the loop below, which has no end test of its own: as long as the
    // count is right, the word is found within the storage.
    if (n == 0 || n > mCount) return 0;
    uint64_t const* word = mStorage.data();
    // Skips whole words, then drops the lowest set bit n - 1 times. For the 3rd of {3,70,72}, word
    // 0 holds one, so n becomes 2; in word 1 one bit is dropped and bit 7 remains, giving 64 + 7 +
    // 1 = 72.
    for (unsigned held; (held = std::popcount(*word)) < n; ++word) n -= held;
    uint64_t rest = *word;
    while (--n != 0) rest &= rest - 1;
    return static_cast<unsigned>(word - mStorage.data()) * 64 + std::countr_zero(rest) + 1;
}

unsigned Bits::CountBits_1() const { return CountBits_1_Aligned_by_4(Bytes(), get_ByteLength()); }

unsigned Bits::CountInRange(unsigned from, unsigned to) const {
    to = std::min(to, mMaximum);
    if (from == 0 || from > to) return 0;
    ByteRange const range(from, to);
    // The edge bytes are masked and looked up, and the whole bytes between are counted in bulk.
    // For a range within one byte the last mask is 0 and adds nothing.
    return sBitsCount[Bytes()[range.first] & range.firstMask] + sBitsCount[Bytes()[range.last] & range.lastMask] +
           simd::CountBits(Bytes() + range.first + 1, range.Inner());
}

void Bits::get_NonZeroBounds(unsigned& first, unsigned& last) const {
    // The index counts 32-bit words while the storage is read in 64-bit ones, so an odd index
    // selects the upper half.
    auto const isZero = [this](unsigned index) {
        return static_cast<uint32_t>(get_Words()[index / 2] >> index % 2 * 32) == 0;
    };
    unsigned end = get_ByteLength() / 4;
    first = 0;
    while (first < end && isZero(first)) ++first;
    while (end > first && isZero(end - 1)) --end;
    // Both bounds are inclusive. If there are words but no members, `first` stops at the word
    // count and `last` is one below it.
    last = end - 1;
}

unsigned Bits::get_BinaryRepresentationByteLength() const { return sizeof(BinaryHeader) + get_ByteLength(); }

void Bits::ToBinaryRepresentation(char* out) const {
    BinaryHeader const header{get_ByteLength(), mMaximum};
    std::memcpy(out, &header, sizeof header);
    details::CopyBytes(out + sizeof header, Bytes(), get_ByteLength());
}

void Bits::FromBinaryRepresentation(char const* in) {
    BinaryHeader header;
    std::memcpy(&header, in, sizeof header);
    // The length comes from the header itself, so the caller must provide that many bytes after
    // it.
    std::span const bytes(reinterpret_cast<uint8_t const*>(in + sizeof header), header.byteLength);
    Bits(bytes, header.maximum, header.byteLength).swap(*this);
}

unsigned CountBits_1_Aligned_by_4(unsigned char const* bytes, unsigned length) {
    // The chunk size is a multiple of 4, so each chunk keeps the alignment of the whole.
    constexpr size_t kChunkBytes = 1'024'000;
    if (length <= kChunkBytes) return CountBits_1_Aligned_by_4_alg(bytes, length);
    // Chunks may finish on different threads, so their sums are added atomically.
    std::atomic<unsigned> count = 0;
    details::ForEachChunk(length, kChunkBytes,
                          [&](size_t offset, size_t n) { count += CountBits_1_Aligned_by_4_alg(bytes + offset, n); });
    return count;
}

unsigned CountBits_1_Aligned_by_4_alg(unsigned char const* bytes, unsigned length) {
    return static_cast<unsigned>(simd::CountBits(bytes, length));
}

}  // namespace qmx
