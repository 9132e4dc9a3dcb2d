/*
 * Checks union, intersection, difference and symmetric difference between bit sets and arrays
 * against multisets that count how often an identifier occurs. Each operation has a form that
 * returns a new set and one that changes its left operand, and one table drives both through the
 * same expectations. The remaining tests fix the special cases: null operands, a set combined with
 * itself, results that are null instead of empty, repeats, and equality.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <random>
#include <set>

#include "QMX/publ/Sets/BitSet_01.h"
#include "QMX/publ/Sets/NewBitSet.h"
#include "tests/QMX/Sets/sample_sets.h"

namespace qmx::test {
namespace {

using Model = std::multiset<unsigned>;

struct Operation {
    char const* name;
    smart_ptr<I_Set> (I_Set::*plain)(smart_ptr<I_Set const>) const;
    void (I_Set::*inPlace)(smart_ptr<I_Set const>);
    /// How often the result holds an identifier that the operands hold so often.
    int (*repeats)(int, int);
};

// For an identifier held three times on the left and once on the right, the rows give 3, 1, 2 and
// 2.
constexpr Operation kOperations[]{
    {"union", &I_Set::Union, &I_Set::UnionInPlace, [](int a, int b) { return std::max(a, b); }},
    {"intersection", &I_Set::Intersection, &I_Set::IntersectionInPlace, [](int a, int b) { return std::min(a, b); }},
    {"difference", &I_Set::Difference, &I_Set::DifferenceInPlace, [](int a, int b) { return std::max(a - b, 0); }},
    {"symmetric", &I_Set::SymmetricDifference, &I_Set::SymmetricDifferenceInPlace,
     [](int a, int b) { return std::abs(a - b); }},
};

Ids Expected(Operation const& operation, Model const& a, Model const& b, unsigned maximum) {
    Ids ids;
    // Visits identifiers in ascending order, so results are expected sorted, and leaves out those
    // above the maximum, as a bit set would.
    for (unsigned id = 1; id <= maximum; ++id) ids.insert(ids.end(), operation.repeats(a.count(id), b.count(id)), id);
    return ids;
}

void ExpectHolds(smart_ptr<I_Set> const& set, SET_KIND kind, Ids const& ids) {
    EXPECT_EQ(Members(set), ids);
    // Null has no kind or iterator to check; its contents were already compared with the expected
    // ones above.
    if (!set) return;
    EXPECT_EQ(set->get_Kind(), kind);
    EXPECT_EQ(set->get_Count(), ids.size());
    Ids backwards;
    auto const iterator = set->MakeNewIterator();
    for (bool found = iterator->Last(); found; found = iterator->Prev())
        backwards.insert(backwards.begin(), **iterator);
    EXPECT_EQ(backwards, ids);
}

// A recipe for a set. Each call to Make builds a fresh one, so a change in place cannot affect
// later operations.
struct Operand {
    SET_KIND kind;
    unsigned maximum;
    Ids ids;

    // The conversion gives both branches of the conditional a common type.
    smart_ptr<I_Set> Make() const { return kind == kBitSet ? smart_ptr<I_Set>(BitsOf(maximum, ids)) : ArrayOf(ids); }
    Model AsModel() const { return {ids.begin(), ids.end()}; }
};

Operand RandomOperand(std::mt19937& random, SET_KIND kind, bool withRepeats) {
    // Includes both sides of the sizes at which a bit set needs another word, such as 24 and 25 or
    // 56 and 57.
    constexpr unsigned kMaxima[]{1, 23, 24, 25, 31, 32, 33, 56, 57, 64, 65, 255, 256, 257};
    Operand operand{kind, kMaxima[random() % std::size(kMaxima)], {}};
    // Compared with a random value from 0 to 3: density 0 leaves the operand empty, and 4 takes
    // every identifier up to the maximum.
    unsigned const density = random() % 5;
    for (unsigned id = 1; id <= operand.maximum; ++id)
        if (random() % 4 < density) operand.ids.insert(operand.ids.end(), withRepeats ? 1 + random() % 3 : 1, id);
    // Arrays therefore start unsorted, and the operations have to cope with that.
    std::ranges::shuffle(operand.ids, random);
    return operand;
}

TEST(SetAlgebra, AgreesWithMultisetsForEveryPairOfKinds) {
    std::mt19937 random(1);
    for (int round = 0; round < 400; ++round) {
        // The two lowest bits of the round number run through all four pairings, 100 rounds each.
        SET_KIND const leftKind = round & 1 ? kBitSet : kArraySet;
        SET_KIND const rightKind = round & 2 ? kBitSet : kArraySet;
        // Repeats are limited to pairs of arrays, because a bit set holds an identifier once and
        // the multiset counts would not match.
        bool const withRepeats = leftKind == kArraySet && rightKind == kArraySet;
        Operand const a = RandomOperand(random, leftKind, withRepeats);
        Operand const b = RandomOperand(random, rightKind, withRepeats);

        // A bit set drops what lies above its maximum, which only a new set made of two bit sets raises.
        unsigned const both = std::max(a.maximum, b.maximum);
        // With bit sets of maximum 24 on the left and 65 on the right, a new set reaches 65 while
        // the changed left one stays at 24. An array on the left has no such limit.
        unsigned const inPlaceLimit = leftKind == kBitSet ? a.maximum : both;
        unsigned const plainLimit = rightKind == kBitSet ? both : inPlaceLimit;
        for (Operation const& operation : kOperations) {
            SCOPED_TRACE(testing::Message() << operation.name << " in round " << round);
            auto const left = a.Make();
            // The new set is made first, since the call after it alters the left operand that both
            // share.
            ExpectHolds((*left.*operation.plain)(b.Make()), leftKind,
                        Expected(operation, a.AsModel(), b.AsModel(), plainLimit));
            (*left.*operation.inPlace)(b.Make());
            ExpectHolds(left, leftKind, Expected(operation, a.AsModel(), b.AsModel(), inPlaceLimit));
        }
    }
}

TEST(SetAlgebra, TakesANullOperandAsEmptyAndASetAsItsOwnOperand) {
    for (SET_KIND kind : {kBitSet, kArraySet}) {
        Operand const a{kind, 40, {2, 9, 33}};
        for (Operation const& operation : kOperations) {
            for (bool self : {false, true}) {
                SCOPED_TRACE(testing::Message() << operation.name << " of kind " << kind << ", self " << self);
                auto const set = a.Make();
                auto const other = self ? set : nullptr;
                // Null is modelled as an empty multiset, and the set itself as two equal ones, so
                // its difference with itself must be empty.
                Ids const expected = Expected(operation, a.AsModel(), self ? a.AsModel() : Model(), a.maximum);
                auto const result = (*set.*operation.plain)(other);
                // The result is a separate object even where nothing changes, as in a union with
                // null.
                EXPECT_NE(result, set);
                ExpectHolds(result, kind, expected);
                (*set.*operation.inPlace)(other);
                ExpectHolds(set, kind, expected);
            }
        }
    }
}

TEST(SetAlgebra, IgnoresAnAllOrNoneOperand) {
    auto const all = make_smart<BitSet_01>(BitSet_01::kAllOnes, 5);
    for (SET_KIND kind : {kBitSet, kArraySet}) {
        for (Operation const& operation : kOperations) {
            auto const set = Operand{kind, 10, {2, 9}}.Make();
            // With such an operand the plain form answers null for every operation, and the form
            // in place changes nothing.
            EXPECT_FALSE((*set.*operation.plain)(all));
            (*set.*operation.inPlace)(all);
            EXPECT_EQ(Members(set), (Ids{2, 9})) << operation.name;
        }
    }
}

TEST(SetAlgebra, GivesNullForSomeEmptyResultsAndEmptySetsForOthers) {
    // Callers must allow for both outcomes: disjoint arrays give null here, but disjoint bit sets
    // further down give a set that is empty.
    EXPECT_FALSE(ArrayOf({1, 2})->Intersection(ArrayOf({3, 4})));
    EXPECT_FALSE(ArrayOf({})->Union(ArrayOf({})));
    EXPECT_FALSE(ArrayOf({1})->Intersection(BitsOf(8, {2})));
    EXPECT_FALSE(BitsOf(8, {})->SymmetricDifference(BitsOf(8, {})));
    // 9 lies above the maximum of 8 and is ignored, so nothing is left to hold.
    EXPECT_FALSE(BitsOf(8, {})->SymmetricDifference(ArrayOf({9})));
    EXPECT_FALSE(BitsOf(0, {})->Difference(BitsOf(8, {1})));
    EXPECT_FALSE(BitsOf(8, {1})->Intersection(nullptr));
    EXPECT_FALSE(ArraySet::MakeOperation(ArrayOf({1}), SetOperation{5}, nullptr));

    EXPECT_TRUE(BitsOf(8, {1})->Intersection(BitsOf(8, {2})));
    EXPECT_TRUE(ArrayOf({1})->Difference(BitsOf(8, {1})));
    EXPECT_EQ(Members(BitsOf(8, {1})->Difference(BitsOf(0, {}))), Ids{1});
    // The new set takes the larger maximum; with the smaller one, 10, the 999 would be lost.
    EXPECT_EQ(NewBitSet_As_Union_BitSet_BitSet(*BitsOf(10, {3}), *BitsOf(1000, {999}))->get_MaxValue(), 1000u);
}

TEST(SetAlgebra, LeavesOutSpareBytesOfABitSet) {
    auto const bits = BitsOf(1000, {3, 5});
    // Lowers the maximum but keeps the storage reserved for 1000. Results are sized from the
    // maximum, and 10 bits fit into one word of 4 bytes.
    bits->get_Bits().put_MaxValue(10);
    for (Operation const& operation : kOperations) {
        auto const result = (*bits.*operation.plain)(ArrayOf({5}));
        EXPECT_EQ(dynamic_cast<BitSet const&>(*result).get_Bits().get_ByteLength(), 4u) << operation.name;
    }
}

TEST(SetAlgebra, CollapsesRepeatsAgainstABitSetExceptWhenToggling) {
    // 5 and 500 come out once each. 500 is above the bit set's maximum but stays, because the
    // result is an array.
    EXPECT_EQ(Members(ArrayOf({500, 5, 500, 5})->Union(BitsOf(100, {7}))), (Ids{5, 7, 500}));
    EXPECT_EQ(Members(ArrayOf({5, 3, 5})->Intersection(BitsOf(100, {5}))), Ids{5});

    auto const bits = BitsOf(10, {4});
    // 6 goes on, 4 goes off and on again, and 0 and 11 fall outside 1 to 10, which leaves 4 and 6.
    auto const toggles = ArrayOf({6, 4, 4, 0, 11});
    bits->SymmetricDifferenceInPlace(toggles);
    EXPECT_EQ(Members(bits), (Ids{4, 6}));
    // The operand was sorted as a side effect, so its original order is gone after this call.
    EXPECT_TRUE(toggles->get_IsSorted());
}

TEST(SetAlgebra, EqualityIgnoresOrderButNotRepeatsOrMaxima) {
    struct Row {
        smart_ptr<I_Set> a, b;
        bool equal;
    };
    int number = 0;
    // Some unequal pairs have the same count, such as 1, 2 against 1, 1, so each identifier has to
    // be compared. Two bit sets differ if their maxima do, even with equal contents.
    for (auto const& [a, b, equal] : {
             Row{BitsOf(9, {1, 2, 3}), ArrayOf({3, 1, 2}), true},
             Row{BitsOf(9, {1, 2}), ArrayOf({1, 1}), false},
             Row{BitsOf(9, {1, 2}), ArrayOf({1, 10}), false},
             Row{BitsOf(9, {}), ArrayOf({}), true},
             Row{BitsOf(9, {1}), BitsOf(10, {1}), false},
             Row{BitsOf(9, {1}), BitsOf(9, {2}), false},
             Row{ArrayOf({2, 1, 2}), ArrayOf({2, 2, 1}), true},
             Row{ArrayOf({2, 1, 2}), ArrayOf({1, 1, 2}), false},
         }) {
        Ids const order = Members(b);
        EXPECT_EQ(a->IsEqual(b), equal) << "row " << ++number;
        EXPECT_EQ(b->IsEqual(a), equal) << "row " << number;
        // Comparing in both directions must leave the items of b in the order they had before.
        EXPECT_EQ(Members(b), order);
        EXPECT_FALSE(a->IsEqual(nullptr));
    }
}

}  // namespace
}  // namespace qmx::test
