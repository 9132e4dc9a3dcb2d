/*
 * Compares the raw bit array, its iterators and the set built on it with simple models. Bit
 * positions start at 1, while the storage consists of 32-bit words whose unused upper bits must
 * not leak into counts, walks or comparisons. Randomised range changes are followed step by step;
 * further tests cover storage sizes, the binary form, text input and parallel work when memory
 * runs out.
 */
#include <cstring>
#include <random>

#include "QMX/publ/Sets/BitsIterator.h"
#include "QMX/publ/Threads/ThreadPool.h"
#include "tests/QMX/Sets/sample_sets.h"
#include "tests/support/faults/fault.h"
#include "tests/support/qmx/ScopedHook.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

// One direction of travel: a call that finds the first match and one that finds the next, both
// false when nothing is left.
struct Moves {
    bool (BitsIterator_RO::*start)();
    bool (BitsIterator_RO::*step)();
};

Ids Walk(Bits const& bits, Moves moves = {&BitsIterator_RO::FirstBit_1, &BitsIterator_RO::NextBit_1}) {
    Ids positions;
    BitsIterator_RO iterator(bits);
    for (bool found = (iterator.*moves.start)(); found; found = (iterator.*moves.step)())
        positions.push_back(iterator.get_Position());
    return positions;
}

/// `model[n]` is bit n.
void ExpectSame(Bits const& bits, std::vector<bool> const& model) {
    using It = BitsIterator_RO;
    // Index 0 of the model is skipped because bit positions begin at 1.
    Ids ones, zeros;
    for (unsigned n = 1; n < model.size(); ++n) (model[n] ? ones : zeros).push_back(n);

    EXPECT_EQ(bits.get_Count(), ones.size());
    EXPECT_EQ(bits.CountBits_1(), ones.size());
    EXPECT_EQ(Walk(bits), ones);
    EXPECT_EQ(Walk(bits, {&It::FirstBit_0, &It::NextBit_0}), zeros);
    EXPECT_EQ(Walk(bits, {&It::LastBit_1, &It::PrevBit_1}), Ids(ones.rbegin(), ones.rend()));
    EXPECT_EQ(Walk(bits, {&It::LastBit_0, &It::PrevBit_0}), Ids(zeros.rbegin(), zeros.rend()));
    // Asks for one rank below and one above the valid ones as well; both must give 0.
    for (unsigned n = 0; n <= ones.size() + 1; ++n)
        EXPECT_EQ(bits.FindNth_1_Bit(n), n >= 1 && n <= ones.size() ? ones[n - 1] : 0);
}

TEST(Bits, FollowsAModelThroughRangeChangesAndInversions) {
    std::mt19937 random(2);
    // The sizes lie on and around byte and word borders, where masks for partial words go wrong
    // most easily.
    for (unsigned maximum : {0, 1, 8, 24, 32, 63, 64, 65, 300}) {
        Bits bits(maximum);
        std::vector<bool> model(maximum + 1);
        for (int step = 0; step < 60; ++step) {
            SCOPED_TRACE(testing::Message() << "maximum " << maximum << ", step " << step);
            // Bounds may exceed the maximum by up to five, and the start may lie behind the end,
            // which means an empty range.
            unsigned const from = 1 + random() % (maximum + 5);
            unsigned const to = 1 + random() % (maximum + 5);
            bool const value = random() % 2;
            unsigned before = 0;
            for (unsigned n = from; n <= std::min(to, maximum); ++n) {
                // Counts the ones in the range before they are overwritten, for the check that
                // precedes the real change.
                before += model[n];
                model[n] = value;
            }
            EXPECT_EQ(bits.CountInRange(from, to), before);
            value ? bits.SetBits(from, to) : bits.ClearBits(from, to);
            if (step % 7 == 0) {
                bits.Invert();
                // This flips the unused index 0 too, which does no harm because the comparison
                // starts at 1.
                model.flip();
            }
            ExpectSame(bits, model);
        }
    }
}

TEST(Bits, TakesABoundOfZeroAsOneExceptWhenCounting) {
    Bits bits(10);
    // The start 0 acts as 1, so bits 1 and 2 are set. Counting from 0 gives 0 all the same.
    bits.SetBits(0, 2);
    EXPECT_EQ(bits.CountInRange(0, 10), 0u);
    bits.ClearBits(0, 0);
    EXPECT_EQ(Walk(bits), Ids{2});
    bits.SetBits(1, 0);
    EXPECT_EQ(Walk(bits), Ids{2}) << "a range that ends before it starts is empty";
}

TEST(Bits, KeepsASpareWordAndTalliesItsStorage) {
    unsigned const before = Bits::sTotalSize;
    Bits bits;
    // Eight bits beyond the maximum must fit as well: 24 + 8 fill one 32-bit word, whereas 25 + 8
    // need a second one. A maximum of 0 takes no storage at all.
    for (auto [maximum, length] :
         {std::pair{1u, 4u}, {24, 4}, {25, 8}, {32, 8}, {56, 8}, {57, 12}, {1000, 128}, {0, 0}}) {
        bits.InitSelf(maximum);
        Bits copy(bits);
        // The moved-from copy gives up its storage, so two blocks are tallied and not three.
        Bits const moved(std::move(copy));
        EXPECT_EQ(moved.get_ByteLength(), length) << maximum;
        EXPECT_EQ(Bits::sTotalSize, before + 2 * length) << maximum;
    }
}

