/*
 * Joins several values into one compound and checks its index keys, comparisons and limits.
 * CompoundOf builds the value, KeyOf turns it into key bytes, and the compare methods take two
 * values, two keys, or a value and a key. Members of fixed size lie in the key without any header;
 * as soon as one has a variable size, a header with the total length comes first and later members
 * are found by walking over earlier ones. Positions of members start at 1.
 */
#include "QMX/publ/Values/Containers/Value_Compound.h"

#include "tests/QMX/Values/samples.h"

namespace qmx::test {
namespace {

using namespace std::string_literals;

smart_ptr<Value_Compound> CompoundOf(std::initializer_list<I_Value_Ptr> members) {
    auto const list = make_smart<Value_Compound::Members>();
    for (I_Value_Ptr const& member : members) list->AddItem(member);
    // The list gives the compound its member types but not their data: a compound fresh from it is
    // null. The loop below therefore assigns each datum separately.
    auto compound = make_smart<Value_Compound>(list);
    for (unsigned short position = 1; position <= members.size(); ++position)
        compound->get_SubValue(position)->Assign(*list->ItemAt(position));
    return compound;
}

TEST(Compounds, LayTheirMembersKeysEndToEnd) {
    auto const fixed = CompoundOf({Long(1), toValue_short(2)});
    EXPECT_EQ(KeyOf(fixed), Word(1) + "\2\0"s);
    char key[6];
    // The result is 8 although the key fills just six bytes, so it must not be taken for the
    // number of bytes written.
    EXPECT_EQ(fixed->CopyToIndex(key, false), 8U);

    // The two-byte header says 9 and does not count itself: 4 bytes for the long, 1 for the length
    // of the text and 4 for ab in UTF-16.
    EXPECT_EQ(KeyOf(CompoundOf({Long(1), Text("ab")})), "\x09\0"s + Word(1) + "\4a\0b\0"s);
}

// The first members are equal, so the result hangs on the second one, which can be reached only by
// measuring the first correctly. The 200 bytes need a length prefix of two bytes, and the nested
// compound brings a header of its own.
TEST(Compounds, FindTheMembersAfterOneOfVariableSize) {
    I_Value_Ptr const nested = CompoundOf({Text("ab"), Long(0)});
    for (I_Value_Ptr const& first : {Text("ab"), Binary(std::string(200, 'x')), VariantOf(Text("ab")), nested}) {
        auto const low = CompoundOf({first, Long(1)});
        auto const high = CompoundOf({first, Long(2)});
        EXPECT_LT(low->Compare(*high), 0);
        EXPECT_LT(low->CompareIndexValues(KeyOf(low).data(), KeyOf(high).data(), false), 0) << first->get_Type();
        EXPECT_GT(low->CompareToIndexValue(high.get(), KeyOf(low).data(), 0, false), 0) << first->get_Type();

        I_Value_Ptr const read = low->Clone(false);
        read->CopyFromIndex(KeyOf(high, true).data(), true);
        EXPECT_EQ(read->Compare(*high), 0) << first->get_Type();
    }
}

TEST(Compounds, SkipAKeyByItsOwnLengthWhenTheMemberCutsIt) {
    auto const read = CompoundOf({Text("a"), Long(0)});
    // The member keeps less than the six letters in the key. To reach the 7, the reader must
    // advance by the length written in the key and not by what the member kept.
    read->CopyFromIndex(KeyOf(CompoundOf({Text("abcdef"), Long(7)})).data(), false);
    EXPECT_EQ(read->get_SubValue(2)->get_Long(), 7);
}

TEST(Compounds, RefuseAKeyThatTheirHeaderCannotMeasure) {
    // The two bytes of the header can express at most 65,535. Two such parts need a little over
    // 60,000 bytes and fit, while three need over 90,000.
    I_Value_Ptr const part = Binary(std::string(30'000, 'x'));
    EXPECT_GT(KeyOf(CompoundOf({part, part})).size(), 60'000U);
    EXPECT_THROW(KeyOf(CompoundOf({part, part, part})), xFeatureError);
}

TEST(Compounds, RefuseToMeasureMoreThan32BitsHold) {
    // Two halves make exactly 2^32, which would wrap to 0 in 32 bits and look like a tiny
    // compound.
    constexpr unsigned kHalf = 1U << 31;
    I_Value_Ptr const blob = make_smart<Value_varbinary>(kHalf);
    auto const compound = CompoundOf({blob, blob});
    EXPECT_THROW(compound->get_Allocated(), xFeatureError);
    for (unsigned short const position : {1, 2}) compound->get_SubValue(position)->put_ByteLength(kHalf);
    EXPECT_THROW(compound->get_ByteLengthForIndex(), xFeatureError);
    EXPECT_THROW(compound->get_SubValue(1)->get_String(), std::length_error);
}

TEST(Compounds, RefuseAMissingMember) { EXPECT_THROW(CompoundOf({Long(1), nullptr}), xFeatureError); }

// The value 1,2 meets the key 1,9. Comparing one member gives equality. A count of 0 means as many
// as the effective count says: both at first, where 2 is less than 9, and one after it has been
// lowered.
TEST(Compounds, LookUpTheirLeadingMembers) {
    auto const sought = CompoundOf({Long(1), Long(2)});
    std::string const key = KeyOf(CompoundOf({Long(1), Long(9)}));
    EXPECT_EQ(sought->CompareToIndexValue(sought.get(), key.data(), 1, false), 0);
    EXPECT_LT(sought->CompareToIndexValue(sought.get(), key.data(), 0, false), 0);
    sought->put_EffectiveValueCount(1);
    EXPECT_EQ(sought->CompareToIndexValue(sought.get(), key.data(), 0, false), 0);
}

TEST(Compounds, PassOperationsOnToTheirMembers) {
    auto const compound = CompoundOf({ValueOf(kTypeLong, "1"), ValueOf(kTypeString, "a")});
    EXPECT_TRUE(compound->get_IsNullable());
    EXPECT_TRUE(I_Value_Ptr(CreateValueCompound(compound->get_SubValues()))->get_IsNull());
    EXPECT_EQ(compound->Clone(true)->Compare(*compound), 0);

    I_Value_Ptr const received = CompoundOf({Long(0), Text("")});
    Transfer(compound, received);
    EXPECT_EQ(received->Compare(*compound), 0);

    // The text 5 is converted for the long member. The other member becomes null, and that alone
    // makes the compound null.
    compound->Assign(*CompoundOf({Text("5"), NullValue(kTypeLong)}));
    EXPECT_EQ(compound->get_SubValue(1)->get_Long(), 5);
    EXPECT_TRUE(compound->get_IsNull());
    EXPECT_EQ(compound->get_SubValue(3), nullptr);
}

// Values are ordered by kind first: nulls, numbers, texts, dates, times, datetimes, binaries,
// compounds, variants, arrays. Within the numbers the type is irrelevant, so 97 is equal as an
// integer and as a float, but the text 97 stays behind all numbers, unlike in SmartCompare.
TEST(Compounds, OrderMembersOfAllTypesByWhatTheyHold) {
    // Each of one row equals the others there, and comes before all of the next rows.
    std::vector<I_Value_Ptr> const rows[] = {
        {NullValue(kTypeLong), NullValue(kTypeString), NullValue(kTypeDate)},
        {toValue_llong(-1), toValue_double(-1)},
        {toValue_bool(false), toValue_byte(0), toValue_double(0)},
        {toValue_llong(97), toValue_ulong(97), toValue_float(97)},
        {toValue_llong(9007199254740993)},
        {toValue_ullong(~0ULL)},
        {Text(""), ValueOf(kTypeText, "")},
        {Text("97"), ValueOf(kTypeText, "97")},
        {Text("a"), ValueOf(kTypeText, "a")},
        {toValue_date(2024, 1, 31)},
        {toValue_time(0, 0, 0, 0)},
        {toValue_datetime(2024, 1, 31, 0, 0, 0, 0)},
        {Binary("a"), Binary("a", kTypeFixedBinary)},
        {CompoundOf({Long(97)}), CompoundOf({toValue_double(97)})},
        {CompoundOf({Text("a")})},
        {VariantOf(Long(97))},
        {ArrayOf(kTypeLong, {Long(97)})},
    };
    for (auto const& left : rows)
        for (auto const& right : rows)
            for (I_Value_Ptr const& a : left)
                for (I_Value_Ptr const& b : right)
                    EXPECT_EQ(Sign(CompoundOf({a})->Compare(*CompoundOf({b}))), Sign(&left - &right))
                        << a->get_Type() << " in row " << &left - rows << ", " << b->get_Type() << " in row "
                        << &right - rows;
}

TEST(Compounds, RefuseFlatFormsAndStrangers) {
    auto const compound = CompoundOf({Long(1), Long(2)});
    auto const refusal = ThrowsCode<xFeatureError>(kErrFeatureNotSupported);
    EXPECT_THAT([&] { FlatFormOf(compound); }, refusal);
    EXPECT_THAT([&] { compound->Assign(*Long(1)); }, refusal);
    // Compounds with different numbers of members cannot be compared at all, whereas a shorter
    // array simply comes first.
    EXPECT_THAT([&] { compound->Compare(*CompoundOf({Long(1)})); }, refusal);
}

}  // namespace
}  // namespace qmx::test
