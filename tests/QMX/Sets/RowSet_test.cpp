/*
 * Tests the selection object that wraps an optional set and forwards queries, changes and algebra
 * to it. Its rules differ from those of the bare sets: algebra yields an empty selection where a
 * bare set may yield null, and equality disregards maxima. The packet form is checked item by
 * item, both for faithful copies and for malformed input. A long random run then compares
 * selections of several kinds with a simple model.
 */
#include "QMX/publ/Sets/RowSet.h"

#include <bitset>
#include <random>

#include "QMX/publ/Sets/BitSet_01.h"
#include "tests/QMX/Sets/sample_sets.h"
#include "tests/support/qmx/MemoryPacket.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using Items = std::deque<MemoryPacket::Item>;

// Gives the raw memory of the identifiers as a string, four bytes each, which is how a packet
// holds a block.
std::string Words(Ids const& words) { return {reinterpret_cast<char const*>(words.data()), 4 * words.size()}; }

Items Sent(RowSet const& rows) {
    MemoryPacket packet;
    // Starts from a count that is not zero to show that the selection adds exactly one value,
    // however many items it writes.
    packet.put_ValueCount(7);
    rows.To(&packet, false);
    EXPECT_EQ(packet.get_ValueCount(), 8u);
    return packet.items;
}

void Receive(RowSet& rows, Items items) {
    MemoryPacket packet;
    packet.items = std::move(items);
    rows.From(&packet, false);
    // Anything left over would be taken for the start of the next value, so reading must consume
    // every item.
    EXPECT_TRUE(packet.items.empty());
}

TEST(RowSet, SurvivesBeingSentAndRelayed) {
    struct Row {
        smart_ptr<I_Set> set;
        Items items;
    };
    // The first item tells the kind: 0 nothing, 1 bits, 2 array. Bits go on with byte length,
    // words and maximum. An array goes on with reserved bytes, used bytes, identifiers and sorted
    // flag, so two items in the usual 100 places give 400 and 8. An empty form stops after its
    // zero length.
    for (auto const& [set, items] : {
             Row{nullptr, {0u}},
             Row{BitsOf(0, {}), {1u, 0u}},
             Row{BitsOf(100, {1, 100}), {1u, 16u, Words({1, 0, 0, 8}), 100u}},
             Row{ArrayOf({}), {2u, 0u}},
             Row{make_smart<ArraySet>(5), {2u, 20u, 0u}},
             Row{ArrayOf({3, 9}), {2u, 400u, 8u, Words({3, 9}), true}},
             Row{ArrayOf({9, 3}), {2u, 400u, 8u, Words({9, 3}), false}},
         }) {
        RowSet const original(set);
        EXPECT_EQ(Sent(original), items);
        // Starts with an unrelated identifier, so contents that were not replaced would show.
        RowSet relayed(ArrayOf({77}));
        Receive(relayed, items);
        // A second trip proves that what was received can itself be sent on.
        Receive(relayed, Sent(relayed));
        EXPECT_EQ(relayed.get_Kind(), original.get_Kind());
        EXPECT_EQ(relayed.get_IsSorted(), original.get_IsSorted());
        EXPECT_EQ(Members(&relayed), Members(set));
        // A comparison with null is false, even for a selection that wraps nothing.
        EXPECT_EQ(relayed.IsEqual(set), static_cast<bool>(set));
    }
}

TEST(RowSet, RefusesCutAndLyingPacketsAndStaysAsItWas) {
    int number = 0;
    // In order: no maximum; a maximum of 33 for 32 bits; a claimed length far beyond the data;
    // more bytes used than reserved; 6 bytes, which is no whole number of identifiers; and a block
    // shorter than announced.
    for (Items const& items : {
             Items{1u, 4u, Words({1})},
             Items{1u, 4u, Words({1}), 33u},
             Items{1u, 1u << 29, Words({1}), 8u},
             Items{2u, 4u, 8u, Words({1, 2}), true},
             Items{2u, 8u, 6u, Words({1, 2}), true},
             Items{2u, 8u, 8u, Words({1})},
         }) {
        RowSet rows(ArrayOf({77}));
        EXPECT_ANY_THROW(Receive(rows, items)) << "row " << ++number;
        // The old contents must survive a failure halfway through.
        EXPECT_EQ(Members(&rows), Ids{77});
    }
}

