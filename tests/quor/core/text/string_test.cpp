/*
 * Tests String from C++: comparing, searching, cutting, sharing storage, converting, formatting
 * and parsing numbers. A string may hold UTF-8, UTF-16 or both, or be a slice of another, and
 * `in_every_storage` produces these forms so that the same expectations run on them. Positions
 * count UTF-16 code units whatever is stored. Many checks compare `get()` or data pointers instead
 * of text, because they are about which object or buffer is reused and not about its content.
 */
#include <array>
#include <limits>
#include <tuple>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/iteration/Generator.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/text/object_value_string.h"
#include "quor/core/text/string_builder.h"
#include "tests/support/runtime.h"

namespace quor {
namespace {

using namespace std::literals;
using namespace test;
using internal::raw_string_value;

constexpr int64_t kHuge = std::numeric_limits<int64_t>::max();

/// The same text as UTF-8, as UTF-16, and as a slice of each.
std::array<String, 4> in_every_storage(std::string const& text) {
    // The two spaces are what `trimmed` and `sliced(1, -1)` cut away again. The text itself must
    // not begin or end with white space, or `trimmed` would remove too much and the four forms
    // would differ.
    String const framed = " " + text + " ";
    return {String(text), String(std::u16string(String(text))), framed.trimmed(), framed.sliced(1, -1)};
}

TEST(String, IsOneValueWhateverItsStorage) {
    for (char const* text : {"plain", "né😀"}) {
        for (String const& left : in_every_storage(text)) {
            // All 16 pairings are tried, so that equality and hash agree across encodings.
            // Otherwise a hash table could miss a key that was stored in another form.
            for (String const& right : in_every_storage(text)) {
                EXPECT_EQ(left, right);
                EXPECT_EQ(std::hash<String>()(left), std::hash<String>()(right)) << text;
            }
            EXPECT_STREQ(left.c_str(), text);
        }
    }
    EXPECT_EQ(std::hash<String>()("foobar"), 0x85944171f73967e8u);
}

TEST(String, OrdersByCodePointThenLength) {
    // U+FFFF before U+10000 is the telling row: by UTF-16 units the surrogate D800 would come
    // first.
    for (auto [smaller, greater] : {std::pair{"ab", "abc"}, {"abc", "b"}, {"z", "é"}, {"\uFFFF", "\U00010000"}})
        for (String const& left : in_every_storage(smaller))
            for (String const& right : in_every_storage(greater))
                EXPECT_TRUE(left < right && right > left && !(right < left) && left != right) << smaller;

    // Their UTF-8 forms do not make these equal.
    String const high(u"\xD800"), low(u"\xDC00"), replacement("\uFFFD");
    // Both lone surrogates turn into U+FFFD in UTF-8, so comparing those forms would call
    // different strings equal.
    EXPECT_EQ(high.viewUtf8(), low.viewUtf8());
    // A lone surrogate sorts above U+FFFD although its number is lower.
    EXPECT_TRUE(high < low && replacement < high);
}

TEST(String, SearchesInCodeUnitsWhateverItsStorage) {
    // The emoji fills units 2 and 3, which puts the second "aé" at 5 and makes the length 12. A
    // start of -4 means 8, whereas -13 lies before the text and finds nothing. Matches are counted
    // without overlap, so "aaa" holds "aa" once.
    for (String const& text : in_every_storage("aé😀,aé,,aaa")) {
        EXPECT_EQ(text.length(), 12);
        EXPECT_EQ(text.at(-1), u'a');
        EXPECT_EQ(text.atOr(12, u'?'), u'?');
        EXPECT_EQ(text.indexOf("aé", 1), 5);
        EXPECT_EQ(text.indexOf(u',', -4), 8);
        EXPECT_EQ(text.indexOf(u'a', -13), -1);
        EXPECT_EQ(text.lastIndexOf("aé"), 5);
        EXPECT_EQ(text.lastIndexOf("aé", 4), 0);
        EXPECT_EQ(text.lastIndexOf(u'a', kHuge), 11);
        EXPECT_EQ(text.count("aa"), 1);
        EXPECT_EQ(text.count(u'a'), 5);
        EXPECT_FALSE(text.contains(""));
        EXPECT_TRUE(text.startsWith("aé") && text.startsWith(u"aé") && text.startsWith(String()) &&
                    !text.startsWith("ae"));
        EXPECT_TRUE(text.endsWith("é,,aaa") && text.endsWith(u"é,,aaa") && text.endsWith(u'a') &&
                    !text.endsWith(u"aaaa"));
    }
}

TEST(String, FindsItsEndsBesideALoneSurrogate) {
    // With a lone surrogate the text has no faithful UTF-8 form, yet its intact ends must still be
    // found.
    String const text(u"é\xD800ü");
    EXPECT_TRUE(text.startsWith(String("é")) && text.endsWith(String("ü")));
    // The text "\xFF" has length 0 in code units but must not be taken for the empty prefix, which
    // would match.
    EXPECT_FALSE(text.startsWith(String("\xFF")) || text.endsWith(String("é")));
}

TEST(String, NeverConvertsAsciiToMeasureHashOrSearchIt) {
    String const text("ai,b");
    EXPECT_EQ(text.length(), 4);
    EXPECT_EQ(std::hash<String>()(text), std::hash<String>()(u"ai,b"));
    EXPECT_EQ(text, String(u"ai,b"));
    EXPECT_EQ(text.indexOf(u",b"), 2);
    EXPECT_EQ(text.indexOf(u'\u0169'), -1);  // Its low byte is an 'i'.
    EXPECT_EQ(text.atOr(-5, u'é'), u'é');
    EXPECT_TRUE(text.startsWith(u"ai") && text.endsWith(u'b'));
    // This has to come before the call of `data()`, which needs the UTF-16 form. The operations
    // above must have managed with the ASCII bytes.
    EXPECT_FALSE(raw_string_value(text).has_u16_data());
    // Two calls give the same address, so the converted form is kept and not made anew.
    EXPECT_EQ(text.data(), text.data());
}

TEST(String, CutsAndRebuildsWhateverItsStorage) {
    // The text is 7 units long with the emoji at 4 and 5, so `sliced(-4)` starts at the 'b'. The
    // second argument of `sliced` is an end that may count backwards, but that of `substr` is a
    // length, so -1 gives nothing there. Reversing keeps the surrogate pair in order.
    for (String const& text : in_every_storage("é,,b😀,")) {
        EXPECT_EQ(text.sliced(-4), "b😀,");
        EXPECT_EQ(text.sliced(1, -3), ",,b");
        EXPECT_EQ(text.sliced(-8), "");
        EXPECT_EQ(text.substr(-4, 4), "b😀,");
        EXPECT_EQ(text.substr(3, kHuge), "b😀,");
        EXPECT_EQ(text.substr(1, -1), "");
        EXPECT_EQ(text.replaced(",", ",,"), "é,,,,b😀,,");
        EXPECT_EQ(text.replaced(",,", u'-'), "é-b😀,");
        EXPECT_EQ(text.replaced(u',', ""), "éb😀");
        EXPECT_EQ(text.replaced(u',', u';'), "é;;b😀;");
        EXPECT_EQ(text.replaced(u'é', u'e'), "e,,b😀,");
        EXPECT_EQ(text.reversed(), ",😀b,,é");
        EXPECT_EQ(text.repeated(3), "é,,b😀,é,,b😀,é,,b😀,");
        EXPECT_EQ(text.paddedLeft(9, u'_').paddedRight(10), "__é,,b😀, ");
        EXPECT_EQ(shown(text.split(u',')), "<List<String> ['é','','b😀','']>");
        EXPECT_EQ(shown(text.splitSkipEmpty(",,")), "<List<NonEmpty<String>> ['é','b😀,']>");
    }
}

TEST(String, TakesSectionsOfItsFields) {
    // Negative fields count from the last, so -2 is b. A start of -9 is clamped to the first
    // field, while an end of -4 lies before it and leaves nothing, as does a start after the end.
    for (auto [start, end, expected] :
         {std::tuple{0, 9, "a,b,c"}, {1, 1, "b"}, {-2, -1, "b,c"}, {-9, 1, "a,b"}, {3, 4, ""}, {2, 1, ""}, {0, -4, ""}})
        EXPECT_EQ(String("a,b,c").section(u',', start, end), expected) << start << ' ' << end;
}

TEST(String, CapitalizesItsFirstCodePoint) {
    // The third row needs whole code points: its first letter is a surrogate pair, and changing
    // one unit alone would not capitalize it. The remaining letters go to lower case.
    for (auto [text, expected] : {std::pair{u"hELLO", "Hello"}, {u"é", "É"}, {u"𐐨𐐀X", "𐐀𐐨x"}, {u"", ""}})
        EXPECT_EQ(String(text).capitalized(), expected);
}

TEST(String, SharesWhatItCan) {
    String const text(u" a b");
    // Operations that change nothing return the same object, not an equal copy. Padding to 4
    // counts as such because the text already has 4 units, and a deep clone has nothing to detach
    // when the string is not a view.
    for (String const& same : {text.rtrimmed(), text.sliced(0), text.replaced("x", "yy"), text.replaced("", "y"),
                               text.paddedLeft(4), text.clone(), text.deepClone().unwrap()})
        EXPECT_EQ(same.get(), text.get());
    // Empty results come back as the one shared empty string, however they arose.
    for (String const& empty : {text.sliced(4), text.repeated(0), String("\t\u3000").trimmed(), String(0, u'x')})
        EXPECT_EQ(empty.get(), String().get());

    String const letter("é");
    EXPECT_EQ(letter.reversed().get(), letter.get());

    String const tail = text.ltrimmed();
    // Trimming on the left gives a view into the same buffer, one unit further on. It reaches the
    // end of that buffer and so still has the terminator, which the shorter slice below lacks.
    EXPECT_EQ(tail.data(), text.data() + 1);
    EXPECT_TRUE(tail.isView() && tail.isNullTerminated());
    EXPECT_FALSE(tail.sliced(0, 1).isNullTerminated());
    EXPECT_FALSE(tail.deepClone().unwrap().isView());

    String const view = String::fromRawDataUnsafe("abcdef", 3);
    // The raw data continues with 'd' after the three units, so `c_str` cannot hand out that
    // pointer and must provide a terminated copy.
    EXPECT_STREQ(view.c_str(), "abc");
    EXPECT_TRUE(view.toUtf8().isNullTerminated());
}

TEST(String, ASliceHoldsTheRootAndNotTheSliceItWasCutFrom) {
    String const first = String(u"abcd").sliced(1);
    String const second = first.sliced(1);
    // If the second slice held the first, the first would have another holder here. Holding the
    // root directly keeps chains of slices from piling up.
    EXPECT_TRUE(first.get()->is_uniquely_held());
    EXPECT_EQ(second, "cd");
}

TEST(String, AndItsBytesDoNotKeepEachOtherAlive) {
    String text("bytes");
    internal::weak_hold const watch(text.get());
    ByteArray bytes = text.toUtf8();
    // The byte array is made once and then reused, and it reads the string's own UTF-8 memory
    // without a copy.
    EXPECT_EQ(bytes.get(), text.toUtf8().get());
    EXPECT_EQ(bytes.view().data(), text.dataUtf8());
    text = {};
    EXPECT_EQ(bytes.view(), "bytes");
    bytes = {};
    // The bytes outlive the string, but once both handles are gone the weak hold must find
    // nothing. Two strong references between them would form a cycle that is never freed.
    EXPECT_FALSE(watch.resolve());
}

TEST(String, RefusesSizesThatCannotBeHad) {
    // Four units times 2^62 is 2^64, which wraps to 0 in 64 bits, so the product must be checked
    // before allocating.
    EXPECT_THROW(String("abcd").repeated(int64_t{1} << 62), std::bad_alloc);
    EXPECT_THROW(String("a").paddedLeft(kHuge), std::bad_alloc);
    EXPECT_THROW(String(SIZE_MAX, u'a'), std::bad_alloc);
    // Nothing repeated is still nothing, so the huge count is no error here.
    EXPECT_EQ(String().repeated(kHuge), "");
}

TEST(StringConversion, GoesThroughEveryEncoding) {
    String const text(U"a😀");
    std::string const utf8 = text;
    std::u16string const utf16 = string_builder(text);
    EXPECT_EQ(String(utf8), String(utf16));
    EXPECT_EQ(std::wstring(text), L"a😀");
    EXPECT_EQ(std::u32string(String(L"a😀")), U"a😀");
    EXPECT_EQ(text.toUtf16().toHex(), "61003DD800DE");
    EXPECT_EQ(text.toUtf32().toHex(), "6100000000F60100");
    // Cutting off the '?' leaves the units at an odd offset, so they have to be read without
    // assuming alignment.
    EXPECT_EQ(String::tryFromUtf16("?a\0\x3D\xD8\x00\xDE"_bytea.sliced(1)).unwrap(), text);
    EXPECT_EQ(String::tryFromUtf32("?a\0\0\0\0\xF6\x01\0"_bytea.sliced(1)).unwrap(), text);
}

TEST(StringConversion, DropsOneFinalNulAndIncompleteUnits) {
    // Of two final NULs one is dropped as a terminator and the other stays as text. In the UTF-16
    // row the odd byte 'b' goes first, which makes the NUL unit the last one, and it is dropped in
    // turn.
    EXPECT_EQ(String::fromUtf8("abc\0\0"_bytea), "abc\0"sv);
    EXPECT_EQ(String::fromUtf16("a\0\0\0b"_bytea), "a");
    EXPECT_EQ(String::fromUtf32("a\0\0\0b\0"_bytea), "a");
    EXPECT_EQ(String::fromUtf8("\0"_bytea).get(), String().get());
}

TEST(StringConversion, KeepsInvalidTextUnlessAskedToValidate) {
    String const invalid("\xFF");
    EXPECT_FALSE(invalid.isEmpty());
    // Length counts UTF-16 units, and invalid UTF-8 converts to none. The string is still not
    // empty, because its bytes are kept, as `c_str` shows.
    EXPECT_EQ(invalid.length(), 0);
    EXPECT_STREQ(invalid.c_str(), "\xFF");
    EXPECT_EQ(String(U"a\x110000"), "");

    // A lone surrogate becomes one U+FFFD in UTF-8 and UTF-32, so the reversed pair DE00 D83D
    // gives two. The UTF-16 view still returns the original units.
    for (auto [units, utf8] : {std::pair{u"a\xD83D", "a\uFFFD"}, {u"\xDE00\xD83Dé😀", "\uFFFD\uFFFDé😀"}}) {
        String const halved(units);
        EXPECT_EQ(halved.viewUtf8(), utf8);
        EXPECT_EQ(String(halved.operator std::u32string()), utf8);
        EXPECT_EQ(halved.view(), units);
    }

    EXPECT_EQ(error_of(String::tryFromUtf8("\xED\xA0\x80")), "Invalid UTF-8 data.");
    EXPECT_EQ(error_of(String::tryFromUtf16(u"\xD800")), "Invalid UTF-16 data.");
    // Three bytes are no whole number of units. The validating function reports that, where
    // `fromUtf16` drops the remainder.
    EXPECT_EQ(error_of(String::tryFromUtf16("abc"_bytea)), "Invalid UTF-16 data.");
    EXPECT_EQ(error_of(String::tryFromWideString(L"\xD800")), "Invalid UTF-32 data.");
    EXPECT_EQ(String::tryFromUtf16(nullptr).unwrap(), "");
}

TEST(StringBuilder, CopiesOnlyWhenThereAreSeveralParts) {
    String const one("one");
    EXPECT_EQ(string_builder(one).build().get(), one.get());
    EXPECT_EQ(string_builder(String(""), u"").build().get(), String().get());
    static constexpr char16_t kLiteral[] = u"literal";
    // An appended literal is referred to and not copied, so the array must outlive the string;
    // `static` sees to that.
    EXPECT_EQ(string_builder().append_literal(kLiteral).build().data(), kLiteral);

    string_builder builder(one, u' ', u"é", "😀"s, one);
    string_builder copy = builder;
    // A copy and its source share the text once it is built. Appending to the copy afterwards must
    // leave the source alone, as the next two checks show.
    EXPECT_EQ(copy.build().get(), builder.build().get());
    EXPECT_EQ((std::move(copy) + "!").build(), "one é😀one!");
    EXPECT_EQ(builder.build(), "one é😀one");
    builder.clear();
    EXPECT_EQ(builder.build(), "");
}

TEST(StringFormat, FillsPlaceholdersAndLeavesTheRest) {
    // The counter behind {} is not moved by numbered placeholders, so "{} {1} {} {0}" gives a b b
    // a. An index without a value becomes empty text. A doubled {{ gives one brace, but }} stays
    // as it is.
    for (auto [pattern, expected] : {std::pair{"{} {1} {} {0}", "a b b a"},
                                     {"{001}", "b"},
                                     {"x{2}y{}{}{}", "xyab"},
                                     {"{{}} {{{}}", "{}} {a}"},
                                     {"{:d} {-1} {1 }", "{:d} {-1} {1 }"},
                                     {"{1{}", "{1a"},
                                     {"é{12", "é{12"},
                                     {"{99999999999", "{99999999999"},
                                     {"", ""}})
        EXPECT_EQ(String(pattern).arg("a", "b"), expected) << pattern;
    // The index is one more than a 32-bit int can hold. Without its closing brace an oversized
    // index is plain text, as in the row above, but a complete placeholder throws.
    EXPECT_THROW("{2147483648}"_string.arg(), std::out_of_range);
    EXPECT_EQ("{}|{}|{}|{}"_string.arg(None(), 'a', 0.5, list({"q"})), "|97|.5|<List<Any> ['q']>");
}

TEST(StringFormat, TakesItsValuesFromAnyIterable) {
    // Iterating over a string gives code units as integers, which is why "ab" fills in 97 98.
    for (auto [values, expected] :
         {std::pair<Any, char const*>{tuple({1, "x"}), "1 x"}, {"ab", "97 98"}, {call(list({1, 2}), "iter"), "1 2"}})
        EXPECT_EQ("{} {}"_string.argWith(internal::as_handle<I_Iterable<Any>>(values)), expected);
}

TEST(StringFormat, ThrowsTheErrorOfAnIterableThatFails) {
    Generator<Any> const values(I_Callable<Any>(closure([]() -> Any { return Error("broken"); })));
    // `argWith` throws the error that the generator returned, and `catching` turns it back into a
    // value to inspect.
    EXPECT_EQ(error_of(internal::catching([&]() -> Any { return "{}"_string.argWith(values); })), "broken");
}

TEST(StringNumbers, ReadsTheIntegerAtTheStart) {
    // White space and a sign may come first, and 0x selects base 16 in either case, but a leading
    // zero does not mean octal: 010 is ten.
    for (auto [text, expected] : {std::pair{"42abc", "42"},
                                  {" +7", "7"},
                                  {" -7", "-7"},
                                  {"0XFF", "255"},
                                  {"-0x1F", "-31"},
                                  {" \n0x1F", "31"},
                                  {"010", "10"},
                                  {"-9223372036854775808", "-9223372036854775808"}})
        EXPECT_EQ(shown(String(text).toInteger()), expected) << text;
    // This is 2^64 - 1. Without a sign the whole unsigned range is accepted, and values above the
    // largest int64_t wrap, here to -1. One more, in the next list, is refused.
    EXPECT_EQ(String("18446744073709551615").toInteger().unwrap().value(), -1);
    for (std::string const text : {"", "-", "abc", "0xz", "18446744073709551616", "-9223372036854775809"})
        EXPECT_EQ(error_of(String(text).toInteger()), "Unable to convert: '" + text + "'.");
}

TEST(StringNumbers, GivesWhatFollowsTheNumber) {
    EXPECT_EQ(shown(String("0x1Fz").toIntegerAndTail()), shown(tuple({31, "z"})));
    EXPECT_EQ(shown(String(u"2.5e1é").toFloatAndTail()), shown(tuple({25.0, "é"})));
    EXPECT_EQ(error_of(String("99999999999999999999x").toIntegerAndTail()),
              "Unable to convert: '99999999999999999999x'.");
    EXPECT_EQ(error_of(String("kg").toFloatAndTail()), "Unable to convert: 'kg'.");
    // The number ends at the comma, since the decimal separator is a point.
    EXPECT_EQ(String("1,5").toFloat().unwrap().value(), 1);
}

TEST(StringNumbers, ASeriesIsReadWithoutCopyingTheRest) {
    // The first series has a NUL after the 3, and the expected rest stops there. The other two
    // bring in UTF-16 storage and a slice.
    for (String const& series : {String("1 2é 3\0 4", 10), String(u"1 2é 3"), String("0 1 2é 3").sliced(2)}) {
        String const first = series.toIntegerAndTail().unwrap().at(1).as<String>().unwrap();
        String const second = first.toFloatAndTail().unwrap().at(1).as<String>().unwrap();
        EXPECT_EQ(second, "é 3");
        EXPECT_STREQ(second.c_str(), "é 3");
        // The rest after a number is a view into the same UTF-8 buffer: " 2" is two bytes further
        // on, and the "1" before it one byte. Copying at every step would make reading a long
        // series quadratic.
        EXPECT_EQ(second.viewUtf8().data(), first.viewUtf8().data() + 2);
        EXPECT_EQ(first.viewUtf8().data(), series.c_str() + 1);
    }
}

TEST(StringNumbers, WritesIntegersInBasesTwoToThirtySix) {
    EXPECT_EQ(String::fromInteger(-255, 16), "-ff");
    // `-kHuge - 1` is the smallest int64_t. Its magnitude, 2^63, does not fit the signed type, so
    // negating it before writing the digits would overflow.
    EXPECT_EQ(String::fromInteger(-kHuge - 1, 2), "-1" + std::string(63, '0'));
    // Equal addresses: the string for this small number is reused, not built twice.
    EXPECT_EQ(String::fromInteger(127).get(), String::fromInteger(127).get());
    for (int const base : {0, 1, 37, -2}) EXPECT_THROW(String::fromInteger(5, base), Error) << base;
}

}  // namespace
}  // namespace quor
