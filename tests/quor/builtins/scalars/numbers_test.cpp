/*
 * Exercises arithmetic between scalars, their conversion into each other and their reading as true
 * or false. Operators are called by method name through `call` and classes through `call_quor`,
 * the way scripts reach them. Much of it sits at the edges of 64-bit integers and of doubles,
 * where a wrong path would round, wrap or change the sign. Failures come back as Error values that
 * the tests inspect.
 */
#include <cmath>
#include <limits>

#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/builtins/scalars/None.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/class/conversion.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/type/Type.h"
#include "tests/quor/builtins/protocols/scripted.h"

namespace quor::test {
namespace {

// It has no positive counterpart in int64_t: divided by -1 it gives 2^63, one more than the
// largest value, so that quotient must leave the signed range.
constexpr int64_t kSmallest = std::numeric_limits<int64_t>::min();
constexpr double kInfinity = std::numeric_limits<double>::infinity();

TEST(Numbers, ArithmeticKeepsIntegersExactAndWidensOnlyWhenItMust) {
    // A row reads as left.operation(right). Text that reads as a number counts as one, so 5 - "12"
    // is -7, while 5 + "abc" joins to "5abc".
    struct {
        Any left;
        char const* operation;
        Any right, expected;
    } const cases[] = {
        {7, "__add__", 2.0, 9},
        {-7, "__div__", 2, -3.5},
        {8, "__div__", 2, 4},
        {5, "__sub__", "12", -7},
        {5, "__mul__", true, 5},
        {5, "__add__", "abc", "5abc"},
        {1, "__add__", Decimal(2.5), 3.5},
        {0, "__add__", int64_t{9007199254740993}, int64_t{9007199254740993}},
        {kSmallest, "__div__", -1, 0x1p63},
        {1.5, "__mul__", 2, 3.0},
    };
    for (auto const& [left, operation, right, expected] : cases) {
        Any const result = call(left, operation, right);
        EXPECT_EQ(shown(result), shown(expected)) << left << ' ' << operation << ' ' << right;
        // Equal text is not enough: either both values are stored as integers or neither is.
        EXPECT_EQ(result.is(internal::object_kind::integer), expected.is(internal::object_kind::integer)) << left;
    }
}

TEST(Numbers, AnUnsignedNumberHasItsValueInEveryForm) {
    // The same bits read as a signed number would be -1, which is why the last check compares the
    // two.
    Any const largest = UINT64_MAX;
    // The number goes through each class and then through Decimal, so a detour over a double would
    // show as 18446744073709551616.
    for (char const* cls : {"String", "Decimal"})
        EXPECT_EQ(Decimal::cast(call_quor("Decimal", call_quor(cls, largest))).toString(), "18446744073709551615");
    EXPECT_EQ(call_quor("String", largest, 16), "ffffffffffffffff");
    EXPECT_EQ(call_quor("Float", largest), 0x1p64);
    // The exact half, 2^63 - 0.5, has no double of its own and rounds to 2^63.
    EXPECT_EQ(call(largest, "__div__", 2), 0x1p63);
    EXPECT_EQ(call(1, "__add__", largest), 0x1p64);
    EXPECT_GT(compare_objects_value(largest, -1), 0);
}

TEST(Numbers, AnOperandThatIsNoNumberIsRefused) {
    for (Any const& number : {Any(5), Any(5.5)}) {
        for (Any const& operand : {Any(Error("failed")), list({1})})
            EXPECT_TRUE(error_of(call(number, "__add__", operand)).starts_with("Unsupported argument: ")) << operand;
    }
}

TEST(Numbers, AFloatThatNoIntegerCanHoldDoesNotConvert) {
    EXPECT_EQ(shown(call_quor("Integer", -3.0)), "-3");
    // NaN and the infinities have no integer value, and 1e300 is far above the int64_t limit of
    // about 9.2e18.
    for (double const value : {std::nan(""), kInfinity, -kInfinity, 1e300})
        EXPECT_TRUE(Error::cast(call_quor("Integer", value))) << value;
}

TEST(Numbers, ClassesConvertWhatTheyAreCalledWith) {
    EXPECT_EQ(call_quor("Integer", "42"), 42);
    EXPECT_EQ(call_quor("Float", "0.5"), 0.5);
    EXPECT_EQ(call_quor("Boolean", 2), true);
    EXPECT_EQ(call_quor("Boolean"), false);
    EXPECT_TRUE(Error::cast(call_quor("Integer", "forty-two")));
}

TEST(Booleans, AreFalseForWhatIsAbsentZeroOrEmpty) {
    auto const with_emptiness = [](Any const& answer) {
        return instance_of("Bag", [&](internal::class_builder& c) {
            // The answer is copied into the getter, which runs after this lambda has returned.
            c.property("__isEmpty__").getter(closure([answer](Any const&) { return answer; }));
        });
    };
    // Lazy values count by what they evaluate to. An `__isEmpty__` answer of 0 also makes the
    // object false, so the answer is not simply read as a Boolean.
    for (Any const& value :
         std::vector<Any>{None(), Undefined(), Error::unknown(), 0, -0.0, "", list({}), map({}), lazy(0),
                          with_emptiness(true), with_emptiness(lazy(true)), with_emptiness(0)})
        EXPECT_FALSE(Boolean::from(value).value()) << value;
    // Contents do not matter here: the text "false" and a tuple holding 0 are true because they
    // are not empty. An `__isEmpty__` answer of None does not count as empty.
    for (Any const& value : std::vector<Any>{-1, NAN, "false", tuple({0}), Integer::getClass(), with_emptiness(None()),
                                             with_emptiness(lazy(false))})
        EXPECT_TRUE(Boolean::from(value).value()) << value;
}

TEST(Booleans, CombineLogically) {
    EXPECT_EQ(call(true, "__and__", false), false);
    EXPECT_EQ(call(true, "__or__", false), true);
    EXPECT_EQ(call(true, "__xor__", true), false);
    EXPECT_EQ(call(false, "__not__"), true);
}

TEST(Absence, BothFormsOfNoneMatchItsTypeAndUndefinedIsOneValue) {
    // An empty `Any` and the None object are different forms in C++, and the type has to accept
    // both.
    EXPECT_TRUE(None::getType().matches(Any()));
    EXPECT_TRUE(None::getType().matches(None()));
    EXPECT_FALSE(None::getType().matches(0));
    // Comparing the pointers shows that it is the same object, not an equal one.
    EXPECT_EQ(call_quor("Undefined").get(), Undefined().get());
}

}  // namespace
}  // namespace quor::test