TEST(RowSet, TrustsNeitherPaddingBitsNorASortedFlag) {
    RowSet rows;
    // All 32 bits of the word are set but the maximum is 3, so three identifiers count.
    Receive(rows, {1u, 4u, Words({0xFFFFFFFF}), 3u});
    EXPECT_EQ(rows.get_Count(), 3u);
    // The items descend although the flag says sorted. A search by halving that relied on the flag
    // could miss the 1.
    Receive(rows, {2u, 12u, 12u, Words({9, 3, 1}), true});
    EXPECT_TRUE(rows.Include(1));
}

TEST(RowSet, CannotSendAnAllOrNoneSet) {
    // The packet form has no kind for this set, so sending it throws.
    EXPECT_THROW(Sent(RowSet(make_smart<BitSet_01>(BitSet_01::kAllOnes, 3))), xInternalError);
}

TEST(RowSet, AroundNothingIsEmptyUntilSomethingIsAdded) {
    auto const rows = make_smart<RowSet>();
    EXPECT_TRUE(rows->get_IsEmpty());
    EXPECT_EQ((*rows)(1), 0u);
    // There is no iterator for a selection without a set, so callers must check for null before
    // walking it.
    EXPECT_FALSE(rows->MakeNewIterator() || toArraySet(rows));
    EXPECT_EQ(rows->Clone(true)->get_Kind(), kUnknownSet);
    // The first addition creates the set that was absent until then.
    rows->Append(3);
    EXPECT_EQ(Members(rows), Ids{3});
}

TEST(RowSet, NeverTurnsNothingIntoANullSelectionWhichWouldMeanAllRecords) {
    auto const array = MakeNewRowSet(ArrayOf({5}));
    auto const bits = MakeNewRowSet(BitsOf(9, {1, 2}));
    // Each entry arrives at nothing by another route, such as a null argument, operands without a
    // common identifier, or a selection combined with itself.
    for (auto const& nothing : {MakeNewRowSet(nullptr), array->Intersection(bits), bits->Intersection(nullptr),
                                array->Difference(array), bits->SymmetricDifference(bits), RowSet().Union(nullptr),
                                MakeNewRowSet(Intersection(ArrayOf({1}), ArrayOf({2})))}) {
        ASSERT_TRUE(nothing);
        EXPECT_TRUE(nothing->get_IsEmpty());
    }
}

TEST(RowSet, CombinesIntoTheKindOfTheLeftOperand) {
    auto const array = MakeNewRowSet(ArrayOf({5, 1}));
    auto const bits = MakeNewRowSet(BitsOf(9, {1, 2}));
    // The left operand starts out as 5, 1, yet the union is ascending and holds the shared 1 once.
    EXPECT_EQ(Members(toArraySet(array->Union(bits))), (Ids{1, 2, 5}));
    EXPECT_EQ(Members(toBitSet(bits->SymmetricDifference(array))), (Ids{2, 5}));
    auto const firstFour = MakeNewRowSet(make_smart<BitSet_01>(BitSet_01::kAllOnes, 4));
    EXPECT_EQ(Members(array->Difference(firstFour)), Ids{5});
    // The full set 1 to 4 loses 1; the 5 lies outside and has no effect.
    EXPECT_EQ(Members(firstFour->Difference(array)), (Ids{2, 3, 4}));
}

TEST(RowSet, HasSubsetsAndEqualsOfEveryKind) {
    for (auto const& set : {smart_ptr<I_Set>(BitsOf(9, {2, 4, 8})), smart_ptr<I_Set>(ArrayOf({2, 4, 8}))}) {
        RowSet const rows(set);
        // An end position past the last item is clipped: positions 2 to 9 of three items give the
        // second and the third.
        EXPECT_EQ(Members(rows.Subset(2, 9)), (Ids{4, 8}));
        EXPECT_EQ(Members(rows.Subset(1, 2)), (Ids{2, 4}));
        // A maximum of 900 against 9 does not matter here, although two bare bit sets with
        // different maxima are unequal.
        EXPECT_TRUE(rows.IsEqual(BitsOf(900, {2, 4, 8})) && rows.IsEqual(ArrayOf({4, 2, 8})));
        EXPECT_FALSE(rows.IsEqual(BitsOf(900, {2, 4, 800})) || rows.IsEqual(BitsOf(8, {2, 4})));
    }
}

