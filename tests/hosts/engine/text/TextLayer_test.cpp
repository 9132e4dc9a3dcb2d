#include <cfloat>
#include <memory>
#include <vector>

#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "hosts/engine/kestrimor_engine.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

class TextLayer : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(kestrimor_engine_install()); }
};

TEST_F(TextLayer, AConverterReportsTheNeededLengthAndTerminatesWhenThereIsRoom) {
    struct Row {
        int capacity;
        int status;
        std::string_view buffer;
    };
    std::unique_ptr<I_Converter> const converter(CreateConverter("utf-8"));
    for (auto const& [capacity, expectedStatus, expected] : {
             Row{0, kConversionTargetTooSmall, "......"},
             Row{3, kConversionTargetTooSmall, "a....."},
             Row{4, kConversionDone, "a€.."},
             Row{5, kConversionDone, {"a€\0.", 6}},
         }) {
        std::string buffer(6, '.');
        int status = -1;
        EXPECT_EQ(converter->FromUnicode(buffer.data(), capacity, u"a€"_u, 2, status), 4);
        EXPECT_EQ(status, expectedStatus) << capacity;
        EXPECT_EQ(buffer, expected);
    }
}

TEST_F(TextLayer, AccentedTextsOfEveryLengthGoBothWays) {
    std::string text;
    for (int count = 0; count < 300; ++count, text += count % 3 ? "ab" : "ü€")
        ASSERT_EQ(Utf8(String(text.c_str())), text) << count;
}

TEST_F(TextLayer, WhatAnEncodingCannotExpressIsReplaced) {
    EXPECT_EQ(String("a\xFF\xC0\x80z\xE2\x82").view(), u"a\uFFFD\uFFFD\uFFFDz\uFFFD\uFFFD"_u);
    EXPECT_EQ(Utf8(String(u"😀").left(1)), "\uFFFD");
    EXPECT_STREQ(String(u"é😀").getBufferA("ISO-8859-1"), "\xE9?");
    EXPECT_THAT([] { String("text", -1, "KOI8-R"); }, ThrowsCode<xFeatureError>(kErrFeatureNotSupported));
}

TEST_F(TextLayer, ALocalizableCutsTextBetweenCharacters) {
    auto const localizable = GetLocalizableSys_Shared();
    for (auto const& [capacity, expected] :
         {std::pair{0, ""}, std::pair{4, "a"}, std::pair{5, "a😀"}, std::pair{9, "a😀b"}}) {
        std::vector<char> bytes(capacity);
        char* const end = localizable->ConvertFromUnicode(u"a😀b"_u, 4, bytes.data(), capacity, nullptr);
        EXPECT_EQ(std::string(bytes.data(), end), expected);
    }
    for (auto const& [capacity, expected] : {std::pair{2, "a"}, std::pair{3, "a😀"}, std::pair{9, "a😀b"}}) {
        std::vector<UChar> units(capacity);
        UChar* const end = localizable->ConvertToUnicode("a😀b", 6, units.data(), capacity, nullptr);
        EXPECT_EQ(String(units.data(), end), expected);
    }
}

TEST_F(TextLayer, AFailureSaysWhatIsWrong) {
    EXPECT_EQ(Utf8(xValueError(kErrArrayIndex, "4", "3").get_ErrorString()), "The array has only 3 items.");
    EXPECT_EQ(Utf8(xOSFileError(kErrFileNotFound, "/a/1").get_ErrorString()), "There is no such file: /a/1");
    EXPECT_EQ(Utf8(xFeatureError(kErrFeatureNotSupported, "No such thing").get_ErrorString()), "No such thing");
}

TEST_F(TextLayer, ADoubleBecomesTextThatIsReadAsAnIntegerToo) {
    String text;
    for (auto const& [number, expected] : {std::pair{100000.0, "100000"},
                                           {0.00001, "0.00001"},
                                           {-9223372036854775808.0, "-9223372036854775808"},
                                           {-1.5, "-1.5"}}) {
        text.setDouble(number);
        EXPECT_EQ(Utf8(text), expected);
        EXPECT_EQ(text.parseDouble(), number);
    }
    for (double const number : {1e23, 5e-324, -2.2250738585072014e-308, -DBL_MAX}) {
        text.setDouble(number);
        EXPECT_EQ(text.parseDouble(), number);
    }
}

TEST_F(TextLayer, HooksCopyCountedTextAndTerminateOnRequest) {
    UChar wide[] = {'.', '.', '.', '.', 0};
    EXPECT_EQ(pku_strncpy(wide, "abc"_u, 2), wide + 2);
    EXPECT_EQ(String(wide), "ab..");
    EXPECT_EQ(pku_a2u("12345", wide, 3, true), wide + 3);
    EXPECT_EQ(pku_strcmp_ua(wide, "123"), 0);

    char narrow[] = "....";
    EXPECT_EQ(pku_u2a(u"1\u0132"_u, narrow, 4, false), narrow + 2);
    EXPECT_STREQ(narrow, "1?..");
}

TEST_F(TextLayer, CollationIgnoresCaseAndNeedsNoTerminators) {
    I_Collator const* const collator = GetLocalizableSys_Shared()->get_Collator();
    EXPECT_EQ(pku_strcoll_uu(u"Äx"_u, 1, u"äy"_u, 1, collator), 0);
    EXPECT_LT(pku_strcoll_uu("a"_u, 1, "B"_u, 1, collator), 0);
    EXPECT_GT(pku_strcoll_uu("ab"_u, 2, "A"_u, 1, collator), 0);
    EXPECT_EQ(pku_strcoll_uu("Kelvin"_u, 6, u"\u212Aelvin"_u, 6, collator), 0);
    EXPECT_LT(pku_strcoll_uu(u"\uFFFF"_u, 1, u"😀"_u, 2, collator), 0);
    EXPECT_LT(pku_strcoll_uu(u"a😀"_u, 3, u"A😁"_u, 3, collator), 0);
}

}  // namespace
}  // namespace qmx::test
