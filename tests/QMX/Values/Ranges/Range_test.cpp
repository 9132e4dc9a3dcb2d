/*
 * Checks ranges with open, closed and infinite bounds, and the intersection and union of single
 * ranges and sorted arrays. R and Ranges build them from text and Text turns results back, with
 * "null" for no result. The central test needs no list of expected results: it turns ranges into
 * bit sets of sample points and compares the algebra with plain set operations. The remaining
 * tests fix what membership can't show, such as order, array positions, cost, ownership of bounds
 * and consistency.
 */
#include <bitset>

#include "QMX/publ/Values/Numbers/Value_Numeric.h"
#include "QMX/publ/Values/Ranges/RangeAlgebra.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

Const_I_Value_Ptr Long(int number) { return make_smart<Value_long>(number); }

/// From a text such as "[1, 5)" or "(-inf, 3]".
Const_Range_Ptr R(std::string const& text) {
    // An infinite bound is a null pointer, whatever its sign; its side in the text tells which end
    // it is. std::stoi skips the space after the comma.
    auto const bound = [](std::string const& part) { return part.ends_with("inf") ? nullptr : Long(std::stoi(part)); };
    std::size_t const comma = text.find(',');
    return MakeNewRange(text.front() == '[', bound(text.substr(1, comma - 1)),
                        bound(text.substr(comma + 1, text.size() - comma - 2)), text.back() == ']');
}

Const_ArrayOfRanges_Ptr Ranges(std::initializer_list<char const*> texts) {
    auto const array = make_smart<ArrayOfRanges>();
    // MakeNewRange gives a const range, so the array gets a copy of its own.
    for (char const* text : texts) array->AddItem(make_smart<Range>(*R(text)));
    return array;
}

std::string Text(Const_Range_Ptr const& range) { return range ? Utf8(range->get_String()) : "null"; }

std::string Text(ArrayOfRanges_Ptr const& ranges) {
    if (!ranges) return "null";
    std::string text;
    for (Range_Ptr const& range : *ranges) text += Text(range);
    return text;
}

/// Bounds are even, so that these points stand for every bound and every gap.
using Points = std::bitset<10>;

// With bounds 2, 4, 6 and 8, the odd points 1 to 9 stand for the gaps around them. A null range
// gives no points, so it compares as the empty set.
Points PointsOf(Const_Range_Ptr const& range) {
    Points points;
    for (int point = 1; range && point < 10; ++point) points[point] = range->DoesInclude(Long(point));
    return points;
}

// The mask keeps the first point of each unbroken run, and two runs mean a gap. Points 2, 3 and 5
// shifted by one are 3, 4 and 6, which leaves 2 and 5.
bool HasAGap(Points points) { return (points & ~(points << 1)).count() > 1; }

std::vector<Const_Range_Ptr> AllRangesThatHoldSomething() {
    std::vector<Const_Range_Ptr> ranges;
    for (std::string const left : {"(-inf", "[2", "(2", "[4", "(4", "[6", "(6", "[8", "(8"})
        for (std::string const right : {"2)", "2]", "4)", "4]", "6)", "6]", "8)", "8]", "+inf)"})
            if (Const_Range_Ptr const range = R(left + ", " + right); PointsOf(range).any()) ranges.push_back(range);
    return ranges;
}

TEST(RangeAlgebra, AgreesWithMembershipPointByPoint) {
    auto const ranges = AllRangesThatHoldSomething();
    // The nine left bounds start at points 1 to 9 and the nine right bounds end at points 1 to 9.
    // A range holds something when its start is not behind its end, which makes 9 * 10 / 2 = 45
    // pairs.
    ASSERT_EQ(ranges.size(), 45u);
    for (auto const& a : ranges) {
        for (auto const& b : ranges) {
            SCOPED_TRACE(Text(a) + Text(b));
            Points const both = PointsOf(a) & PointsOf(b), either = PointsOf(a) | PointsOf(b);
            Range_Ptr const common = DoIntersection(a, b), joined = DoUnion(a, b);
            ASSERT_EQ(PointsOf(common), both);
            // A union with a gap can't be one range, so DoUnion returns null for it.
            ASSERT_EQ(PointsOf(joined), HasAGap(either) ? Points() : either);
            ASSERT_EQ(static_cast<bool>(common), both.any());
            for (Range_Ptr const& result : {common, joined}) ASSERT_TRUE(!result || result->Invariant());
            ASSERT_EQ(a->IsEqual(b), PointsOf(a) == PointsOf(b));
        }
    }
}

// Both forms count as empty: infinite on both sides with closed brackets, and equal bounds that
// are both open. Intersecting with one gives null, and a union returns the other range even if it
// lies far away.
TEST(RangeAlgebra, TakesARangeThatHoldsNothingAsTheEmptySet) {
    for (char const* nothing : {"[-inf, +inf]", "(3, 3)"}) {
        EXPECT_EQ(Text(DoIntersection(R(nothing), R("[1, 5]"))), "null") << nothing;
        EXPECT_EQ(Text(DoUnion(R(nothing), R("[7, 8)"))), "[7, 8)") << nothing;
    }
}

TEST(RangeAlgebra, OrdersTwoRangesByTheirStart) {
    // A closed start comes before an open one at the same number, and with equal starts the longer
    // range comes first.
    for (auto [first, second, swapped] : {std::tuple{"(1, 5]", "[1, 3]", true},
                                          {"[1, 3]", "(1, 5]", false},
                                          {"[1, 3]", "[1, 5]", true},
                                          {"(-inf, 9]", "[1, 3]", false}}) {
        Const_Range_Ptr a = R(first), b = R(second);
        SwapRanges(&a, &b);
        EXPECT_EQ(Text(a), swapped ? second : first);
    }
}

