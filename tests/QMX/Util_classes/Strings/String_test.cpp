/*
 * Exercises the string class from construction through comparison, editing, searching and parsing
 * to lending its buffers and travelling through a stream. A String is a handle on an object that
 * comes from a replaceable factory, and the handle may also be empty. Many cases are table rows
 * that pair an input or an edit with the expected text. Positions out of range are clamped or
 * ignored, damaged streams give what they really held, and only lengths beyond an int or a missing
 * factory throw.
 */
#include "QMX/publ/Util_classes/Strings/String.h"

#include <climits>
#include <functional>
#include <memory>
#include <stdexcept>

#include "QMX/publ/Util_classes/Strings/RawText.h"
#include "tests/support/qmx/Pipe.h"
#include "tests/support/qmx/ScopedHook.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using namespace std::string_literals;

// Using the literal as a template argument forces it to be evaluated at compile time, so a refused
// unit makes the trait false instead of stopping the build. A narrow non-ASCII char is refused
// because its encoding is unknown here, and the emoji does not fit one UTF-16 unit.
template <auto Unit>
constexpr bool is_literal_unit =
    requires { typename std::integral_constant<UChar, details::UCharLiteral<1>({Unit}).units[0]>; };
static_assert(is_literal_unit<'z'> && !is_literal_unit<'\xF6'> && is_literal_unit<u'ö'> && !is_literal_unit<U'😀'>);

TEST(String, IsMadeFromEveryFormOfText) {
    UChar const* const units = u"größer"_u;
    // The length 8 counts UTF-8 bytes: ö and ß take two each, so the last e of "größere" is cut
    // off. A length of -1 means up to the terminator. The Latin-1 literal is split because the e
    // after \xDF would be read as another hex digit.
    for (String const& text : {String(units), String(units, 6), String(units, units + 6), String(u"größer"),
                               String("größer"), String("größere", 8),
                               String("gr\xF6\xDF"
                                      "er",
                                      -1, "ISO-8859-1")}) {
        EXPECT_EQ(text.view(), units);
    }
    for (String const& text : {String(), String(static_cast<char const*>(nullptr)), String(40, UChar{0}, 0)}) {
        EXPECT_TRUE(text.isEmpty());
        EXPECT_EQ(text.c_str()[0], 0);
    }
    // The first argument is a capacity and the last a count of units, so 40 with none is empty but
    // roomy, and 0 with three still grows to fit.
    EXPECT_GE(String(40, UChar{0}, 0).getCapacity(), 40);
    EXPECT_EQ(String(0, '-', 3), "---");
}

TEST(String, OrdersByCodeUnitOrIgnoringCase) {
    EXPECT_LT(String("abc"), String("abd"));
    EXPECT_GT(String("abc"), String("ab"));
    EXPECT_NE(String("abc"), "ABC");
    EXPECT_GT(StringCompare(u"\uFF21", "A", true), 0);
    EXPECT_EQ(StringCompare("ÄΣς", "äσσ", false), 0);
    // Only one unit is compared. By code unit 'a' (0x61) would come after 'B' (0x42), so the
    // negative result shows that case is ignored.
    EXPECT_LT(StringCompare("a", "Bc"_u, 1, false), 0);
    // The limit of 6 ends the comparison after "TABLE_", before a and b differ.
    EXPECT_EQ(String("TABLE_a").caseCompare(String("table_b"), 6), 0);
    EXPECT_LT(String("TABLE_a").caseCompare("table_b"), 0);
    EXPECT_TRUE(String("base.kmb").startsWith("base") && String("base.kmb").endsWith(".kmb"));
    EXPECT_FALSE(String("kmb").endsWith(".kmb"));
}