/// Random steps on selections of every kind, each beside a plain set of what it must hold.
TEST(RowSet, HoldsWhatAPlainSetWouldAndLeavesTheOtherOperandInItsOrder) {
    struct Operation {
        smart_ptr<I_RowSet> (I_RowSet::*plain)(smart_ptr<I_RowSet const>) const;
        void (I_RowSet::*inPlace)(smart_ptr<I_RowSet const>);
        // Decides for a single identifier whether the result has it, given whether each operand
        // has it.
        bool (*holds)(bool, bool);
    };
    constexpr Operation kOperations[]{
        {&I_RowSet::Union, &I_RowSet::UnionInPlace, [](bool a, bool b) { return a || b; }},
        {&I_RowSet::Intersection, &I_RowSet::IntersectionInPlace, [](bool a, bool b) { return a && b; }},
        {&I_RowSet::Difference, &I_RowSet::DifferenceInPlace, [](bool a, bool b) { return a && !b; }},
        {&I_RowSet::SymmetricDifference, &I_RowSet::SymmetricDifferenceInPlace, [](bool a, bool b) { return a != b; }},
    };
    constexpr unsigned kLargest = 90;
    using Model = std::bitset<kLargest + 1>;

    std::mt19937 random(1);
    for (int round = 0; round < 500; ++round) {
        // Four beginnings for an empty selection: nothing wrapped, made from null, an empty array
        // and an empty bit set with a maximum of 5.
        std::pair<smart_ptr<I_RowSet>, Model> kept[]{{make_smart<RowSet>(), {}},
                                                     {MakeNewRowSet(nullptr), {}},
                                                     {MakeNewRowSet(ArrayOf({})), {}},
                                                     {MakeNewRowSet(BitsOf(5, {})), {}}};
        for (int step = 0; step < 40; ++step) {
            auto& [rows, model] = kept[random() % std::size(kept)];
            // May pick the same entry again, so a selection also gets combined with itself.
            auto const& [other, otherModel] = kept[random() % std::size(kept)];
            // Three times out of four the identifier is at most 9, which makes repeats and
            // overlaps frequent. The rest go up to 90, far above the small bit set's maximum.
            unsigned const id = 1 + random() % (random() % 4 == 0 ? kLargest : 9);
            Ids const order = Members(other);
            unsigned const action = random() % 8;
            if (action < 4) {
                rows->Append(id);
                model.set(id);
            } else if (action == 4) {
                rows->Remove(id);
                model.reset(id);
            } else {
                Operation const& operation = kOperations[random() % std::size(kOperations)];
                // Worked out in a separate model because both operands may refer to the same one.
                Model expected;
                for (unsigned i = 1; i <= kLargest; ++i) expected[i] = operation.holds(model[i], otherModel[i]);
                smart_ptr<I_RowSet> const result = (*rows.*operation.plain)(other);
                // Combining must not sort the other operand behind its owner's back.
                EXPECT_EQ(Members(other), order);
                if (action == 5) {
                    rows = result;
                } else {
                    (*rows.*operation.inPlace)(other);
                    // When both are the same object its contents change, so the old order is no
                    // longer required.
                    EXPECT_TRUE(rows == other || Members(other) == order);
                    // An empty result is excused because it may wrap no set, and comparing with
                    // null is false.
                    EXPECT_TRUE(rows->IsEqual(result->get_Set()) || expected.none());
                }
                model = expected;
            }
            Model held;
            // Appending can store an identifier twice, so the contents are reduced to a plain set
            // before comparing.
            for (unsigned held_id : Members(rows)) held.set(held_id);
            // Stops at the first mismatch, as later steps build on this state.
            ASSERT_EQ(held, model) << "round " << round << ", step " << step;
        }
    }
}

TEST(RowSet, CopiesShareTheSetAndClonesDoNot) {
    auto const rows = make_smart<RowSet>(ArrayOf({2}));
    auto const copy = make_smart<RowSet>(*rows);
    auto const clone = rows->Clone(true);
    unsigned const run[]{7, 8};
    // With false the items are read backwards from the given pointer, so 8 and then 7 are added.
    // The copy sees them too, because it wraps the same set.
    AppendItems(rows->get_Set(), run + 1, 2, false);
    // Both selections wrap one set, so it is appended to itself: 2, 8, 7 becomes 2, 8, 7, 2, 8, 7.
    Append(rows, copy);
    Append(rows, MakeNewRowSet(BitsOf(9, {9})));
    EXPECT_EQ(Members(copy), (Ids{2, 8, 7, 2, 8, 7, 9}));
    // Sorting happens in the shared set and therefore changes the order the copy shows. The clone
    // has its own set and still holds just 2.
    rows->EnsureSortedSetForRead();
    EXPECT_EQ(Members(copy), (Ids{2, 2, 7, 7, 8, 8, 9}));
    EXPECT_EQ(Members(clone), Ids{2});
}

}  // namespace
}  // namespace qmx::test
