/*
 * Checks how integer and boolean values read and print text, convert between native forms,
 * increment, travel in packets and act as index keys. A test typically builds a value with
 * ValueOf, PlainValue or NullValue, stores through one entry point and reads back through another,
 * so a failure can lie on either side. Text goes in both as 8-bit and as UChar units, mostly with
 * the same expected result; the number of units read from wide text is the exception. Dates, money
 * and doubles appear where a rule covers all scalars or where integers differ from them.
 */
#include "QMX/publ/Values/Numbers/Value_Numeric.h"

#include <climits>
#include <cmath>

#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "tests/support/qmx/MemoryPacket.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

// Text is read as a wide integer and then cut to the type: "300" leaves 300 - 256 = 44 in a byte
// and "4294967296" leaves 0 in a Long. Numbers beyond 64 bits stop at the largest value instead of
// wrapping. The word true counts as 1 in either case and with a tail, but not for kTypeByte, and a
// boolean takes "10" as 1 yet "2" as 0.
TEST(Integers, ReadTextAlikeInBothWidths) {
    struct Row {
        unsigned type;
        char const *text, *stored;
    };
    for (auto [type, text, stored] : {
             Row{kTypeBoolean, "10", "1"},
             Row{kTypeBoolean, "TrUe1", "1"},
             Row{kTypeBoolean, "2", "0"},
             Row{kTypeBoolean, "tru", "0"},
             Row{kTypeByte, "300", "44"},
             Row{kTypeByte, "true", "0"},
             Row{kTypeShort, "truest", "1"},
             Row{kTypeUShort, "-1", "65535"},
             Row{kTypeULong, "-1", "4294967295"},
             Row{kTypeLong, "4294967296", "0"},
             Row{kTypeLong, " \t+12abc", "12"},
             Row{kTypeLong, "-2147483648", "-2147483648"},
             Row{kTypeLLong, "99999999999999999999", "9223372036854775807"},
             Row{kTypeULLong, "18446744073709551615", "18446744073709551615"},
             Row{kTypeULLong, "18446744073709551616", "18446744073709551615"},
             Row{kTypeULLong, "00000000000000000012", "12"},
             Row{kTypeULLong, "none", "0"},
         }) {
        // Both start at 1, so an expected 0 can come from nothing but the text.
        I_Value_Ptr const narrow = ValueOf(type, "1"), wide = ValueOf(type, "1");
        narrow->put_String(text);
        wide->put_String(String(text).c_str());
        EXPECT_EQ(TextOf(narrow), stored) << text;
        EXPECT_EQ(TextOf(wide), stored) << text;
    }
}

TEST(Integers, ReadOnlyTheFirstUnitsOfWideText) {
    // The second number is how many units the type reads from wide text. For kTypeULong, nine
    // zeros and "12" put the 1 in the tenth unit and the 2 just behind it, so 8-bit text gives 12
    // and wide text gives 1.
    for (auto [type, units] : {std::pair{kTypeULong, 10}, {kTypeLong, 11}, {kTypeUShort, 11}, {kTypeLLong, 20}}) {
        std::string const text = std::string(units - 1, '0') + "12";
        I_Value_Ptr const value = ValueOf(type, text.c_str());
        EXPECT_EQ(value->get_Long(), 12) << type;
        value->put_String(String(text.c_str()).c_str());
        EXPECT_EQ(value->get_Long(), 1) << type;
    }
}

TEST(Integers, StopAtTheFirstUnitOfARangeThatIsNoDigit) {
    I_Value_Ptr const value = ValueOf(kTypeULLong, "1");
    // Twenty digits, 6 below the largest unsigned 64-bit number, so no prefix of them overflows.
    std::string const digits = "18446744073709551609";
    // 0x002F and 0x003A are the neighbours of '0' and '9', and 0x0130 has the low byte of '0', so
    // a reader that drops the high byte would take it for a digit.
    for (UChar const stranger : {0x0000, 0x002F, 0x003A, 0x0040, 0x0130, 0xFFCA, 0xFFFF}) {
        for (std::size_t place = 0; place <= digits.size(); ++place) {
            UString text(digits.begin(), digits.end());
            text.insert(place, 1, stranger);
            value->put_String(text.data(), text.data() + text.size());
            // The extra '0' gives std::stoull something to parse when the stranger comes first and
            // the prefix is empty.
            EXPECT_EQ(value->get_ULLong(), std::stoull('0' + digits.substr(0, place))) << stranger << " at " << place;
        }
    }
}