TEST(String, EditsInPlaceAndClampsBadPositions) {
    struct Row {
        char const* before;
        std::function<void(String&)> edit;
        char const* after;
    };
    // Several edits take their source from the string itself: inserting "abcd" into itself at 1
    // gives "a" + "abcd" + "bcd", and others assign or append a pointer into its own buffer. Such
    // a source must stay readable while the buffer is changed or replaced. Offset 17 points at the
    // ä, and as only ASCII comes before it, bytes and characters agree there. Reversing keeps the
    // two surrogates of the emoji in order.
    for (auto const& [before, edit, after] : {
             Row{"abcd", [](String& s) { s.insert(1, s); }, "aabcdbcd"},
             Row{"abcd", [](String& s) { s.insert(99, "!").insert(-5, "?"); }, "?abcd!"},
             Row{"abcd", [](String& s) { s.remove(1, 2); }, "ad"},
             Row{"abcd", [](String& s) { s.remove(9, 2).replace(2, 99, "X"); }, "abX"},
             Row{"abcd", [](String& s) { s.truncate(9).truncate(1); }, "a"},
             Row{"abcd", [](String& s) { s.setCharAt(0, 'x').setCharAt(4, 'y'); }, "xbcd"},
             Row{"abcd", [](String& s) { s = s.mid(1, 2) << s.left(9) << s.right(1) << s.mid(7); }, "bcabcdd"},
             Row{"abcd", [](String& s) { s = s.c_str() + 2; }, "cd"},
             Row{"a long text with ä in it", [](String& s) { s += s.getBufferA() + 17; },
                 "a long text with ä in itä in it"},
             Row{"a😀b", [](String& s) { s.reverse(); }, "b😀a"},
             Row{" \t a b\r\n", [](String& s) { s.trim(); }, "a b"},
             Row{"aä𐐨", [](String& s) { s.toUpper(); }, "AÄ𐐀"},
             Row{"AÄ", [](String& s) { s.toLower(); }, "aä"},
             Row{"<a&>", [](String& s) { s.addXmlEncoding(); }, "&lt;a&amp;&gt;"},
             Row{"&lt;&amp;", [](String& s) { s.removeXmlEncoding(); }, "<&"},
             Row{"\"\\\n\x01\x1Fé", [](String& s) { s.addJsonEncoding(); }, R"(\"\\\n\u0001\u001fé)"},
             Row{R"(it's\)", [](String& s) { s.escape('\''); }, R"(it\'s\\)"},
             Row{"x", [](String& s) { s.setLLong(LLONG_MIN).addUInt(UINT_MAX); }, "-92233720368547758084294967295"},
             Row{"x", [](String& s) { s.setIntAsHex(-2).addDouble(0.1); }, "FFFFFFFE0.1"},
         }) {
        String text(before);
        edit(text);
        EXPECT_EQ(Utf8(text), after) << before;
    }
}

TEST(String, SearchesFromAPosition) {
    String const text("a.b/c.d");
    EXPECT_EQ(text.find('.', 2), 5);
    EXPECT_EQ(text.find('.', 99), -1);
    EXPECT_EQ(text.find("/c"_u), 3);
    EXPECT_EQ(text.reverseFind('.'), 5);
    EXPECT_EQ(text.findOneOf("/\\"), 3);
    EXPECT_EQ(text.indexOf("x"), -1);
    // The text has seven units, so index 7 is its terminator.
    EXPECT_EQ(text[7], 0);
}

TEST(String, ParsesLeadingDecimalNumbers) {
    EXPECT_EQ(String(" -12px").parseInt(), -12);
    EXPECT_EQ(String("010").parseLLong(), 10);
    EXPECT_EQ(String("18446744073709551615").parseULLong(), ULLONG_MAX);
    EXPECT_EQ(String("2.5e1").parseDouble(), 25.0);
    EXPECT_EQ(String("none").parseUInt(), 0u);
}

TEST(String, LendsItsBuffersForWriting) {
    String text("ab");
    // No terminator is written here, yet releaseBuffer has to find the new length of four.
    ku_memset(text.getBuffer(10) + 2, 'x', 2);
    text.releaseBuffer();
    EXPECT_EQ(text, "abxx");

    std::ranges::copy("né!"s, text.getBufferA(10));
    // Three bytes keep "n" and the two-byte é and drop the '!'.
    text.releaseBufferA(3);
    char const* const utf8 = text.getBufferA("UTF8");
    // Asking for a second encoding must not invalidate the pointer from the first, which is
    // compared afterwards.
    EXPECT_STREQ(text.getBufferA("iso-8859-1"), "n\xE9");
    EXPECT_STREQ(utf8, "né");
    EXPECT_FALSE(text.isSingleByte());

    // The caller now owns the units and frees them with delete[], and the string is left empty.
    std::unique_ptr<UChar[]> const owned(text.getBufferOwnership());
    EXPECT_EQ(UStringView(owned.get()), u"né"_u);
    EXPECT_STREQ(text.getBufferA(), "");
}

