/*
 * Stores values of other types in a variant and checks the bytes, the value handed back and the
 * null state. The storage is one byte for the type followed by the flat form of the value; HeldBy
 * decodes it again. PutBytes bypasses the encoding to offer malformed storage, which is noticed
 * when the value is asked for and not when the bytes are put. The remaining tests cover
 * comparison, index keys and the transfer through a packet.
 */
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "tests/QMX/Values/samples.h"

namespace qmx::test {
namespace {

using namespace std::string_literals;

I_Value_Ptr HeldBy(I_Value_Ptr const& variant) { return query<I_ValueVariant>(variant)->get_VariantValue(); }

TEST(Variants, StoreTheTypeAndTheFlatForm) {
    // 8 is the type of a long, and its four bytes follow directly. The text below has a variable
    // size, so a word with its length in bytes, 4 for two UTF-16 characters, stands in between.
    EXPECT_EQ(Stored(VariantOf(Long(7))), "\x08" + Word(7));

    I_Value_Ptr const text = VariantOf(toValue_text("ab"));
    EXPECT_EQ(Stored(text), "\x18" + Word(4) + "a\0b\0"s);
    EXPECT_EQ(query<I_ValueVariant>(text)->get_VariantValueType(), kTypeText);
    // The variant remembers the type text, but the value it hands out is a string.
    EXPECT_EQ(HeldBy(text)->get_Type(), kTypeString);
    EXPECT_EQ(TextOf(HeldBy(text)), "ab");
}

TEST(Variants, KeepAClientsSingleByteTextReadable) {
    I_Value_Ptr const narrow = internal::CreateValue_String(0, 9, nullptr, true);
    narrow->put_String("abc");
    EXPECT_EQ(TextOf(HeldBy(VariantOf(narrow))), "abc");
}

TEST(Variants, RefuseSomeTypes) {
    auto const variant = make_smart<Value_Variant>(nullptr);
    variant->put_VariantValue(Long(7));
    // The message parameter is checked along with the exception. After the refusal the variant is
    // empty: the earlier 7 is gone and does not come back.
    try {
        variant->put_VariantValue(PlainValue(kTypeObjectPtr));
        ADD_FAILURE();
    } catch (xFeatureError const& error) {
        EXPECT_EQ(error.get_Param(1), "ObjectPtr-type value as Variant");
    }
    EXPECT_EQ(variant->get_VariantValueType(), kTypeEmpty);
    // For the same pair of types ConvertValue reports failure by its result and does not throw.
    EXPECT_FALSE(ConvertValue(PlainValue(kTypeObjectPtr).get(), variant.get()));
}

TEST(Variants, ThatCannotBeNullEmptyTheirDatum) {
    auto const variant = make_smart<Value_Variant>(nullptr);
    variant->put_VariantValue(Text("abc"));
    variant->put_VariantValue(NullValue(kTypeLong));
    // A null put into a variant that cannot be null leaves an empty datum, printed as an empty
    // text. Setting the null state directly, as below, prints NULL instead.
    EXPECT_EQ(Variant2String(variant.get()), "''");

    variant->put_VariantValue(Binary("abc", kTypeJSONB));
    variant->put_IsNull(true);
    EXPECT_EQ(variant->get_VariantValueType(), kTypeEmpty);
    EXPECT_EQ(Variant2String(variant.get()), "NULL");
}

// Compare gives -1 in both directions when the stored lengths differ, so its sign cannot be used
// for sorting such variants. The comparison with an index key does tell them apart.
TEST(Variants, OfDifferentLengthsHaveNoOrder) {
    I_Value_Ptr const longer = VariantOf(Long(7));
    I_Value_Ptr const shorter = VariantOf(toValue_short(7));
    EXPECT_EQ(longer->Compare(*shorter), -1);
    EXPECT_EQ(shorter->Compare(*longer), -1);
    EXPECT_GT(longer->CompareToIndexValue(longer.get(), KeyOf(shorter).data(), 0, false), 0);
}

TEST(Variants, RefuseMalformedStorage) {
    I_Value_Ptr const variant = NullValue(kTypeVariant);
    // Among these are a long with three of its four bytes, a length word cut after one byte, and a
    // length of 4 with three bytes behind it.
    for (std::string const& storage :
         {"\x08\1\2\3"s, "\x88"s, "\x13\4"s, "\x13" + Word(4) + "abc", "\x16" + Word(0xFFFFFFFF), "\x27" + Word(9)}) {
        PutBytes(variant, storage);
        EXPECT_THAT([&] { HeldBy(variant); }, ThrowsCode<xValueError>(kErrArrayBinaryForm)) << storage;
    }
    // A type that is not known gives no value, and no exception either.
    PutBytes(variant, "\x37unknown");
    EXPECT_FALSE(HeldBy(variant));
}

TEST(Variants, HoldNothingForAStoredNullArray) {
    I_Value_Ptr const variant = NullValue(kTypeVariant);
    // The inner form has eight bytes, a type and a size without a flag byte: a null array. The
    // variant then hands out no value at all.
    PutBytes(variant, "\x27" + Word(8) + Word(kTypeLong) + Word(0xFFFF));
    EXPECT_FALSE(HeldBy(variant));
}

TEST(Variants, KeepNothingOnceMadeNull) {
    I_Value_Ptr const sent = VariantOf(Long(7));
    sent->put_IsNull(true);
    // The key must not depend on what the variant held before, or equal nulls would land in
    // different places of an index.
    EXPECT_EQ(KeyOf(sent), KeyOf(NullValue(kTypeVariant)));
    I_Value_Ptr const read = VariantOf(Long(8));
    read->FromBinaryRepresentation(FlatFormOf(sent).data());
    EXPECT_TRUE(read->get_IsNull());

    I_Value_Ptr const received = VariantOf(Long(8));
    Transfer(sent, received);
    EXPECT_TRUE(received->get_IsNull());

    // Lifting the null state does not bring back the 7.
    sent->put_IsNull(false);
    EXPECT_FALSE(sent->get_IsNull());
    EXPECT_FALSE(HeldBy(sent));
}

TEST(Variants, TravelWithTextInThePacketsEncoding) {
    MemoryPacket packet;
    packet.converter = GetConverter_UTF8();
    Send(VariantOf(Text("a€")), packet);
    // The length counts bytes in the packet's encoding: 1 for the letter and 3 for the euro sign
    // in UTF-8. In UTF-16 it would be 2 + 2, so this 4 alone does not show which encoding was
    // used; the text does.
    EXPECT_EQ(std::get<std::string>(packet.items.back()), Word(4) + "a€");

    I_Value_Ptr const received = NullValue(kTypeVariant);
    Receive(received, packet);
    EXPECT_EQ(TextOf(HeldBy(received)), "a€");

    // Three bytes cannot even hold the four-byte length word that text starts with.
    packet.items = {false, unsigned{kTypeString}, 3U, "abc"s};
    EXPECT_THAT([&] { Receive(received, packet); }, ThrowsCode<xValueError>(kErrArrayBinaryForm));
}

}  // namespace
}  // namespace qmx::test
