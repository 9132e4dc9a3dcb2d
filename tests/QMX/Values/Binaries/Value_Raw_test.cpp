/*
 * Puts bytes into binary values and checks what is kept, at which length, and whether the value
 * becomes null. Bytes enter through PutBytes, Assign, a flat form, an index key or a transfer, and
 * Stored reads them back. The values made by PlainValue and NullValue hold 20 bytes, which is why
 * longer input comes back cut to 20. Reading a shorter datum must not lower that capacity, and an
 * empty datum means null just for values that can be null.
 */
#include "QMX/publ/Values/Binaries/Value_Raw.h"

#include "tests/QMX/Values/samples.h"

namespace qmx::test {
namespace {

using namespace std::string_literals;

TEST(Binaries, CutToTheirCapacityAndEraseWhatTheyGiveUp) {
    I_Value_Ptr const value = PlainValue(kTypeVarBinary);
    PutBytes(value, std::string(30, 'x'));
    EXPECT_EQ(Stored(value), std::string(20, 'x'));
    PutBytes(value, "abcde");
    // Reads past the current length of 5 on purpose: the other 15 bytes must be zero, not left
    // over from the earlier run of x.
    EXPECT_EQ(std::string(value->begin(), 20), "abcde" + std::string(15, '\0'));

    unsigned char start[3];
    EXPECT_EQ(query<I_ValueBinary>(value)->get_Data(start, 3), 3U);
    EXPECT_THAT(start, testing::ElementsAre('a', 'b', 'c'));

    value->put_ByteLength(1000);
    EXPECT_EQ(value->get_Length(), 20U);
    EXPECT_EQ(value->get_StorageSize(), 20U);
    EXPECT_EQ(NullValue(kTypeFixedBinary)->Clone(false)->get_StorageSize(), 22U);
}

// The result of put_Allocated does not say whether the bytes fit: it is true for 9 and also for 2,
// which cuts abcd to ab, but false for 6, where the datum stays whole.
TEST(Binaries, KeepWhatFitsANewCapacity) {
    I_Value_Ptr const value = Binary("abcd");
    EXPECT_TRUE(value->put_Allocated(9));
    EXPECT_FALSE(value->put_Allocated(6));
    EXPECT_EQ(Stored(value), "abcd");
    EXPECT_TRUE(value->put_Allocated(2));
    EXPECT_EQ(Stored(value), "ab");
}

TEST(Binaries, KeepTheirCapacityWhateverTheyRead) {
    I_Value_Ptr const value = NullValue(kTypeVarBinary);
    for (I_Value_Ptr const& source : {Binary("abc"), Binary(""), PlainValue(kTypeJSONB)}) {
        value->FromBinaryRepresentation(FlatFormOf(source).data());
        // Ten bytes must still fit after a short read. A value that had shrunk to the three bytes
        // of abc would store 012 here.
        PutBytes(value, "0123456789");
        EXPECT_EQ(Stored(value), "0123456789");
        I_Value_Ptr const received = Binary("x");
        // A length of zero set directly is an empty datum and not a null, and the transfer must
        // keep that difference.
        value->put_ByteLength(0);
        Transfer(value, received);
        EXPECT_FALSE(received->get_IsNull());

        value->FromBinaryRepresentation(FlatFormOf(source).data());
        Transfer(value, received);
        EXPECT_EQ(received->get_IsNull(), source->get_IsNull());
        Transfer(source, value);
        EXPECT_EQ(Stored(value), Stored(source));
        PutBytes(value, "0123456789");
        EXPECT_EQ(Stored(value), "0123456789");
    }
}

TEST(Binaries, TakeNoBytesAsNull) {
    for (I_Value_Ptr const& value : {Binary("x"), PlainValue(kTypeVarBinary), PlainValue(kTypeJSONB)}) {
        PutBytes(value, {});
        EXPECT_EQ(value->get_IsNull(), value->get_IsNullable());
        // Clears the null state left by PutBytes, so that the next check shows what reading a zero
        // length does by itself.
        value->put_IsNull(false);
        value->FromBinaryRepresentation(Word(0).data());
        EXPECT_EQ(value->get_IsNull(), value->get_IsNullable());
        EXPECT_EQ(value->get_Length(), 0U);
    }

    I_Value_Ptr const received = Binary("x");
    Transfer(PlainValue(kTypeJSONB), received);
    EXPECT_TRUE(received->get_IsNull());
}

TEST(Binaries, ConvertWithTheirZeroBytes) {
    I_Value_Ptr const target = NullValue(kTypeFixedBinary);
    target->Assign(*Binary("a\0b"s));
    EXPECT_EQ(Stored(target), "a\0b"s);
    // Zero bytes count as content: 30 of them are cut to the capacity of 20 and do not end the
    // datum at length 0.
    target->Assign(*Binary(std::string(30, '\0')));
    EXPECT_EQ(target->get_Length(), 20U);
}

TEST(Binaries, DropTheirBytesForAnEmptySourceThatHasNoBuffer) {
    I_Value_Ptr const target = Binary("old");
    target->Assign(*VariantOf(PlainValue(kTypeVarBinary)));
    EXPECT_EQ(Stored(target), "");
}

TEST(Binaries, StayNullWhenTheSourceIsMalformed) {
    I_Value_Ptr const source = NullValue(kTypeVariant);
    // The storage names a type but has nothing behind it. Assign passes this error on to the
    // caller, and the target must not be left half filled and non-null.
    PutBytes(source, std::string(1, kTypeVarBinary));
    I_Value_Ptr const target = NullValue(kTypeVarBinary);
    EXPECT_THROW(target->Assign(*source), xValueError);
    EXPECT_TRUE(target->get_IsNull());
}

TEST(Binaries, PrefixTheirKeysWithAVariableLength) {
    std::string const bytes(200, 'x');
    // The length goes in front in groups of seven bits, the high group first, with the top bit set
    // when another byte follows: 0x81 0x48 is 1 * 128 + 72 = 200.
    EXPECT_EQ(KeyOf(Binary(bytes)), "\x81\x48" + bytes);
    I_Value_Ptr const value = PlainValue(kTypeVarBinary);
    value->CopyFromIndex(KeyOf(Binary(bytes)).data(), false);
    EXPECT_EQ(Stored(value), bytes.substr(0, 20));
}

TEST(Binaries, HoldTextButNoNumbers) {
    I_Value_Ptr const value = PlainValue(kTypeVarBinary);
    value->put_String(String("7 Ω"));
    // Has no effect: the text stays, and get_Long gives 0 although the text begins with a 7.
    value->put_Long(5);
    EXPECT_EQ(TextOf(value), "7 Ω");
    EXPECT_EQ(value->get_Long(), 0);
    value->put_String(String("a\0Ω\0", 5));
    EXPECT_EQ(Stored(value), "a\0Ω\0"s);
    value->put_String("AB"_u);
    EXPECT_EQ(Stored(value), "A\0B\0"s);

    value->Init();
    value->Increment();
    EXPECT_EQ(Stored(value), std::string(20, 'b'));
}

}  // namespace
}  // namespace qmx::test
