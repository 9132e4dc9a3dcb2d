/*
 * Covers the compact set that stands for every identifier from 1 to a maximum, or for none. It
 * must answer queries, comparisons and algebra as an ordinary set would, while changing calls
 * throw.
 */
#include "QMX/publ/Sets/BitSet_01.h"

#include "QMX/publ/Sets/NewBitSet.h"
#include "tests/QMX/Sets/sample_sets.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

smart_ptr<BitSet_01> All(unsigned maximum) { return make_smart<BitSet_01>(BitSet_01::kAllOnes, maximum); }
smart_ptr<BitSet_01> None(unsigned maximum) { return make_smart<BitSet_01>(BitSet_01::kAllZeros, maximum); }

TEST(BitSet_01, HoldsAllIdentifiersOrNone) {
    EXPECT_EQ(Members(All(3)), (Ids{1, 2, 3}));
    // The range is clipped at the maximum: 5 to 10 are six identifiers.
    EXPECT_EQ(All(10)->CountInRange(5, 20), 6u);
    EXPECT_FALSE(All(10)->Include(0) || All(10)->Include(11) || All(10)->MakeNewIterator()->GoTo(0));
    // Two ways to be empty: all ones with a maximum of 0, and all zeros with room for ten.
    for (auto const& empty : {All(0), None(10)}) {
        auto const iterator = empty->MakeNewIterator();
        EXPECT_TRUE(empty->get_IsEmpty());
        EXPECT_EQ(empty->CountInRange(1, 5), 0u);
        EXPECT_FALSE(iterator->First() || iterator->Last() || iterator->GoTo(1));
    }
}

TEST(BitSet_01, ComparesAndCombinesAsABitSetWould) {
    EXPECT_TRUE(All(2)->IsEqual(BitsOf(2, {1, 2})) && All(2)->IsEqual(ArrayOf({2, 1})) && All(2)->IsEqual(All(2)));
    // The first two operands also hold two items each, so comparing counts alone would not tell
    // them apart.
    EXPECT_FALSE(All(2)->IsEqual(BitsOf(3, {2, 3})) || All(2)->IsEqual(ArrayOf({1, 1})) || All(2)->IsEqual(None(2)));

    EXPECT_EQ(Members(All(4)->Difference(BitsOf(9, {2, 9}))), (Ids{1, 3, 4}));
    // With the operands swapped, 9 remains because the full set ends at 4.
    EXPECT_EQ(Members(NewBitSet_As_Difference_BitSet_BitSet01(*BitsOf(9, {2, 9}), *All(4))), Ids{9});
    EXPECT_EQ(Members(All(4)->Intersection(ArrayOf({9, 2}))), Ids{2});
    EXPECT_EQ(Members(None(4)->Union(ArrayOf({3}))), Ids{3});
    EXPECT_EQ(All(4)->Union(nullptr)->get_Kind(), kBitSet_01);
    // The union of two such sets is null, whereas a null operand above leaves the kind unchanged.
    EXPECT_FALSE(All(4)->Union(All(4)));
}

TEST(BitSet_01, RefusesEveryChange) {
    // Each change must fail with this one code, even a union with null that would add nothing.
    auto const refuses = ThrowsCode<xInternalError>(kErrNotImplemented);
    EXPECT_THAT([] { All(3)->Append(1); }, refuses);
    EXPECT_THAT([] { All(3)->Remove(1); }, refuses);
    EXPECT_THAT([] { All(3)->Sort(); }, refuses);
    EXPECT_THAT([] { All(3)->UnionInPlace(nullptr); }, refuses);
}

}  // namespace
}  // namespace qmx::test
