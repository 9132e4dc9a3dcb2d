/*
 * Checks the text forms of binary data: hexadecimal dumps, Base64, strings of bits and
 * variable-length integers. Expected results are literals, apart from Base64, where a Python
 * process supplies one line per input length. Decoded() runs the hexadecimal and bit decoders on
 * narrow and UTF-16 text and demands the same bytes from both. These decoders share a convention:
 * the length argument goes in as a count of characters and comes back as a count of bytes.
 */
#include <memory>

#include "QMX/publ/Util_classes/Encodings/Base64.h"
#include "QMX/publ/Util_classes/Encodings/BinString.h"
#include "QMX/publ/Util_classes/Encodings/Hexadecimal.h"
#include "QMX/publ/Util_classes/Encodings/VarInt.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using namespace std::string_literals;

// The pointer is valid as long as the string lives. For a literal that is a temporary, which lasts
// to the end of the full expression, so the result must not be stored.
unsigned char const* Bytes(std::string const& text) { return reinterpret_cast<unsigned char const*>(text.data()); }

/// The bytes that `decode` makes of the text, which must be the same for its narrow and its UTF-16 form.
template <class Decode>
std::string Decoded(std::string const& text, Decode decode) {
    auto const from = [&](auto const* characters) {
        uint32_t length = text.size();
        // The decoder returns a new array that the caller owns, and it updates `length`, so the
        // count is read after the call.
        std::unique_ptr<unsigned char[]> const bytes(decode(characters, length));
        return std::string(bytes.get(), bytes.get() + length);
    };
    EXPECT_EQ(from(text.c_str()), from(String(text).c_str())) << text;
    return from(text.c_str());
}

TEST(Hexadecimal, DumpsSixteenBytesALine) {
    auto const dump = [](std::string const& data, bool withChars, uint32_t indent) {
        return Utf8(DataToHexString(Bytes(data), data.size(), withChars, indent));
    };
    std::string const line = "30 31 32 33 34 35 36 37 38 39 3A 3B 3C 3D 3E 3F";
    EXPECT_EQ(dump("", true, 2), "");
    EXPECT_EQ(dump("0123456789:;<=>?\xFF", false, 0), line + "\nFF\n");
    // The suffix s keeps the zero byte in the string. The last row lacks 13 of 16 bytes, and 13
    // times 3 columns make the 39 spaces that align the character column, where the zero byte
    // shows as a dot.
    EXPECT_EQ(dump("0123456789:;<=>?A\0z"s, true, 1),
              "\t\t" + line + " \t0123456789:;<=>?\n\t\t41 00 7A " + std::string(39, ' ') + "\tA.z\n");
    EXPECT_EQ(DataToHexString_Simple(Bytes("\n\xFF"), 2), "0A FF");
    EXPECT_EQ(DataToHexString_Simple(Bytes(""), 0), "");
}

TEST(Hexadecimal, ReadsWholePairsInEitherCase) {
    // White space may even split a pair, as in a, newline, B, which gives AB. A digit left without
    // a partner is dropped.
    for (auto [text, bytes] : {std::pair{"0A FF", "\n\xFF"}, {"0A F", "\n"}, {"\ta\nB c0", "\xAB\xC0"}, {"7", ""}}) {
        EXPECT_EQ(Decoded(text, [](auto* from, uint32_t& n) { return DataFromHexString(from, n); }), bytes) << text;
    }
}

