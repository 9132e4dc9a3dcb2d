/*
 * Checks how the text of an enum type is split into locales and values. The text starts with an
 * unnamed list, which counts as "en", and goes on with quoted locale names, each followed by its
 * own list. One function returns the locale names, the other the values of one locale, and both
 * report malformed text with the same error code and a byte position.
 */
#include "QMX/publ/Util_classes/Conversions/EnumLocales.h"

#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using testing::AllOf;
using testing::ResultOf;
using testing::Throws;

std::string Joined(smart_ptr<ArrayOfStrings> const& texts) {
    std::string joined;
    for (String const& text : *texts) joined += Utf8(text) + ';';
    return joined;
}

TEST(EnumLocales, ListsEnglishAndThenEveryDeclaredLocale) {
    EXPECT_EQ(Joined(EnumType_GetLocales("('a', 'b')", 0)), "en;");
    // The colon before a list is optional, punctuation inside quotes is plain text, and a repeated
    // locale is listed again.
    EXPECT_EQ(Joined(EnumType_GetLocales("('a'), 'de':('ä', ',(:'), 'de'(), 'ελ'('α')")), "en;de;de;ελ;");
    // The length counts bytes: the first 6 are ('a'), with the comma, so 'de' is cut off. A length
    // of 0, as above, reads up to the terminator.
    EXPECT_EQ(Joined(EnumType_GetLocales("('a'),'de'('b')", 6)), "en;");
}

TEST(EnumLocales, ListsTheValuesOfOneLocale) {
    struct Row {
        char const* text;
        char const* locale;
        char const* items;
    };
    // Locale names match by exact case, the unnamed list wins over a later 'en', and text after
    // the wanted list is not parsed.
    for (auto const& [text, locale, items] : {
             Row{"('red', 'green'), 'de':('rot', 'grün')", "en", "red;green;"},
             Row{"('red', 'green'), 'de':('rot', 'grün')", "de", "rot;grün;"},
             Row{"('red'), 'de':('rot')", "DE", ""},
             Row{"('a'), 'en':('b')", "en", "a;"},
             Row{"(), 'de'('x')", "en", ""},
             Row{"('', 'a:b') (: 'not looked at", "en", ";a:b;"},
         }) {
        EXPECT_EQ(Joined(EnumType_GetLocaleItems(text, locale)), items) << text << " for " << locale;
    }
}

TEST(EnumLocales, ErrorsGiveTheBytePosition) {
    using Row = std::pair<char const*, char const*>;
    // The letter é takes two bytes, so the unclosed quote is reported at 4 and not at 3.
    for (Row const& row : {Row{nullptr, "0"}, Row{"", "0"}, Row{"('é", "4"}, Row{"('a':'b')", "5"}}) {
        auto const position = [](xExternalError const& error) { return error.get_Param(1); };
        auto const fails = AllOf(ThrowsCode(0x54501), Throws<xExternalError>(ResultOf(position, row.second)));
        EXPECT_THAT([&] { EnumType_GetLocales(row.first, 0); }, fails);
        EXPECT_THAT([&] { EnumType_GetLocaleItems(row.first, 0, "en"); }, fails);
    }
}

}  // namespace
}  // namespace qmx::test
