/*
 * Checks XML encoding and decoding, the test for characters XML forbids, the escaping of quotes,
 * and the bytes of a file signature. The XML functions take a range of two pointers and append to
 * their result, so the input needs no terminator and earlier content of the result stays.
 */
#include "QMX/publ/Util_classes/Strings/Escaping.h"

#include <memory>

#include "QMX/publ/Util_classes/Strings/FileSignatures.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

TEST(XmlEncoding, AppendsMarkupAndControlCharactersAsReferences) {
    String const text = u"a<b&\"c'>\t\u009F\u00A0€";
    String encoded("=");
    AddXmlEncoding_(text.begin(), text.end(), encoded);
    EXPECT_EQ(encoded, "=a&lt;b&amp;&quot;c'&gt;&#x09;&#x9F;\u00A0€");

    String decoded;
    // Skips the "=" that was put there to show that encoding appends.
    RemoveXmlEncoding_(encoded.begin() + 1, encoded.end(), decoded);
    EXPECT_EQ(decoded, text);
}

TEST(XmlEncoding, TakesEachNarrowByteAsACharacter) {
    std::string_view const bytes = "~\x7F\xE9";
    // A narrow 0xE9 becomes a reference, although the wide U+00A0 above was left as it is.
    String encoded;
    AddXmlEncoding_(bytes.data(), bytes.data() + bytes.size(), encoded);
    EXPECT_EQ(encoded, "~&#x7F;&#xE9;");
}

TEST(XmlEncoding, LeavesMalformedReferencesAsText) {
    using Row = std::pair<std::string_view, char const*>;
    // Decoding makes one pass, so "&amp;lt;" ends as "&lt;" and not as "<". In the last row the
    // view stops before the semicolon, which must not be looked at.
    for (auto const& [text, expected] : {
             Row{"&#x41;&amp;x&y", "A&x&y"},
             Row{"&#xe9;&amp;lt;", "é&lt;"},
             Row{"&am", "&am"},
             Row{"&ampere", "&ampere"},
             Row{"&#x4G;&#x41!&#x4", "&#x4G;&#x41!&#x4"},
             Row{std::string_view("&lt;", 3), "&lt"},
         }) {
        String decoded;
        RemoveXmlEncoding_(text.data(), text.data() + text.size(), decoded);
        EXPECT_EQ(decoded, expected) << text;
    }
}

TEST(XmlCharacters, ControlsSurrogatesAndNonCharactersAreInvalid) {
    for (String const valid : {u"", u"\t\n\r \uD7FF\uE000\uFFFD"}) EXPECT_FALSE(ContainInvalidXMLChar(valid));
    // The check goes by UTF-16 units, so the emoji fails because it is a pair of surrogates.
    for (String const invalid : {u"a\x01", u"\x1F", u"😀", u"\uFFFE"}) EXPECT_TRUE(ContainInvalidXMLChar(invalid));
}

TEST(QuoteEscaping, StopsAtTheTerminatorOrAtTheGivenLength) {
    using Row = std::pair<unsigned, std::string_view>;
    // Both 0 and the largest unsigned mean up to the terminator, while 3 stops right after the
    // quote.
    for (auto const& [length, expected] : {Row{0, R"(it\'s\\)"}, Row{3, R"(it\')"}, Row{~0u, R"(it\'s\\)"}}) {
        // Five characters can at worst double, and the terminator makes 11.
        char buffer[11];
        EXPECT_EQ(EscapeStringA(buffer, R"(it's\)", length), expected.size());
        EXPECT_EQ(buffer, expected);

        // The copy belongs to the caller and goes back through FreeStringU.
        std::unique_ptr<UChar const, void (*)(UChar const*)> const copy(EscapeStringU(R"(it's\)"_u, length),
                                                                        FreeStringU);
        EXPECT_EQ(Utf8(copy.get()), expected);
    }
    EXPECT_EQ(EscapeStringA(nullptr, 0), nullptr);
}

TEST(FileSignatures, KeepTheirZeroBytes) {
    unsigned length = 0;
    char const* const bytes = Get_FileSignature_UTF_32(&length);
    EXPECT_THAT(std::string(bytes, length), testing::ElementsAre('\xFF', '\xFE', 0, 0));
}

}  // namespace
}  // namespace qmx::test