TEST(String, AHandleWithoutAnObjectIsAnEmptyString) {
    String text(static_cast<I_String*>(nullptr));
    EXPECT_TRUE(text.isEmpty());
    EXPECT_EQ(String(text), "");
    text += "again";
    EXPECT_EQ(text, "again");
    EXPECT_EQ(String::sEmpty(), "");
}

TEST(String, WithoutAFactoryNoneIsMadeAndObjectsAreOnlyForgotten) {
    // Made first, because no object can be created once the factory is gone.
    std::unique_ptr<I_String> const object(String::sFactory->CreateString("kept"_u));
    String::Cleanup();
    ScopedHook const removed(String::sFactory, nullptr);
    EXPECT_THROW(String("text"), std::logic_error);
    // The unique_ptr remains the owner: the temporary handle must not delete the object, which is
    // used again in the next line.
    EXPECT_EQ(String(object.get()).length(), 4);
    EXPECT_EQ(object->compare("kept", -1), 0);
}

TEST(String, TravelsThroughAStreamAsBytesOrUnits) {
    // The form is a four-byte count of units, low byte first, then a flag byte and the units. Flag
    // 1 means one byte per unit and 0 means two, so U+20AC is stored as AC 20. An empty string is
    // just the count, without a flag.
    for (auto const& [text, stored] : {
             std::pair{String(), "\0\0\0\0"s},
             std::pair{String("hi"), "\2\0\0\0\1hi"s},
             std::pair{String("h€"), "\2\0\0\0\0h\0\xAC\x20"s},
             std::pair{String(0, 'x', 0x2001), "\1\x20\0\0\1"s + std::string(0x2001, 'x')},
         }) {
        Pipe stream;
        stream << text;
        EXPECT_EQ(stream.bytes, stored);
        String read("old");
        stream >> read;
        EXPECT_EQ(read, text);
    }
}

TEST(String, HoldsOnlyWhatADamagedStreamReallyHad) {
    // A count of all ones is taken as negative and gives nothing. The largest int is accepted, but
    // only the two bytes present arrive. In the third row the i lacks its second byte and is
    // dropped.
    for (auto const& [stored, expected] : {
             std::pair{"\xFF\xFF\xFF\xFF\1hi"s, ""},
             std::pair{"\xFF\xFF\xFF\x7F\1hi"s, "hi"},
             std::pair{"\5\0\0\0\0h\0i"s, "h"},
             std::pair{"\5\0\0\0"s, ""},
             std::pair{""s, ""},
         }) {
        Pipe stream;
        stream.bytes = stored;
        String read("old");
        stream >> read;
        EXPECT_EQ(read, expected) << testing::PrintToString(stored);
    }
}

TEST(String, RefusesMoreUnitsThanItCanCount) {
    UChar const* const units = "xyz"_u;
    char const* const bytes = "xyz";
    constexpr std::size_t kTooMany = std::size_t{INT_MAX} + 1;
    // The claimed lengths go far beyond the three characters, so the refusal has to come before
    // any of them is read.
    EXPECT_THROW(String(std::string_view(bytes, kTooMany)), std::length_error);
    EXPECT_THROW(String(units, units + kTooMany), std::length_error);

    String text("ab");
    // 2 + (INT_MAX - 1) is one more than an int can hold. The failed append must leave "ab"
    // untouched for the next line.
    EXPECT_THROW(text.append(units, INT_MAX - 1), std::length_error);
    EXPECT_EQ(text.append(units, 1), "abx");
}

TEST(PascalStrings, AreCutToTheLimitAndToWhatALengthByteHolds) {
    std::string const text(300, 'p');
    unsigned char pascal[256];
    // The first byte holds the length and so cannot exceed 255, which also fits the 256-byte
    // array.
    for (auto const& [max, length] : {std::pair{3, 3}, std::pair{1000, 255}}) {
        c2pstrcpy(text.c_str(), pascal, max);
        EXPECT_EQ(pascal[0], length);
    }

    char plain[4];
    // The source still has 255 characters from the last round. Three of them and the terminator
    // fill the array.
    p2cstrcpy(pascal, plain, 3);
    EXPECT_STREQ(plain, "ppp");
}

}  // namespace
}  // namespace qmx::test