TEST(Base64, AgreesWithPythonAndDecodesItsOwnLines) {
    std::string data;
    for (int byte = 255; byte >= 0; --byte) data += static_cast<char>(byte);
    ChildProcess python(Python(R"(
import base64
for length in range(257): print(base64.b64encode(bytes(range(255, -1, -1))[:length]).decode()))"));
    // Python prints one line for each length from 0 to 256 in this order, so exactly one
    // ReadLine() per round keeps both sides in step.
    for (uint32_t length = 0; length <= data.size(); ++length) {
        ASSERT_EQ(DataToBase64AsStdString(data.data(), length, false), python.ReadLine());
        String const decoded = DataFromBase64(DataToBase64(data.data(), length, true));
        // The decoded String holds one unit per byte; comparing as int makes the two element types
        // comparable.
        ASSERT_EQ(std::vector<int>(decoded.begin(), decoded.end()),
                  std::vector<int>(Bytes(data), Bytes(data) + length));
    }
}

TEST(Base64, BreaksAfterEverySeventySixthCharacterPaddingIncluded) {
    std::string const zeros(58, '\0');
    // 55 bytes are 18 groups of three and one byte over: 72 characters, two more and two padding
    // signs fill the line of 76, so it gets a break even at the end.
    EXPECT_EQ(DataToBase64AsStdString(zeros.data(), 55, true), std::string(74, 'A') + "==\r\n");
    EXPECT_EQ(DataToBase64AsStdString(zeros.data(), 57, true), std::string(76, 'A') + "\r\n");
    EXPECT_EQ(DataToBase64AsStdString(zeros.data(), 58, true), std::string(76, 'A') + "\r\nAA==");
    EXPECT_EQ(DataToBase64(nullptr, 5, true), "");
}

TEST(Base64, DecodesWithoutPaddingButNotOtherText) {
    EXPECT_EQ(DataFromBase64("YW Jj\nZA"), "abcd");
    // One bad character voids the whole result: the valid group YWJj is not returned when dashes
    // follow it. A lone Y holds six bits, too few for a byte, and text after padding is refused
    // too.
    for (char const* text : {"Y", "YQ==YQ==", "Y*Jj", "YWJj----", "YWJš"}) EXPECT_EQ(DataFromBase64(text), "") << text;
}

TEST(BinString, SpellsEachByteMostSignificantBitFirst) {
    EXPECT_EQ(DataToBinString(Bytes("\x80\x05"), 2), "1000000000000101");
    UChar units[9] = {};
    uint32_t length = 1;
    // `length` enters as 1 byte and returns as 8 characters.
    DataToBinString(Bytes("\xC1"), units, length);
    EXPECT_EQ(String(units, length), "11000001");

    // A character other than 1 counts as a zero bit, so 1xxxxxx1 is 81. The next eight digits make
    // 05, and the last three are dropped as an incomplete byte.
    for (auto [text, bytes] : {std::pair{"1xxxxxx100000101111", "\x81\x05"}, {"101", ""}}) {
        EXPECT_EQ(Decoded(text, [](auto* from, uint32_t& n) { return DataFromBinString(from, n); }), bytes) << text;
    }
}

TEST(VarInt, TakesSevenBitsAByteAndEightInTheNinth) {
    // Groups of seven bits come highest first, with the top bit set on bytes that are followed by
    // another: 128 is 1 times 128 plus 0, hence 81 00. From 2^56 on, nine bytes are used and the
    // last one carries eight bits.
    for (auto [value, form] : {std::pair{0ULL, "00"},
                               {127, "7F"},
                               {128, "81 00"},
                               {16383, "FF 7F"},
                               {16384, "81 80 00"},
                               {0xFFFFFFFE, "8F FF FF FF 7E"},
                               {1ULL << 40, "A0 80 80 80 80 00"},
                               {(1ULL << 56) - 1, "FF FF FF FF FF FF FF 7F"},
                               {1ULL << 56, "80 C0 80 80 80 80 80 80 00"},
                               {~0ULL, "FF FF FF FF FF FF FF FF FF"}}) {
        unsigned char bytes[kMaxVarIntLength];
        int const length = PutVarInt64(bytes, value);
        EXPECT_EQ(DataToHexString_Simple(bytes, length), form);

        unsigned long long wide = 0;
        unsigned narrow = 0;
        EXPECT_EQ(GetVarInt64(bytes, &wide), length) << form;
        EXPECT_EQ(GetVarInt32_(bytes, &narrow), length) << form;
        EXPECT_EQ(wide, value);
        // The 32-bit reader caps larger values at 0xFFFFFFFF but still returns the full encoded
        // length, so a caller can step over the number.
        EXPECT_EQ(narrow, std::min(value, 0xFFFFFFFFULL));
    }
}

}  // namespace
}  // namespace qmx::test
