/*
 * Tests enumeration values, which store a number and ask a shared type object for names, width and
 * default. Enumerators count from 1, so red is 1 and green is 2, while 0 reads as the empty text.
 * Setters check a number against the type before they store it, but reading from a packet does
 * not. The free functions translate between name, number and locale without a value.
 */
#include "QMX/publ/Values/Enums/Value_enum.h"

#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Values/Enums/EnumNames.h"
#include "tests/support/qmx/FakeEnumType.h"
#include "tests/support/qmx/MemoryPacket.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

class Enumerations : public testing::Test {
protected:
    I_Value_Ptr Make() const { return internal::CreateValue_Enum(type, kNullableValueFlag); }

    smart_ptr<FakeEnumType> const type = make_smart<FakeEnumType>(std::vector<String>{"red", "green"});
};

TEST_F(Enumerations, TakeTheirWidthAndDefaultFromTheType) {
    EXPECT_EQ(Make()->get_Type(), kTypeEnum8);
    EXPECT_TRUE(Make()->get_IsNull());

    // The highest number picks the width, and 1000 matches neither of the two widths. The type is
    // read when a value is made, so these changes affect later calls of Make.
    type->put_MaxValue(65535);
    type->put_DefaultValue("green");
    I_Value_Ptr const value = Make();
    EXPECT_EQ(value->get_Type(), kTypeEnum16);
    EXPECT_EQ(TextOf(value), "green");
    EXPECT_EQ(value->get_TypeString(), "Color");
    // Cloning without the data drops the default too, so the copy is null and not green.
    EXPECT_TRUE(value->Clone(false)->get_IsNull());
    EXPECT_TRUE(GetEnumType(*value) == type);

    type->put_MaxValue(1000);
    EXPECT_THAT([&] { Make(); }, ThrowsCode<xFeatureError>(kErrFeatureNotSupported));
}

TEST_F(Enumerations, AcceptNamesAndNumbers) {
    // Numbers are cut to 16 bits before the lookup: 65538 minus 65536 is 2, which is green. Both
    // "0" and the empty text store 0, which is not the same as null.
    for (auto [text, number] : {std::pair{"green", 2}, {"1", 1}, {"65538", 2}, {"0", 0}, {"", 0}}) {
        I_Value_Ptr const value = Make();
        value->put_String(text);
        EXPECT_EQ(value->get_Long(), number) << text;
        EXPECT_FALSE(value->get_IsNull()) << text;
    }

    I_Value_Ptr const value = Make();
    value->put_Long(-65534);
    EXPECT_EQ(TextOf(value), "green");
    value->put_Double(1.9);
    EXPECT_EQ(TextOf(value), "red");
}

TEST_F(Enumerations, ChangeNothingWhenTheyRefuse) {
    I_Value_Ptr const value = Make();
    auto const refused = ThrowsCode<xValueError>(kErrUnknownEnumerator);
    // The text 65536 is refused although its low 16 bits are 0 and "0" is accepted.
    for (char const* text : {"blue", "7", "65536"}) EXPECT_THAT([&] { value->put_String(text); }, refused) << text;
    // Cut to a byte, 257 would be 1 and pass for red, so the check has to come before the
    // narrowing.
    EXPECT_THAT([&] { value->put_Long(257); }, refused);
    EXPECT_TRUE(value->get_IsNull());
}

TEST_F(Enumerations, WriteTheirNameIntoBuffers) {
    I_Value_Ptr const value = Make();
    value->put_Byte(2);
    // Five letters and the terminator. The limit does not count the terminator, so a limit of 2
    // needs three places, and the returned pointer stands on the terminator.
    char narrow[6];
    UChar wide[3];
    EXPECT_EQ(value->get_String(narrow, -1), narrow + 5);
    EXPECT_EQ(value->get_String(wide, 2), wide + 2);
    EXPECT_STREQ(narrow, "green");
    EXPECT_EQ(String(wide), "gr");
    EXPECT_EQ(TextOf(value, 2), "gr");
}

TEST_F(Enumerations, TakeAnyNumberFromAPacket) {
    MemoryPacket packet;
    packet.PutByte(9);
    Value_enum8 value(type);
    value.From(&packet, false);
    // The type has no ninth enumerator; the number survives, and its text is empty.
    EXPECT_EQ(value.get_Long(), 9);
    EXPECT_EQ(value.get_String(), "");
}

TEST_F(Enumerations, KnowNoNamesWithoutAType) {
    Value_enum8 value(nullptr);
    EXPECT_EQ(value.get_TypeString(), "Unknown");
    EXPECT_EQ(value.get_MaxChars(), 0u);
    EXPECT_THROW(value.put_String("red"), xValueError);
}

TEST_F(Enumerations, TranslateBetweenLocales) {
    type->germanNames = {"rot"};
    EXPECT_EQ(ConvertEnumValueTo("de", "red", type), "rot");
    EXPECT_EQ(ConvertEnumValueFrom("de", "rot", type), "red");
    // Numbers in text form are not accepted for a locale, although GetEnumValueAsString takes "2"
    // below.
    EXPECT_THROW(GetLocaleEnumValueAsInt("de", "2", type), xValueError);
}

TEST_F(Enumerations, NameTheTextAndTheTypeInErrors) {
    using testing::ResultOf, testing::Throws;
    auto const params = [](char const* first, char const* second) {
        return ResultOf([](xException const& e) { return std::pair(e.get_Param(1), e.get_Param(2)); },
                        testing::Pair(String(first), String(second)));
    };
    EXPECT_EQ(GetEnumValueAsString("2", type), "green");
    // The two errors order their parameters differently: xTypeError names the type first,
    // xValueError the text.
    EXPECT_THAT([&] { GetEnumValueAsString("7", type); }, Throws<xTypeError>(params("Color", "7")));
    EXPECT_THAT([&] { GetEnumValueAsInt("blue", type); }, Throws<xValueError>(params("blue", "Color")));
}

}  // namespace
}  // namespace qmx::test
