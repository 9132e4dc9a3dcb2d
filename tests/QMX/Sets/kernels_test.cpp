/*
 * Runs the set kernels over buffers of many lengths and compares what they write, count or return
 * with values worked out one element at a time. A checking template per family of kernels prepares
 * the input, calls the kernel and, for the bit and aggregate kernels, the plain loop as well; the
 * tests mostly just list the kernels to pass in. Data is handed over from index 1, or byte 1 for
 * columns, of a buffer with one extra leading element. The loops start at length 0, so empty input
 * is part of the contract too.
 */
#include <cmath>
#include <random>

#include <gmock/gmock.h>

#include "QMX/publ/Sets/Kernels/aggregates.h"
#include "QMX/publ/Sets/Kernels/filters.h"
#include "QMX/publ/Sets/Kernels/plain_loops.h"
#include "QMX/publ/Sets/Kernels/simd.h"
#include "tests/QMX/Sets/sample_sets.h"

// Each kernel, which uses vectors where the processor has them, and its plain loop are held against the obvious loop.

namespace qmx::simd {
namespace {

using test::Ids;
using Bytes = std::vector<uint8_t>;
using plain::Fold;

// For blocks of 8, 16, 32 or 64 elements, the lengths from 0 to 70 include a whole block with
// nothing left over and one with a remainder, such as 64 and 65.
constexpr uint32_t kLongest = 70;

/// `n` values that start at index 1, off the alignment of a vector, and end with the allocation.
template <class T>
std::vector<T> RandomValues(uint32_t n) {
    // There is one generator per element type, and it runs on between calls. Two buffers made one
    // after the other therefore differ, while the fixed seed makes the same sequence of calls
    // repeatable.
    static std::mt19937_64 random(3);
    std::vector<T> values(n + 1);
    // Casting through int16_t also bounds the floating values: 70 of them add up to at most 70 *
    // 32768 = 2293760, which even a float holds exactly.
    for (T& value : values) {
        // Floating values are whole, so that every order of adding them gives the same sum.
        value = std::is_floating_point_v<T> ? static_cast<T>(static_cast<int16_t>(random())) : static_cast<T>(random());
    }
    return values;
}

// `combine` works on int because bytes are promoted. Storing its result in a byte drops the high
// bits that `~b` sets: 0b1100 & ~0b1010 leaves 0b0100.
template <SetOperation operation>
void CheckBitKernel(void (*kernel)(uint8_t*&, uint8_t const*&, uint32_t), int (*combine)(int, int)) {
    for (uint32_t n = 0; n <= kLongest; ++n) {
        Bytes const source = RandomValues<uint8_t>(n);
        // The three buffers begin as copies of the same random bytes, since the operations work in
        // place and overwrite their first operand.
        Bytes fast = RandomValues<uint8_t>(n), slow = fast, expected = fast;
        for (uint32_t i = 1; i <= n; ++i) expected[i] = combine(expected[i], source[i]);

        uint8_t* to = fast.data() + 1;
        uint8_t const* from = source.data() + 1;
        // The plain loop has to run first: the kernel takes `from` by reference and moves it to
        // the end of the source.
        plain::combine<operation>(slow.data() + 1, from, n);
        kernel(to, from, n);
        // Whole vectors are compared, index 0 included, so a write just before the data is noticed
        // as well.
        EXPECT_EQ(fast, expected) << n;
        EXPECT_EQ(slow, expected) << n;
        // The kernel must leave both pointers just past the last byte, so that a caller can carry
        // on from there.
        EXPECT_TRUE(to == fast.data() + 1 + n && from == source.data() + 1 + n);
    }
}

TEST(Kernels, CombineAndCountBits) {
    CheckBitKernel<SetOperation::kUnion>(BitOr, [](int a, int b) { return a | b; });
    CheckBitKernel<SetOperation::kIntersection>(BitAnd, [](int a, int b) { return a & b; });
    CheckBitKernel<SetOperation::kDifference>(BitAndNot, [](int a, int b) { return a & ~b; });
    CheckBitKernel<SetOperation::kSymmetricDifference>(BitXor, [](int a, int b) { return a ^ b; });
    for (uint32_t n = 0; n <= kLongest; ++n) {
        Bytes const bytes = RandomValues<uint8_t>(n);
        uint64_t expected = 0;
        for (uint32_t i = 1; i <= n; ++i) expected += Bits::sBitsCount[bytes[i]];
        EXPECT_EQ(CountBits(bytes.data() + 1, n), expected);
        EXPECT_EQ(plain::count_bits(bytes.data() + 1, n), expected);
    }
}

TEST(Kernels, FillReverseInterleaveAndFindIdentifiers) {
    for (uint32_t n = 0; n <= kLongest; ++n) {
        SCOPED_TRACE(n);
        // The 9s make sure that the zeros expected in `items` later were written by
        // InterleaveRecIDs and were not there from the start.
        Ids run(n + 1), reversed(n + 1), items(2 * n + 1, 9), back(n + 1);
        SeqFill(run.data() + 1, 5, n);
        // The source pointer starts on the last identifier, run[n], and walks down while the
        // target walks up. After n steps it stands on run[0] and `left` has dropped to 0.
        uint32_t *to = reversed.data() + 1, *from = run.data() + n, left = n;
        ReverseCopy(to, from, left);
        EXPECT_TRUE(to == reversed.data() + 1 + n && from == run.data() && left == 0);
        // Each identifier becomes a pair of 0 and itself: 5, 6 turns into 0, 5, 0, 6. The inverse
        // picks the second of each pair.
        InterleaveRecIDs(items.data() + 1, run.data() + 1, n);
        DeinterleaveRecIDs(back.data() + 1, items.data() + 1, n);
        EXPECT_EQ(back, run);
        for (uint32_t i = 1; i <= n; ++i) {
            EXPECT_THAT((Ids{run[i], reversed[n + 1 - i], items[2 * i - 1], items[2 * i]}),
                        testing::ElementsAre(4 + i, 4 + i, 0, 4 + i));
            // Puts a second copy of the wanted identifier at the end, so the search must return
            // the first match. With n = 3 and i = 2 the range is 5, 6, 6 and the answer is
            // &back[2]. The last round, i = n, restores the original value.
            back.back() = 4 + i;
            EXPECT_EQ(FindItem(back.data() + 1, back.data() + 1 + n, 4 + i), &back[i]);
        }
        // run[0] holds 0 but lies just before the range, so a search that began too early would
        // find it.
        EXPECT_EQ(FindItem(run.data() + 1, run.data() + 1 + n, 0), nullptr);
    }
}

TEST(Kernels, TurnAGroupMapIntoMembers) {
    Ids words(19);
    words[0] = 1;
    words[1] = 0x80000000;
    words[17] = 0b110;
    words[18] = 1;
    // The set takes identifiers up to 576. Bit b of word w stands for 32 * w + b plus the start
    // given, so with start 1 the last bit of word 1 is 64 and the bits of word 17 are 546 and 547.
    // The bit in word 18 would be 577 and has to be dropped.
    auto const set = make_smart<BitSet>(32 * 18);
    AppendGroupMapPositions(words.data(), words.size(), 1, set.get());
    // Positions counted from this start exceed 32 bits. If they wrapped, bit 31 of word 1 would
    // come out as 62, which the expected members rule out.
    AppendGroupMapPositions(words.data(), words.size(), UINT32_MAX, set.get());
    EXPECT_EQ(test::Members(set), (Ids{1, 64, 546, 547}));
}

// Callers name only the fold and the block size; the other parameters are deduced from the
// kernel's signature. Integer sums are kept in uint64_t, where overflow wraps instead of being
// undefined, and are converted to Wide for the comparison.
template <Fold fold, size_t block, template <class> class Result, class Wide, class Source>
void CheckAggregate(Result<Wide> (*kernel)(Source const*, uint8_t const*, uint32_t)) {
    using Exact = std::conditional_t<fold == Fold::kSum && std::is_integral_v<Wide>, uint64_t, Wide>;
    using Limits = std::numeric_limits<Exact>;
    Exact const largest = Limits::has_infinity ? Limits::infinity() : Limits::max();
    Exact const smallest = Limits::has_infinity ? -Limits::infinity() : Limits::min();
    // The neutral value is also the expected result when no value is included, as with n below the
    // block size or a mask full of ones.
    Exact const neutral = fold == Fold::kSum ? 0 : fold == Fold::kMinimum ? largest : smallest;
    auto const step = [](Exact a, Exact b) {
        return fold == Fold::kSum ? a + b : fold == Fold::kMinimum ? std::min(a, b) : std::max(a, b);
    };

    for (uint32_t n = 0; n <= kLongest; ++n) {
        SCOPED_TRACE(testing::Message() << n << " values of " << typeid(Source).name());
        // Kernels handle whole blocks only and report how many values that was: n = 37 with blocks
        // of 16 gives 32.
        uint32_t const whole = n / block * block;
        auto const values = RandomValues<Source>(whole);
        // Lengths that end in 9 get a mask of ones, which excludes everything; the others get
        // random bits.
        Bytes const mask = n % 10 == 9 ? Bytes(whole / 8 + 1, 0xFF) : RandomValues<uint8_t>(whole / 8);
        Exact expected = neutral;
        uint32_t included = 0;
        for (uint32_t i = 0; i < whole; ++i) {
            // A set bit leaves its value out, and bits count from the lowest: value 10 belongs to
            // bit 2 of byte 1.
            if (mask[1 + i / 8] >> i % 8 & 1) continue;
            expected = step(expected, values[1 + i]);
            ++included;
        }

        // The kernel is told n, yet the buffers hold only `whole` values, so touching the
        // incomplete block would run past the allocation.
        auto const [value, processed, counted] = kernel(values.data() + 1, mask.data() + 1, n);
        EXPECT_EQ(std::tuple(value, processed, counted), std::tuple(static_cast<Wide>(expected), whole, included));
        // The plain version returns partial results, which still have to be folded together. The
        // order does not matter, because integer sums wrap and the floating sums are exact.
        auto const lanes = plain::fold_lanes<fold, Exact, block>(values.data() + 1, mask.data() + 1, whole);
        EXPECT_EQ(std::accumulate(lanes.begin(), lanes.end(), neutral, step), expected);
    }
}

template <Fold fold, size_t block>
void CheckAggregates(auto... kernels) {
    (CheckAggregate<fold, block>(kernels), ...);
}

// The block size belongs to each kernel's contract and does not follow from the element type
// alone: the float sum works in blocks of 16, the float minimum and maximum in blocks of 8.
TEST(Kernels, AggregateTheUnmaskedValuesOfWholeBlocks) {
    CheckAggregates<Fold::kSum, 16>(SumBatch_s16_to_s64, SumBatch_u16_to_u64, SumBatch_s32_to_s64, SumBatch_u32_to_u64,
                                    SumBatch_f32_to_f64);
    CheckAggregates<Fold::kSum, 8>(SumBatch_s64_to_s64, SumBatch_u64_to_u64, SumBatch_f64_to_f64);
    CheckAggregates<Fold::kMinimum, 16>(MinBatch_s16_to_s64, MinBatch_u16_to_u64, MinBatch_s32_to_s64,
                                        MinBatch_u32_to_u64);
    CheckAggregates<Fold::kMinimum, 8>(MinBatch_s64_to_s64, MinBatch_u64_to_u64, MinBatch_f32_to_f64,
                                       MinBatch_f64_to_f64);
    CheckAggregates<Fold::kMaximum, 16>(MaxBatch_s16_to_s64, MaxBatch_u16_to_u64, MaxBatch_s32_to_s64,
                                        MaxBatch_u32_to_u64);
    CheckAggregates<Fold::kMaximum, 8>(MaxBatch_s64_to_s64, MaxBatch_u64_to_u64, MaxBatch_f32_to_f64,
                                       MaxBatch_f64_to_f64);
}

TEST(Kernels, NeverTakeANaNForTheMinimumOrMaximum) {
    // NaN stands first, in the middle and last. Comparisons with NaN are false, so a fold that
    // started from the first value would never let go of it.
    double const values[]{NAN, 2, 3, 4, 1, NAN, 9, NAN};
    uint8_t const mask = 0;
    EXPECT_EQ(MinBatch_f64_to_f64(values, &mask, 8).value, 1);
    EXPECT_EQ(MaxBatch_f64_to_f64(values, &mask, 8).value, 9);
}

/// The values at which signed and unsigned comparisons turn, and their neighbours.
template <class T>
constexpr std::array<T, 6> kEdges{0, 1, T(T(-1) / 2), T(T(-1) / 2 + 1), T(-2), T(-1)};

/// Runs `scan(begin, end, firstId, filter, out)` over columns of edge values, with a filter that lacks one record.
template <class T>
void CheckFilter(std::initializer_list<uint32_t> lengths, auto scan, auto matches) {
    // Record 13 is the value at k = 3. It must be missing from the result even where its value
    // matches.
    constexpr uint32_t kFirstId = 10, kExcluded = 13;
    BitSet filter(kFirstId + kLongest);
    filter.get_Bits().SetAll();
    filter.Remove(kExcluded);
    for (uint32_t n : lengths) {
        // The extra leading byte puts wider values on odd addresses, which is why they are stored
        // with memcpy.
        Bytes column(1 + n * sizeof(T));
        // Both lists start with an entry, because a scan must append to `found` and keep what is
        // already there.
        Ids expected{1}, found{1};
        for (uint32_t k = 0; k < n; ++k) {
            // Adding k / 7 skips one edge after every seven records, k = 6 giving edge 0 and k = 7
            // edge 2, so the pattern does not simply repeat every six values.
            T const value = kEdges<T>[(k + k / 7) % kEdges<T>.size()];
            std::memcpy(&column[1 + k * sizeof(T)], &value, sizeof value);
            if (matches(value) && kFirstId + k != kExcluded) expected.push_back(kFirstId + k);
        }
        scan(column.data() + 1, column.data() + column.size(), kFirstId, &filter, found);
        ASSERT_EQ(found, expected) << n << " values of " << sizeof(T) << " bytes";
    }
}

template <class T>
void CheckEquality(auto equal, auto different) {
    for (uint32_t n = 0; n <= kLongest; ++n) {
        T const wanted = kEdges<T>[n % kEdges<T>.size()];
        // bind_front supplies the wanted value as first argument and leaves the five that
        // CheckFilter passes. The wanted value itself changes with n and returns to the first edge
        // after six lengths.
        CheckFilter<T>({n}, std::bind_front(equal, wanted), [=](T value) { return value == wanted; });
        CheckFilter<T>({n}, std::bind_front(different, wanted), [=](T value) { return value != wanted; });
    }
}

TEST(Kernels, FilterAColumnByEquality) {
    CheckEquality<uint8_t>(EvalBatch_Eq_8<false>, EvalBatch_Eq_8<true>);
    CheckEquality<uint16_t>(EvalBatch_Eq_16<false>, EvalBatch_Eq_16<true>);
    CheckEquality<uint32_t>(EvalBatch_Eq_32<false>, EvalBatch_Eq_32<true>);
}

/// `Number` tells the width of the column and whether it is signed.
template <class Number, bool lowInclusive, bool highInclusive>
void CheckRange(bool hasLow, bool hasHigh, Number low, Number high) {
    using T = std::make_unsigned_t<Number>;
    constexpr bool kSigned = std::is_signed_v<Number>;
    // The width of the column selects the kernel at compile time. The 8-bit one takes no
    // signedness argument, and only uint8_t is checked with it.
    auto const scan = [=](auto&&... column) {
        if constexpr (sizeof(T) == 1)
            EvalBatch_Range_8<lowInclusive, highInclusive>(hasLow, hasHigh, low, high, column...);
        if constexpr (sizeof(T) == 2)
            EvalBatch_Range_16<lowInclusive, highInclusive>(hasLow, hasHigh, kSigned, low, high, column...);
        if constexpr (sizeof(T) == 4)
            EvalBatch_Range_32<lowInclusive, highInclusive>(hasLow, hasHigh, kSigned, low, high, column...);
    };
    // CheckFilter hands over unsigned values; taking them as Number turns 65535 into -1 for
    // int16_t, so the comparison has the sign the kernel was told about.
    CheckFilter<T>({7, kLongest}, scan, [=](Number x) {
        return (!hasLow || (lowInclusive ? x >= low : x > low)) && (!hasHigh || (highInclusive ? x <= high : x < high));
    });
}

template <class Number>
void CheckRanges() {
    // The two bits of `present` switch the lower and the upper bound on, so 0 means no bound at
    // all. The pairs of edges include low > high, for which nothing may match.
    for (auto check : {CheckRange<Number, false, false>, CheckRange<Number, false, true>,
                       CheckRange<Number, true, false>, CheckRange<Number, true, true>})
        for (Number low : kEdges<std::make_unsigned_t<Number>>)
            for (Number high : kEdges<std::make_unsigned_t<Number>>)
                for (int present = 0; present < 4; ++present) check(present & 1, present & 2, low, high);
}

TEST(Kernels, FilterAColumnByRange) {
    CheckRanges<uint8_t>();
    CheckRanges<uint16_t>();
    CheckRanges<int16_t>();
    CheckRanges<uint32_t>();
    CheckRanges<int32_t>();
}

}  // namespace
}  // namespace qmx::simd
