/*
 * Table-driven checks of the free functions that match wildcards, order text naturally, map letter
 * case, trim white space and print floats. Rows pair an input with its expected result, and
 * failures in the loops print the row's input. Several rows sit where UTF-8 and UTF-16 disagree
 * about length or where a number outgrows 64 bits.
 */
#include "quor/core/text/algorithm/characters.h"
#include "quor/core/text/algorithm/comparison.h"
#include "quor/core/text/algorithm/number_text.h"

#include <gtest/gtest.h>

#include <limits>
#include <tuple>
#include <utility>

namespace quor::internal {
namespace {

using namespace std::literals;

TEST(Wildcard, MatchesTheWholeText) {
    // A `?` takes one UTF-16 code unit, so the emoji, a surrogate pair, is too long for it.
    // `*ab?d` fails on `abcabd` because the second `ab` leaves one `d` for both `?` and `d`.
    for (auto [text, pattern, matches] : {std::tuple{u"hello", u"h*lo", true},
                                          {u"hello", u"h?llo", true},
                                          {u"hello", u"h*x", false},
                                          {u"hello", u"hell", false},
                                          {u"", u"**", true},
                                          {u"", u"?", false},
                                          {u"a*bc", u"a*", true},
                                          {u"abcabd", u"*ab?d", false},
                                          {u"abcabd", u"*ab*d", true},
                                          {u"😀", u"?", false}})
        EXPECT_EQ(matches_wildcard(text, pattern), matches) << testing::PrintToString(std::pair(text, pattern));
}

TEST(NaturalOrder, ComparesOnlyATrailingNumberByValue) {
    // In `a9x` against `a10x` the digits are not trailing, so '9' against '1' decides and the
    // order is 1. The two 19-digit rows straddle the largest int64_t, so the comparison by value
    // must not overflow.
    for (auto [left, right, order] : {std::tuple{"file9", "file10", -1},
                                      {"File10", "file10", 0},
                                      {"a007", "A7", 0},
                                      {"", "a", -1},
                                      {"a9x", "a10x", 1},
                                      {"a9", "b1", -1},
                                      {"ab1", "a2", 1},
                                      {"a", "a0", -1},
                                      {"É", "é", 0},
                                      {"\xFF", "a", -1},
                                      {"n9223372036854775807", "n9223372036854775808", -1},
                                      {"n100000000000000000000", "n2", 1}}) {
        EXPECT_EQ(compare_naturally(left, right), order) << left << ' ' << right;
        // Swapping the arguments must negate the result, or sorting with this comparison would be
        // inconsistent.
        EXPECT_EQ(compare_naturally(right, left), -order) << right << ' ' << left;
    }
}

TEST(LetterCase, MapsOneToOneAndStopsAtInvalidText) {
    // One code point maps to one code point, so ß becomes ẞ and not SS. The byte length may still
    // change: ß takes two bytes and ẞ three, while ı shrinks from two to one.
    EXPECT_EQ(to_upper("aé\0ßı𐐨"sv), "AÉ\0ẞI𐐀"sv);
    EXPECT_EQ(to_lower("AİȺ"), "aiⱥ");
    EXPECT_EQ(to_upper("ab\xFFxy"), "AB");
}

TEST(WhiteSpace, IsTheSameSetInBothEncodings) {
    auto const utf8 = "\t\n\v\f\r \u0085\u00A0\u1680\u2000\u200A\u2028\u2029\u202F\u205F\u3000"sv;
    auto const utf16 = u"\t\n\v\f\r \u0085\u00A0\u1680\u2000\u200A\u2028\u2029\u202F\u205F\u3000"sv;
    for (trim_ends const ends : {trim_ends::left, trim_ends::right}) {
        EXPECT_EQ(trimmed_stretch(utf8, ends).length, 0u);
        EXPECT_EQ(trimmed_stretch(utf16, ends).length, 0u);
    }
    // Near misses: U+12000 would look like U+2000 if cut to 16 bits, a bare A0 byte is not U+00A0,
    // and E2 80 is the unfinished start of U+2000.
    for (std::string_view const kept :
         {"\u200B"sv, "\u1000"sv, "\x1F"sv, "\0"sv, "\xA0"sv, "\U00012000"sv, "\xE2\x80"sv})
        EXPECT_EQ(trimmed_stretch(kept, trim_ends::both).length, kept.size()) << testing::PrintToString(kept);
    // The stray continuation byte counts as text, so it also shields the space before it from
    // trimming on the right.
    EXPECT_EQ(trimmed_stretch(" \x80"sv, trim_ends::right).length, 2u);
}

TEST(NumberText, WritesFloatsWithSixDecimalsAtMost) {
    using limits = std::numeric_limits<double>;
    // The leading zero is dropped for 0.5 but kept for -0.5, and a value that rounds to nothing
    // prints as a bare 0.
    for (auto [value, text] : {std::pair{0.5, ".5"},
                               {-0.5, "-0.5"},
                               {100.0, "100"},
                               {0.0, "0"},
                               {-0.0, "-0"},
                               {1e-7, "0"},
                               {1.23456789, "1.234568"},
                               {1e20, "100000000000000000000"},
                               {-limits::infinity(), "-inf"},
                               {-limits::quiet_NaN(), "nan"}})
        EXPECT_EQ(float_text(value), text);
    // A minus sign and 309 digits.
    EXPECT_EQ(float_text(limits::lowest()).size(), 310u);
}

}  // namespace
}  // namespace quor::internal