TEST(Scalars, StopReadingAtTheEndOfARange) {
    struct Row {
        unsigned type;
        char const* text;
        int length;
    };
    for (auto [type, text, length] :
         {Row{kTypeLong, "12345", 2}, Row{kTypeLong, "true", 3}, Row{kTypeBoolean, "1", 0},
          Row{kTypeDouble, "1.5e3", 3}, Row{kTypeMoney, "12.75", 4}, Row{kTypeDate, "1/2/20215", 8},
          Row{kTypeTime, "10:205", 5}, Row{kTypeDateTime, "1/2/2021 10:20", 11}}) {
        // The expected text comes from a terminated copy of the prefix, so reading past the end of
        // the range shows: "12345" with length 2 must give 12, and "true" with length 3 is no
        // longer the word.
        std::string const expected = TextOf(ValueOf(type, std::string(text, length).c_str()));
        I_Value_Ptr const narrow = NullValue(type), wide = NullValue(type);
        String const units(text);
        narrow->put_String(text, text + length);
        wide->put_String(units.c_str(), units.c_str() + length);
        EXPECT_EQ(TextOf(narrow), expected) << text;
        EXPECT_EQ(TextOf(wide), expected) << text;
    }
}

TEST(Scalars, KeepTheirDatumBetweenValuesOfAHostsOwnType) {
    struct HostNumber : Value_long {
        using Value_long::Value_long;
        // A type number that differs from Value_long's makes the two assignments below differ,
        // although both sources hold a long.
        unsigned get_Type() const override { return 4712; }
        I_Value_Ptr Clone(bool copyData) const override { return CloneOf(*this, copyData); }
    };
    HostNumber target(1);
    target.Assign(HostNumber(7));
    EXPECT_EQ(target.get_Long(), 7);
    // A source of another type leaves the datum alone, so 7 stays and 8 is not taken over.
    target.Assign(Value_long(8));
    EXPECT_EQ(target.get_Long(), 7);

    RegisterValue(4712, [](bool, void*, void*) -> I_Value* { return new HostNumber; });
    EXPECT_EQ(ConvertValue(target, 4712)->get_Long(), 7);
}

TEST(Integers, TreatANullTextByTheirNullability) {
    Value_long plain(7);
    Value_long_null nullable(7);
    // The casts choose the 8-bit and the wide overload, which a bare nullptr could not. Null text
    // resets the plain value to 0, while the nullable one keeps its datum.
    plain.put_String(static_cast<char const*>(nullptr));
    nullable.put_String(static_cast<UChar const*>(nullptr));
    EXPECT_EQ(plain.get_Long(), 0);
    EXPECT_EQ(nullable.get_Long(), 7);
}

TEST(Integers, CutTheirTextToTheLimit) {
    Value_long const value(INT_MIN);
    for (int const limit : {1, 5, 11, 12}) {
        std::string const expected = std::string("-2147483648").substr(0, limit);
        // One unit more than the limit leaves room for the terminator, and the filling of 'x'
        // would show up in the comparisons if the terminator were not written.
        std::vector<char> narrow(limit + 1, 'x');
        std::vector<UChar> wide(limit + 1, 'x');
        // The result points at the terminator, not at the start: with limit 5 the text is "-2147"
        // and the pointer is 5 units in. Limit 12 exceeds the 11 units of the number, so the text
        // ends before the limit.
        EXPECT_EQ(value.get_String(narrow.data(), limit), narrow.data() + expected.size());
        EXPECT_EQ(value.get_String(wide.data(), limit), wide.data() + expected.size());
        EXPECT_EQ(narrow.data(), expected);
        EXPECT_EQ(Utf8(wide.data()), expected);
        EXPECT_EQ(Utf8(value.get_String(limit)), expected);
    }
    EXPECT_EQ(value.get_String(0), "");
    EXPECT_EQ(value.get_Length(), 11u);
}

TEST(Scalars, DifferInWhatTheyDoWithoutText) {
    for (unsigned const type : {kTypeLong, kTypeDouble, kTypeMoney, kTypeDate}) {
        bool const isInteger = type == kTypeLong;
        char buffer[] = "x";
        // Callers can't treat all scalars alike here. With a limit of 0 an integer hands back the
        // buffer and the others return null. A null integer also returns the buffer without
        // touching it, so "x" survives, while the others write an empty text.
        EXPECT_EQ(PlainValue(type)->get_String(buffer, 0), isInteger ? buffer : nullptr) << type;
        EXPECT_EQ(NullValue(type)->get_String(buffer, 1), buffer) << type;
        EXPECT_STREQ(buffer, isInteger ? "x" : "") << type;
    }
}

