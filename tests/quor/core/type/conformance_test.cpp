#include "quor/core/type/kinds/CallableWith.h"
#include "tests/support/types.h"

namespace quor::test {
namespace {

struct Row {
    char const* type;
    char const* other;
    bool conforms;
};

void check(std::initializer_list<Row> rows) {
    for (auto [own, other, conforms] : rows)
        EXPECT_EQ(type(own).conformsTo(type(other)), conforms) << own << " to " << other;
}

TEST(Conformance, FollowsThePartsOfBothSides) {
    check({
        {"String", "I_Immutable", true},
        {"I_Immutable", "String", false},
        {"Any", "String", false},
        {"Untyped", "String", true},
        {"Void", "String", true},
        {"String?", "String", false},
        {"String?", "Integer | String | None", true},
        {"BadArgument", "String", true},
        {"Computed<Integer>", "Integer", true},
        {"Integer", "Computed<Integer>", true},
        {"String", "Computed<Integer>", false},
        {"@T", "String", true},
        {"String", "@T", true},
        {"5", "Integer", true},
        {"5", "String", false},
        {"5", "4 | 5", true},
        {"Integer", "5", false},
        {"Integer & I_HasName", "I_HasName", true},
        {"Integer", "Integer & I_HasName", false},
        {"Integer & I_HasName & I_HasDoc", "Integer & I_HasName", true},
        {"Integer & I_HasName", "Integer & I_HasName & I_HasDoc", false},
    });
}

TEST(Conformance, ComparesTheArgumentsOfInstantiations) {
    check({
        {"List<Integer>", "I_Iterable<I_Immutable>", true},
        {"List<Integer>", "I_Iterable<String>", false},
        {"HashMap<String, Int8>", "I_Map<String, Integer>", true},
        {"HashMap<String, Integer>", "I_Map<String, Int8>", false},
        {"Tuple<Integer, String>", "Tuple<Integer>", false},
    });
}

TEST(Conformance, ToADifferenceNeedsToStayClearOfWhatIsExcluded) {
    Type const no_strings = type("I_Immutable").difference(type("String"));
    EXPECT_TRUE(type("Integer").conformsTo(no_strings));
    EXPECT_FALSE(type("String").conformsTo(no_strings));
    EXPECT_FALSE(type("Int8").conformsTo(type("I_Immutable").difference(type("Integer"))));
    EXPECT_FALSE(type("I_Immutable").conformsTo(no_strings));
    EXPECT_TRUE(no_strings.conformsTo(type("I_Immutable")));
    EXPECT_TRUE(no_strings.conformsTo(type("I_Immutable").difference(type("String"))));
}

TEST(Conformance, OfAPredicateIsToItselfOnly) {
    auto const always = [](Any const&) { return true; };
    I_Callable<Boolean> const predicate = closure(always);
    EXPECT_TRUE(Type(predicate).conformsTo(Type(predicate)));
    EXPECT_FALSE(Type(predicate).conformsTo(I_Callable<Boolean>(closure(always))));
}

TEST(CallableWith, MatchesCallablesWhoseSignatureFits) {
    Type const& callback = CallableWith<String(Integer, Float)>::getType();
    EXPECT_EQ(type_name(callback), "CallableWith<String(Integer,Float)>");
    EXPECT_TRUE(callback.matches(closure([](Integer const&, Any const&) { return String(); })));
    EXPECT_FALSE(callback.matches(closure([](Integer const&, Any const&) { return Integer(); })));
    EXPECT_FALSE(callback.matches(closure([](Integer const&) { return String(); })));
    EXPECT_FALSE(callback.matches(5));
}

}  // namespace
}  // namespace quor::test
