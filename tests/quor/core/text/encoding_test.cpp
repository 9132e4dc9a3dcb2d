/*
 * Exercises conversion between UTF-8, UTF-16 and UTF-32, and the base64 and hex codecs. The
 * helpers wrap the span and raw-buffer interfaces so that a test can compare whole strings. Valid
 * input is converted in all directions, invalid input must yield an empty string or nullopt, and
 * the codecs are finally run forwards and back over growing lengths.
 */
#include "quor/core/text/encoding/base64.h"
#include "quor/core/text/encoding/hex.h"
#include "quor/core/text/encoding/utf.h"

#include <gtest/gtest.h>

#include <utility>

namespace quor::internal {
namespace {

template <class To, class From>
std::basic_string<To> in(std::basic_string<From> const& text) {
    return converted<To>(unit_span<From>(text));
}

std::string base64_of(std::string_view bytes, base64_variant variant) {
    // The encoder writes through a bare pointer, so the buffer needs its full size first. The '?'
    // filler belongs to neither alphabet and would show up in a comparison if a position stayed
    // unwritten.
    std::string text(base64_length(bytes.size(), variant), '?');
    encode_base64(bytes, variant, text.data());
    return text;
}

TEST(Utf, ConvertsBetweenAllEncodingsAtEveryOffsetOfAnAsciiBlock) {
    // The growing ASCII run shifts the multi-byte sequences by one unit per round, so that they
    // start at varying places relative to a block. The characters are the first and last of the
    // UTF-8 lengths, plus U+D7FF and U+E000, the neighbours of the surrogate range.
    for (size_t lead = 0; lead <= 40; ++lead) {
        auto const utf8 =
            std::string(lead, 'a') + "\x7F\u0080\u07FF\u0800\uD7FF\uE000\uFFFF\U00010000\U0010FFFF tail of it";
        auto const utf16 =
            std::u16string(lead, 'a') + u"\x7F\u0080\u07FF\u0800\uD7FF\uE000\uFFFF\U00010000\U0010FFFF tail of it";
        auto const utf32 =
            std::u32string(lead, 'a') + U"\x7F\u0080\u07FF\u0800\uD7FF\uE000\uFFFF\U00010000\U0010FFFF tail of it";
        EXPECT_EQ(in<char16_t>(utf8), utf16) << lead;
        EXPECT_EQ(in<char32_t>(utf8), utf32) << lead;
        EXPECT_EQ(in<char>(utf16), utf8) << lead;
        EXPECT_EQ(in<char32_t>(utf16), utf32) << lead;
        EXPECT_EQ(in<char>(utf32), utf8) << lead;
        EXPECT_EQ(in<char16_t>(utf32), utf16) << lead;
        EXPECT_EQ(converted_length<char>(unit_span<char16_t>(utf16)), utf8.size()) << lead;
        EXPECT_EQ(converted_length<char16_t>(unit_span<char>(utf8)), utf16.size()) << lead;
        EXPECT_FALSE(is_ascii(utf8)) << lead;
        // The extra unit is U+007F, the last character that still counts as ASCII.
        EXPECT_TRUE(is_ascii(utf8.substr(0, lead + 1))) << lead;
    }
}

TEST(Utf, InvalidTextConvertsToNothing) {
    // Among these are overlong forms (C0 80, E0 9F BF), an encoded surrogate (ED A0 80), a value
    // past U+10FFFF (F4 90 80 80) and sequences cut short.
    for (std::string const bad :
         {"\x80", "\xC0\x80", "\xC1\xBF", "\xC3", "\xC3(", "\xE0\x9F\xBF", "\xED\xA0\x80", "\xE2\x82", "\xE2\x82(",
          "\xF0\x8F\xBF\xBF", "\xF0\x9F\x98", "\xF4\x90\x80\x80", "\xF8\x90\x80\x80", "\xFF"}) {
        EXPECT_FALSE(validate_utf8(std::string_view(bad))) << testing::PrintToString(bad);
        // Conversion is all or nothing: the valid text before the bad unit is not returned.
        EXPECT_EQ(in<char16_t>("valid up to here" + bad), u"") << testing::PrintToString(bad);
    }
    for (std::u16string const bad : {u"\xD800", u"\xDC00", u"\xD800z", u"\xDC00\xD800"}) {
        EXPECT_FALSE(validate_utf16(std::u16string_view(bad)));
        EXPECT_EQ(in<char>(u"valid" + bad), "");
    }
    for (std::u32string const bad : {U"\xD800", U"\x110000"}) {
        EXPECT_FALSE(validate_utf32(std::u32string_view(bad)));
        EXPECT_EQ(in<char16_t>(U"valid" + bad), u"");
    }
}

TEST(Utf, ReadsUnalignedUnits) {
    // The array starts at an even address, so `bytes + 1` is odd and no char16_t may be read there
    // directly. Low byte first, the three units are 0061, D83D and DE00.
    alignas(2) char const bytes[] = "?a\0\x3D\xD8\x00\xDE";
    EXPECT_EQ(converted<char>(unit_span<char16_t>(bytes + 1, 3)), "a😀");
}

TEST(Base64, EncodesTheVectorsOfRfc4648InEveryVariant) {
    // The bits of FB FF split into 62, 63 and 60, which covers both characters in which the
    // alphabets differ: + and / here, - and _ in the URL form.
    for (auto [bytes, text] : {std::pair{"", ""},
                               {"f", "Zg=="},
                               {"fo", "Zm8="},
                               {"foo", "Zm9v"},
                               {"foob", "Zm9vYg=="},
                               {"fooba", "Zm9vYmE="},
                               {"foobar", "Zm9vYmFy"},
                               {"\xFB\xFF", "+/8="}})
        EXPECT_EQ(base64_of(bytes, {}), text);
    EXPECT_EQ(base64_of("\xFB\xFF", {.url_safe = true}), "-_8=");
    EXPECT_EQ(base64_of("\xFB\xFF", {.padded = false}), "+/8");
    EXPECT_EQ(base64_of("\xFB", {.url_safe = true, .padded = false}), "-w");
}

TEST(Base64, DecodesBothAlphabetsWithOrWithoutPadding) {
    // The alphabets may be mixed within one text, and white space may stand even before the
    // padding. In "-/9" the last digit ends in two spare bits that are not zero, and they are
    // ignored.
    for (auto text : {"+/8=", "-_8", "-/9", " +\t/\r\n8\f= "}) EXPECT_EQ(decode_base64(text), "\xFB\xFF") << text;
    // A lone digit left over, as in QUJDQ, holds six bits and cannot make a byte. Padding may be
    // absent but not wrong, and a vertical tab is not among the skipped white space.
    for (auto text :
         {"Q", "QUJDQ", "Q===", "QQ=", "QUI==", "QUJD=", "=", "QQ==QQ==", "Q=Q=", "QU\vJD", "QU*D", "QUJ\xC4"})
        EXPECT_EQ(decode_base64(text), std::nullopt) << text;
}

TEST(Codecs, RoundTripEveryLength) {
    // The appended byte is computed from the size before the append, so the text grows from 0 to
    // 40 bytes and passes through all remainders modulo 3.
    for (std::string bytes; bytes.size() <= 40; bytes += static_cast<char>(bytes.size() * 151)) {
        for (base64_variant const variant : {base64_variant{false, false}, {false, true}, {true, false}, {true, true}})
            EXPECT_EQ(decode_base64(base64_of(bytes, variant)), bytes);
        std::string hex(2 * bytes.size(), '?');
        encode_hex(bytes, hex.data());
        EXPECT_EQ(decode_hex(hex).bytes, bytes);
    }
}

}  // namespace
}  // namespace quor::internal
