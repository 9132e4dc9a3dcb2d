/*
 * Checks that a range's walk, length, membership and order agree, also where the arithmetic meets
 * the limits of a 64-bit integer. Ranges are built natively and through script calls, which treat
 * a step of zero differently: native code counts by 1, a script gets an error.
 */
#include "quor/builtins/collections/Range.h"

#include "quor/core/inspection/compare_objects.h"
#include "tests/quor/builtins/collections/fixtures.h"

namespace quor::test {
namespace {

constexpr int64_t kQuarter = int64_t{1} << 62;

TEST(Range, LengthItemsAndMembershipAgreeUpToTheLimitsOfAnInteger) {
    struct Row {
        Range range;
        std::vector<int64_t> elements;
        std::vector<int64_t> strangers;
    };
    // The stop is excluded even when the steps land on it, as the 1 in 10, 7, 4, 1. By 2^62 from
    // INT64_MIN the walk must end at 2^62, since the next sum, 2^63, does not fit; from INT64_MAX
    // by INT64_MIN it ends at -1.
    for (auto const& [range, elements, strangers] : {
             Row{{0, 10, 3}, {0, 3, 6, 9}, {-3, 1, 12}},
             Row{{10, 1, -3}, {10, 7, 4}, {1, 11, 13}},
             Row{{1, 3, 0}, {1, 2}, {3}},
             Row{{0, 5, -1}, {}, {0, 1}},
             Row{{}, {}, {0}},
             Row{{INT64_MIN, INT64_MAX, kQuarter}, {INT64_MIN, -kQuarter, 0, kQuarter}, {INT64_MAX, 1}},
             Row{{INT64_MAX, INT64_MIN, INT64_MIN}, {INT64_MAX, -1}, {INT64_MIN, 0}},
         }) {
        SCOPED_TRACE(range.toISOString().c_str());
        std::vector<int64_t> walked;
        for (Integer const& element : range) walked.push_back(element.value());
        EXPECT_EQ(walked, elements);
        for (int64_t const element : elements) EXPECT_TRUE(range.contains(element)) << element;
        for (int64_t const stranger : strangers) EXPECT_FALSE(range.contains(stranger)) << stranger;
    }
    // The true length, 2^64 - 1, does not fit and is capped.
    EXPECT_EQ(Range(INT64_MIN, INT64_MAX).length(), INT64_MAX);
}

TEST(Range, ScriptsBuildItFromTheStartOn) {
    Any const even = call_quor("Range", 0, 10, 2);
    EXPECT_EQ(call(even, "toISOString"), "range(0, 10, 2)");
    EXPECT_EQ(shown(call(even, "collect")), "<List<Integer> [0,2,4,6,8]>");
    EXPECT_EQ(call(even, "at", -1), 8);
    EXPECT_EQ(call(even, "at", 5), 0);
    // With five items -5 is the lowest index, so -6 takes the fallback.
    EXPECT_EQ(call(even, "atOr", -6, 99), 99);
    EXPECT_EQ(call(even, "indexOf", 6), 3);
    EXPECT_EQ(call(even, "contains", 2.0), true);
    EXPECT_EQ(call(even, "contains", 2.5), false);
    EXPECT_EQ(call(even, "clone").get(), even.get());

    // A single argument is the start, not the stop, which stays 0.
    EXPECT_EQ(call(call_quor("Range", 5), "__display__"), "range(5, 0)");
    EXPECT_EQ(error_of(call_quor("Range", 0, 1, 0)), "Range step cannot be zero.");
}

TEST(Range, IsOrderedByStartStopAndStep) {
    EXPECT_EQ(compare_objects_value(Range(1, 5), Range(1, 5)), 0);
    // The stops, 5 and 6, decide before the steps are looked at.
    EXPECT_EQ(compare_objects_value(Range(1, 5, 2), Range(1, 6)), -1);
    EXPECT_EQ(compare_objects_value(Range(1, 5, 2), Range(1, 5)), 1);
    EXPECT_EQ(compare_objects_value(Range(0, 0), Range(5, 5)), -1);
}

TEST(Range, NeverDividesByAStoredZero) {
    Range const range(0, 3);
    // Written past the constructor; the length must still count by 1.
    range.setFieldValue("_step", 0);
    EXPECT_EQ(range.length(), 3);
    EXPECT_EQ(Range::getClass().allocateInstance().propertyValue("__len__"), 0);
}

}  // namespace
}  // namespace quor::test
