/*
 * Checks enumerations whose constants are texts, in their closed and open kinds. Both look a text
 * up without regard to case; for an unknown one the closed kind fails, and the open kind makes a
 * value that is not recorded among the constants. A constant also behaves as a string in calls,
 * comparisons and types.
 */
#include "quor/builtins/enums/builders/string_enum_builder.h"
#include "quor/core/error/access_errors.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/type/Type.h"
#include "tests/quor/builtins/enums/calls.h"

namespace quor::test {
namespace {

using namespace internal;

TEST(StringEnum, AClosedOneFindsItsConstantsInAnyCaseAndRefusesOtherTexts) {
    auto const cls = string_enum_builder("Colour", {"Red", "Green", "green"}).unwrap();
    Any const green = cls.propertyValue("Green");
    // "green" is declared too, but the lookup ignores case and takes the first match, Green.
    for (Any const& same : {Any(cls("gREEN")), call_static(cls, "__tryFrom__", "green"), call(green, "deepClone"),
                            make_string_enum_item(cls, "GREEN"), cls().propertyValue("Green")})
        EXPECT_TRUE(is_same_object(same, green)) << same;
    // None leads to the first constant, and so does allocation, which gives the shared object
    // instead of a new one.
    EXPECT_TRUE(is_same_object(call_static(cls, "__init__", None()), cls.propertyValue("Red")));
    EXPECT_TRUE(is_same_object(cls.allocateInstance(), cls.propertyValue("Red")));
    EXPECT_EQ(items_of<String>(I_StringEnum::labels(cls)), (std::vector<String>{"Red", "Green", "green"}));

    EXPECT_EQ(error_of(cls("Blue")), "[Option<I_StringEnum>] Bad option access. [Colour] Invalid argument: Blue.");
    EXPECT_FALSE(I_StringEnum::tryFromString("Blue", cls));
    EXPECT_FALSE(call_static(cls, "__tryFrom__", 0));
    EXPECT_FALSE(I_OpenStringEnum::cast(green));
}

TEST(StringEnum, AConstantIsAString) {
    auto const cls = string_enum_builder("Colour", {"Red"}).unwrap();
    Any const red = cls();
    EXPECT_EQ(call(red, "toLower"), "red");
    EXPECT_EQ(compare_objects_value(red, "Red"), 0);
    // Compared as text: R comes before S.
    EXPECT_EQ(compare_objects_value(red, "Sienna"), -1);
    EXPECT_NE(compare_objects_value(red, 1), 0);

    EXPECT_TRUE(Type(cls).matches(red));
    // The type stands for strings in general, though the class would refuse to construct a value
    // from this one.
    EXPECT_TRUE(Type(cls).matches("any text"));
    EXPECT_FALSE(Type(cls).matches(1));
}

TEST(StringEnum, AnOpenOneKeepsUnknownTextsAsGivenAndRecordsNone) {
    auto const cls = open_string_enum_builder("Colour", {"Red", "Green"}).unwrap();
    Any const green = cls.propertyValue("Green");
    EXPECT_TRUE(is_same_object(I_OpenStringEnum::fromString("gREEN", cls), green));
    // Calling the class makes a new, equal object even for a declared name, unlike `fromString`.
    EXPECT_FALSE(is_same_object(cls("Green"), green));
    EXPECT_EQ(compare_objects_value(cls("Green"), green), 0);

    // The spaces are kept, and the unknown text becomes its own label.
    I_OpenStringEnum const other = I_OpenStringEnum::cast(call_static(cls, "__tryFrom__", " Other "));
    EXPECT_EQ(other.toString(), " Other ");
    EXPECT_EQ(other.label(), " Other ");
    EXPECT_FALSE(is_same_object(other, I_OpenStringEnum::fromString(" Other ", cls)));
    EXPECT_FALSE(I_StringEnum::tryFromString(" Other ", cls));
    EXPECT_EQ(items_of<Any>(I_StringEnum::values(cls)).size(), 2U);
}

TEST(StringEnum, ReportsFaultyDeclarationsAndMissingMembers) {
    EXPECT_EQ(error_of(string_enum_builder("E", {"A", ""}).build()), "The name of a constant is empty.");
    EXPECT_EQ(error_of(open_string_enum_builder("E").example("", "x").build()),
              "[string_enum_builder::example] The language name is empty.");
    // There is no first constant to default to.
    EXPECT_TRUE(string_enum_builder("Empty").unwrap()().isError());

    EXPECT_THROW(I_StringEnum::labels(I_StringEnum::getClass()), bad_option_access);
    EXPECT_THROW(I_OpenStringEnum::fromString("A", I_OpenStringEnum::getClass()), Error);
    EXPECT_THROW(I_OpenStringEnum::fromString("A", I_StringEnum::getClass()), bad_option_access);
}

}  // namespace
}  // namespace quor::test