TEST(RangeAlgebra, CombinesSortedArrays) {
    auto const first = Ranges({"[1, 2]", "[4, 6]", "[8, 9]", "[20, 21]"}), second = Ranges({"[0, 5]", "[7, 10]"});
    EXPECT_EQ(Text(DoIntersection(first, second)), "[1, 2][4, 5][8, 9]");
    EXPECT_EQ(Text(DoIntersection(second, first)), "[1, 2][4, 5][8, 9]");
    // The union joins the pairs that meet and does not merge the results: [1, 2] with [0, 5] gives
    // [0, 5], and [4, 6] with [0, 5] gives [0, 6]. [20, 21] meets nothing and is left out, so
    // arrays without any meeting pair give null.
    EXPECT_EQ(Text(DoUnion(first, second)), "[0, 5][0, 6][7, 10]");
    EXPECT_EQ(Text(DoUnion(first, Ranges({"[30, 31]"}))), "null");
}

TEST(RangeAlgebra, LeavesThePositionAtTheLastHit) {
    auto const array = Ranges({"[1, 2]", "[4, 6]", "[8, 9]", "[11, 12]"});
    unsigned position = 0;
    EXPECT_EQ(Text(DoIntersection(R("[5, 8]"), array, &position)), "[5, 6][8, 8]");
    // The hits are [4, 6] and [8, 9], and 3 is the place of the latter counted from 1. A call
    // without a hit leaves the position as it was.
    EXPECT_EQ(position, 3u);
    EXPECT_EQ(Text(DoIntersection(R("(9, 11)"), array, &position)), "null");
    EXPECT_EQ(position, 3u);
}

class CountingValue final : public Value_long {
public:
    // The counter is held by reference so that clones add to the same total.
    CountingValue(int number, int& comparisons) : Value_long(number), mComparisons(comparisons) {}

    // Ranges keep clones of their bounds. Without this override the clones would be plain
    // Value_long objects and their comparisons would go uncounted.
    I_Value_Ptr Clone(bool copyData) const override { return CloneOf(*this, copyData); }

    int Compare(I_Value const& other, COMPARE_TYPE how) const override {
        ++mComparisons;
        return Value_long::Compare(other, how);
    }

private:
    int& mComparisons;
};

TEST(RangeAlgebra, WalksArraysThatNeverMeetOnce) {
    constexpr int kCount = 500;
    int comparisons = 0;
    auto const points = [&](int start) {
        auto const array = make_smart<ArrayOfRanges>();
        for (int i = 0; i < kCount; ++i) {
            // One array gets the even numbers and the other the odd ones, so no two ranges meet
            // although they interleave all the way.
            auto const point = make_smart<CountingValue>(start + 2 * i, comparisons);
            array->AddItem(MakeNewRange(true, point, point, true));
        }
        return array;
    };
    EXPECT_FALSE(DoIntersection(points(0), points(1)));
    // Comparing all pairs would take at least 250,000 comparisons; the limit of 10,000 leaves room
    // for a single walk through both arrays, including what building them costs.
    EXPECT_LT(comparisons, 20 * kCount);
}

TEST(Range, OwnsClonesOfItsBounds) {
    I_Value_Ptr const bound = ValueOf(kTypeLong, "1");
    Range range(true, bound, nullptr, false);
    // Changing the caller's value must not move the bound, neither after construction nor after
    // put_RightValue.
    bound->put_Long(7);
    EXPECT_EQ(range.get_String(), "[1, +inf)");
    range.put_RightValue(bound);
    bound->put_Long(9);
    EXPECT_EQ(range.get_String(), "[1, 7)");
}

TEST(Range, IncludesAnotherByItsBoundsAlone) {
    // Inclusion asks whether the other's bounds are members, without regard to whether they are
    // open there. So (1, 5) does not even include itself, as 1 and 5 are not in it.
    EXPECT_FALSE(R("(1, 5)")->DoesInclude(R("(1, 5)")));
    EXPECT_TRUE(R("(-inf, 5]")->DoesInclude(R("(-inf, 5)")));
    EXPECT_FALSE(R("[1, 5]")->DoesInclude(R("[1, +inf)")));
    // The starts are equal, so the longer range counts as less, as it does in SwapRanges.
    EXPECT_TRUE(R("[1, 5]")->IsLessThan(R("[1, 2]")));
}

// Being consistent is not the same as holding something: (1, 1) passes. An infinite end has an
// open bracket, except in the form that is closed and infinite on both sides.
TEST(Range, KnowsWhenItIsInconsistent) {
    for (char const* text : {"[1, 1]", "(1, 1)", "[-inf, +inf]", "(-inf, 1]"})
        EXPECT_TRUE(R(text)->Invariant()) << text;
    for (char const* text : {"[1, 1)", "[2, 1]", "[-inf, +inf)", "[1, +inf]"})
        EXPECT_FALSE(R(text)->Invariant()) << text;
    // Both bounds must have the same type, even if their numbers are in order.
    EXPECT_FALSE(Range(true, Long(1), ValueOf(kTypeShort, "2"), true).Invariant());
}

TEST(Range, ConvertsItsBounds) {
    Range_Ptr const converted = R("(-inf, 5]")->ConvertToType(kTypeMoney);
    // The infinite end and the brackets survive, and the type reported is that of the converted
    // bound.
    EXPECT_EQ(Text(converted), "(-inf, 5.0000]");
    EXPECT_EQ(converted->get_Type(), kTypeMoney);
    EXPECT_THROW(R("(5, 10)")->ConvertToType(kTypeEnum8), xFeatureError);
}

}  // namespace
}  // namespace qmx::test