TEST(Bits, NeverCountsBitsAboveItsMaximum) {
    Bits longer(100);
    longer.SetAll();
    Bits bits(10);
    bits.SetAll();
    bits.ClearBit(1);
    EXPECT_EQ(bits.CountBits_1(), 9u);
    // Bits 2 to 10 meet ones and go out, and bit 1 comes on. Ones from 11 upwards in the longer
    // operand must not count.
    bits.SymmetricDifferenceInPlace(longer);
    EXPECT_EQ(bits.get_Count(), 1u);
    // Assignment keeps the maximum of 10 and drops the rest of the longer source.
    bits = longer;
    EXPECT_EQ(bits.get_Count(), 10u);
    bits.put_MaxValue(3);
    // Lowering to 3 discards the higher bits for good. Raising stops at 32, all that the single
    // word of storage can hold.
    bits.put_MaxValue(1000);
    EXPECT_EQ(bits.get_MaxValue(), 32u);
    EXPECT_EQ(Walk(bits), (Ids{1, 2, 3}));
}

TEST(Bits, IsSetFromTextAndReportsItsWordsInUse) {
    Bits bits(130);
    unsigned first = 0, last = 0;
    bits.get_NonZeroBounds(first, last);
    // With no bit set the first index is greater than the last: 5 and 4 for the five words of 130
    // bits.
    EXPECT_EQ(std::pair(first, last), std::pair(5u, 4u));
    bits.SetBit(33);
    bits.SetBit(128);
    bits.get_NonZeroBounds(first, last);
    // Word indexes start at 0: bit 33 opens word 1 and bit 128 closes word 3.
    EXPECT_EQ(std::pair(first, last), std::pair(1u, 3u));

    // Each character sets the bit at its place unless it is '0', so 'x' counts as one. Bits beyond
    // the text stay as they were.
    bits = "010x";
    EXPECT_EQ(Walk(bits), (Ids{2, 4, 33, 128}));
    // 12 is 1100 in binary, so its lowest one is the third bit, counted from 1.
    EXPECT_EQ(Bits::sFirstBitIndex[12], 3u);
}

TEST(Bits, StoresAndLoadsItsBinaryFormAndRefusesAnInconsistentOne) {
    Bits bits(100);
    bits.SetBit(1);
    bits.SetBit(100);
    std::array<uint32_t, 6> form;
    auto* const bytes = reinterpret_cast<char*>(form.data());
    ASSERT_EQ(bits.get_BinaryRepresentationByteLength(), sizeof form);
    bits.ToBinaryRepresentation(bytes);
    // Byte length, maximum, then four words. Bit 100 is the fourth bit of the last word, hence 8.
    EXPECT_THAT(form, testing::ElementsAre(16, 100, 1, 0, 0, 8));

    // Sets the bits above 100 in the last word, which loading has to ignore.
    form.back() |= ~0xFu;
    Bits loaded;
    loaded.FromBinaryRepresentation(bytes);
    EXPECT_TRUE(loaded.IsEqual(bits));

    // 100 bits need four words, so 0 and 12 bytes are too short, and 14 is not a whole number of
    // words. A refused load must leave the old contents in place.
    for (uint32_t length : {0, 12, 14}) {
        form.front() = length;
        EXPECT_THAT([&] { loaded.FromBinaryRepresentation(bytes); }, ThrowsCode<xInternalError>(kErrInternal))
            << length;
        EXPECT_TRUE(loaded.IsEqual(bits));
    }
}

TEST(BitSet, IsReadByPositionAndIgnoresForeignIdentifiers) {
    auto const set = BitsOf(12, {9, 0, 13});
    unsigned run[]{1, 12, 4};
    // Reads backwards from the second pointer and stops before the first, so 4 and 12 are added
    // but 1 is not.
    set->AppendSorted_321(run, run + 2);
    EXPECT_EQ(Members(set), (Ids{4, 9, 12}));
    // The reference must still read 4 after the next lookup, so two results may not share one
    // slot.
    unsigned const& first = (*set)(1);
    EXPECT_EQ((*set)(2), 9u);
    EXPECT_EQ(first, 4u);
    EXPECT_EQ((*set)(4), 0u);
    EXPECT_FALSE(set->Include(0) || set->Include(13));

    auto const iterator = set->MakeNewIterator();
    EXPECT_TRUE(iterator->GoTo(2));
    EXPECT_EQ(iterator->NextItem(), 12u);
    EXPECT_FALSE(iterator->GoTo(4));
    // After a failed jump the iterator stands on nothing and yields 0.
    EXPECT_EQ(**iterator, 0u);
}

TEST(Bits, LargeOnesCombineWithoutMemoryToShareTheWorkOut) {
    ThreadPool pool(1);
    // Declared after the pool, so the hook is undone before the pool it points to is destroyed.
    ScopedHook const installed(gpThreadPool, &pool);
    bool hasStruck = true;
    // Moves the failing allocation one further on each pass until the operation completes without
    // meeting the fault, so each allocation it makes gets its turn.
    for (size_t position = 1; hasStruck; ++position) {
        Bits bits(9'000'000), some(9'000'000);
        bits.SetAll();
        some.SetBits(5, 7);
        faults::fault fault(faults::resource::memory, position, faults::fault::duration::lasting);
        // The operands are allocated before the fault is active, so it hits the work of combining
        // alone. Bits 5 to 7 must remain however far that work got.
        fault.during([&] { bits.IntersectionInPlace(some); });
        EXPECT_EQ(bits.get_Count(), 3u) << position;
        hasStruck = fault.has_struck();
    }
}

}  // namespace
}  // namespace qmx::test