TEST(Integers, ConvertNativeFormsWithoutRangeChecks) {
    Value_short value;
    // The 16 bits of 65535 are -1 as a short. Reading it back widens with the sign, hence UINT_MAX
    // as an unsigned long and 255 as a byte.
    value.put_UShort(65535);
    EXPECT_EQ(value.get_LLong(), -1);
    EXPECT_EQ(value.get_ULong(), UINT_MAX);
    EXPECT_EQ(value.get_Byte(), 255);
    value.put_Double(-2.9);
    EXPECT_EQ(value.get_Double(), -2.0);

    Value_bool flag;
    // A boolean asks whether the number differs from zero; truncating 0.5 first would give 0.
    flag.put_Double(0.5);
    EXPECT_EQ(flag.get_Long(), 1);
}

// A plain C++ cast of a double that the target can't hold is undefined, so these results are
// NumberCast's own rules. Signed targets stop at their limits and turn NaN into 0, as 2^63, one
// above LLONG_MAX, shows. Small unsigned targets keep the low bits: 300.7 becomes 300, then 44.
// For bool, NaN is a number other than zero.
TEST(NumberCast, IsDefinedForEveryFloatingPointNumber) {
    EXPECT_EQ(NumberCast<int>(NAN), 0);
    EXPECT_EQ(NumberCast<int>(1e20), INT_MAX);
    EXPECT_EQ(NumberCast<long long>(-INFINITY), LLONG_MIN);
    EXPECT_EQ(NumberCast<long long>(0x1p63), LLONG_MAX);
    EXPECT_EQ(NumberCast<unsigned long long>(0x1p63), 1ull << 63);
    EXPECT_EQ(NumberCast<unsigned>(-1.0), UINT_MAX);
    EXPECT_EQ(NumberCast<unsigned char>(300.7), 44);
    EXPECT_TRUE(NumberCast<bool>(NAN));
}

TEST(Integers, IncrementWrapsAround) {
    for (auto [type, last, next] : {std::tuple{kTypeByte, "255", "0"},
                                    {kTypeBoolean, "1", "1"},
                                    {kTypeLLong, "9223372036854775807", "-9223372036854775808"}}) {
        I_Value_Ptr const value = ValueOf(type, last);
        // The signed 64-bit case has to wrap to the smallest number, although signed overflow is
        // undefined in C++. A boolean stays at 1 instead of returning to 0.
        value->Increment();
        EXPECT_EQ(TextOf(value), next);
    }
}

TEST(Integers, StayNullThroughIncrementAndPackets) {
    Value_short_null value;
    // The datum is counted up from 0 to 1 even though the value is null, and the packet then
    // carries that datum.
    value.Increment();
    MemoryPacket packet;
    value.To(&packet, false);
    EXPECT_EQ(std::get<short>(packet.items.at(0)), 1);

    Value_short_null received;
    received.From(&packet, false);
    // Receiving a datum does not end the null state; the 1 is stored underneath it.
    EXPECT_TRUE(received.get_IsNull());
    EXPECT_EQ(received.get_Short(), 1);
}

TEST(Integers, SwapTheBytesOfUnalignedKeys) {
    // Aligning the array to int makes offsets 1 and 5 certain to be unaligned.
    alignas(int) unsigned char keys[9] = {};
    Value_long const one(1), large(256);
    EXPECT_EQ(one.CopyToIndex(keys + 1, true), 4u);
    large.CopyToIndex(keys + 5, true);
    // With swapping, the highest byte comes first: 1 is stored as 0, 0, 0, 1 and 256 as 0, 0, 1,
    // 0.
    EXPECT_THAT(keys, testing::ElementsAre(0, 0, 0, 0, 1, 0, 0, 1, 0));

    EXPECT_EQ(one.CompareIndexValues(keys + 1, keys + 5, true), -1);
    // Read without swapping on a little-endian machine, the same bytes are 16777216 and 65536, so
    // the order turns round.
    EXPECT_EQ(one.CompareIndexValues(keys + 1, keys + 5, false), 1);
    EXPECT_EQ(one.CompareToIndexValue(&large, keys + 5, 0, true), 0);
}

TEST(Booleans, TakeAnyStoredByteOtherThanZeroAsTrue) {
    Value_bool_null value;
    // The byte 2 must come out as exactly 1, so it can't be copied unchanged into a C++ bool.
    value.FromBinaryRepresentation("\x02");
    EXPECT_EQ(value.get_Long(), 1);
}

}  // namespace
}  // namespace qmx::test
