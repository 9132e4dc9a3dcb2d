/*
 * Takes two sample data of many value types, nullable and plain, through their text, flat, packet
 * and key forms, and through cloning, comparison and conversion. Make builds a value from a
 * sample's text, and the parameterized fixture holds a low and a high one, which the tests may
 * change since each gets its own. Forms are checked by turning a copy of the high value into the
 * low one. The last test compares the table of convertors with sets that list the permitted
 * targets of a source type.
 */
#include <set>

#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "tests/QMX/Values/samples.h"
#include "tests/support/qmx/FakeEnumType.h"

namespace qmx::test {
namespace {

/// The texts of two data of a type, the smaller first.
struct Sample {
    unsigned type;
    // Smaller by the order of the type, which need not be that of the text: "red" comes before
    // "green" in the enum, and 12/31/1999 before 01/02/2020.
    char const* low;
    char const* high;
};

// Several pairs would sort wrongly if little-endian bytes were compared from the front: 255 is FF
// 00 and 65000 is E8 FD, so the smaller number has the larger first byte.
constexpr Sample kSamples[] = {
    {kTypeBoolean, "0", "1"},
    {kTypeByte, "7", "200"},
    {kTypeShort, "-300", "2"},
    {kTypeUShort, "255", "65000"},
    {kTypeMedium, "-70000", "5"},
    {kTypeUMedium, "255", "70000"},
    {kTypeLong, "-2147483648", "42"},
    {kTypeULong, "255", "4294967295"},
    {kTypeLLong, "-9223372036854775808", "42"},
    {kTypeULLong, "255", "18446744073709551615"},
    {kTypeFloat, "-2.50000", "100.25000"},
    {kTypeDouble, "-1234567.500000", "12345678.250000"},
    {kTypeDate, "12/31/1999", "01/02/2020"},
    {kTypeTime, "09:59:58:007", "13:05:09:250"},
    {kTypeDateTime, "12/31/1999 23:59:59:999", "01/02/2020 00:00:01:000"},
    {kTypeString, "apple", "Zebra é"},
    {kTypeVarChar, "1", "2"},
    {kTypeFixedBinary, "abc", "b"},
    {kTypeVarBinary, "ab", "abc"},
    {kTypeBLOB, "1", "256"},
    {kTypeText, "a text of more than twenty characters", "B"},
    {kTypePicture, "1", "256"},
    {kTypeRecID, "1", "256"},
    {kTypeOID, "1", "4294967296"},
    {kTypeObjectPtr, "1", "256"},
    {kTypeEnum8, "red", "green"},
    {kTypeEnum16, "red", "green"},
    {kTypeMoney, "-12.3400", "5.0001"},
    {kTypeVariant, "1", "2"},
    {kTypeArray, "1", "2"},
    {kTypeJSON, "[1]", "[2]"},
    {kTypeJSONB, "ab", "b"},
};

// Gives a value ready to receive a datum; a nullable one starts as null. Some types need
// preparation first: an enum its list of names, a JSONB value some allocated room, and an array an
// item type and a size.
I_Value_Ptr MakeEmpty(unsigned type, bool nullable) {
    unsigned short const flags = nullable ? kNullableValueFlag : 0;
    if (type == kTypeEnum8 || type == kTypeEnum16) {
        auto const colors =
            make_smart<FakeEnumType>(std::vector<String>{"red", "green"}, type == kTypeEnum8 ? 255 : 65535);
        return internal::CreateValue_Enum(colors, flags);
    }
    I_Value_Ptr value = internal::CreateValue(type, flags);
    if (type == kTypeJSONB) value->put_Allocated(20);
    if (auto* const array = query<I_ValueArray>(value)) {
        array->put_ItemsType(kTypeLong);
        array->put_DimSize(1);
    }
    return value;
}

I_Value_Ptr Make(unsigned type, bool nullable, char const* text) {
    I_Value_Ptr value = MakeEmpty(type, nullable);
    // Arrays and variants do not take their datum through put_String here. An array gets it as
    // item 1, its only one, and a variant by assignment from a text value.
    if (auto* const array = query<I_ValueArray>(value))
        array->put_ValueAt(1, Text(text));
    else if (type == kTypeVariant)
        value->Assign(*Text(text));
    else
        value->put_String(text);
    return value;
}

class EveryType : public testing::TestWithParam<std::tuple<Sample, bool>> {
protected:
    // Members are initialized in this order, and the two values below depend on the sample and the
    // flag.
    Sample const sample = std::get<0>(GetParam());
    bool const nullable = std::get<1>(GetParam());
    I_Value_Ptr const low = Make(sample.type, nullable, sample.low);
    I_Value_Ptr const high = Make(sample.type, nullable, sample.high);

    /// Expects `fill` to turn a value that holds the high datum into one that holds the low datum.
    void ExpectToGiveLow(char const* form, auto fill) {
        // Starting from a clone of the high value means that a fill that does nothing is noticed,
        // and that the next form starts afresh.
        I_Value_Ptr const copy = high->Clone(true);
        fill(copy);
        EXPECT_EQ(Stored(copy), Stored(low)) << form;
        EXPECT_EQ(copy->Compare(*low), 0) << form;
    }
};

// The type number and the prefix make the test names unique, as long as a type has just one row in
// the samples.
INSTANTIATE_TEST_SUITE_P(Values, EveryType, testing::Combine(testing::ValuesIn(kSamples), testing::Bool()),
                         [](auto const& row) {
                             return (std::get<1>(row.param) ? "nullable_" : "plain_") +
                                    std::to_string(std::get<0>(row.param).type);
                         });

TEST_P(EveryType, SurvivesEachOfItsForms) {
    if (sample.type != kTypeVariant && sample.type != kTypeArray) {
        EXPECT_EQ(TextOf(low), sample.low);
        EXPECT_EQ(TextOf(high), sample.high);
        ExpectToGiveLow("text", [&](auto const& copy) { copy->put_String(low->get_String()); });
    }
    ExpectToGiveLow("flat", [&](auto const& copy) { copy->FromBinaryRepresentation(FlatFormOf(low).data()); });
    ExpectToGiveLow("packet", [&](auto const& copy) { Transfer(low, copy); });
    // The second assignment is from the value to itself, which must not lose the datum.
    ExpectToGiveLow("assign", [&](auto const& copy) { copy->Assign(*low), copy->Assign(*copy); });
    // The same flag has to be used for making a key and for reading it.
    for (bool const swap : {false, true}) {
        // A key never enlarges a text.
        ExpectToGiveLow("key", [&](auto const& copy) {
            copy->put_Allocated(low->get_Allocated());
            // Relies on the allocated size set just before, because the copy was made for the high
            // datum and the key comes from the low one.
            copy->CopyFromIndex(KeyOf(low, swap).data(), swap);
        });
    }
}

TEST_P(EveryType, ClonesWithOrWithoutItsDatum) {
    high->put_IsRemote(true);
    I_Value_Ptr const copy = high->Clone(true);
    I_Value_Ptr const empty = high->Clone(false);
    std::string const datum = Stored(high);
    // Changes the original after its datum was noted, so a clone that shared the datum would now
    // show the low one.
    high->Assign(*low);

    EXPECT_EQ(Stored(copy), datum);
    EXPECT_NE(Stored(empty), datum);
    EXPECT_FALSE(copy->get_IsNull());
    // Without a datum a nullable clone is null, while a plain one cannot be.
    EXPECT_EQ(empty->get_IsNull(), high->get_IsNullable());
    for (I_Value_Ptr const& clone : {copy, empty}) {
        EXPECT_EQ(clone->get_Type(), high->get_Type());
        EXPECT_EQ(clone->get_IsNullable(), high->get_IsNullable());
        EXPECT_TRUE(clone->get_IsRemote());
    }
}

TEST_P(EveryType, SortsNullFirst) {
    // Nullable whatever the parameter says, so that plain values are compared with null too.
    I_Value_Ptr const null = MakeEmpty(sample.type, true);
    ASSERT_TRUE(null->get_IsNull());
    EXPECT_LT(null->Compare(*low), 0);
    EXPECT_GT(low->Compare(*null), 0);
    EXPECT_EQ(null->Compare(*null->Clone(true)), 0);

    low->Assign(*null);
    // Assigning null makes just a nullable value null; a plain one stays not null.
    EXPECT_EQ(low->get_IsNull(), low->get_IsNullable());
}

TEST_P(EveryType, OrdersKeysAsItOrdersValues) {
    struct Pair {
        I_Value_Ptr left, right;
        int order;
    };
    for (auto const& [left, right, order] : {Pair{low, high, -1}, Pair{high, low, 1}, Pair{low, low, 0}}) {
        EXPECT_EQ(Sign(left->Compare(*right)), order);
        // Serves only to compare keys of its type, and its own empty datum is not one of the
        // operands.
        I_Value_Ptr const judge = MakeEmpty(sample.type, nullable);
        for (bool const swap : {false, true}) {
            EXPECT_EQ(Sign(judge->CompareIndexValues(KeyOf(left, swap).data(), KeyOf(right, swap).data(), swap)),
                      order);
            EXPECT_EQ(Sign(judge->CompareToIndexValue(left.get(), KeyOf(right, swap).data(), 0, swap)), order);
        }
    }
}

/// Runs a conversion; refusing the datum is one of its outcomes.
void Attempt(auto conversion) try { conversion(); } catch (xValueError const&) {
}

TEST_P(EveryType, ConvertsAndComparesWithEveryOtherType) {
    // The third source is null in the nullable runs and an empty datum in the plain ones.
    for (I_Value_Ptr const& source : {low, high, MakeEmpty(sample.type, nullable)}) {
        // Goes one past kTypeJSONB, so that the number after it is tried as well.
        for (unsigned type = 0; type <= kTypeJSONB + 1; ++type) {
            Attempt([&] {
                I_Value_Ptr const made = ConvertValue(*source, type);
                // A conversion must yield a value for exactly those types of which a plain value
                // can be made. A failed assertion leaves only the lambda, and the loop goes on.
                ASSERT_EQ(bool(made), bool(PlainValue(type))) << type;
                // A null source must stay null in the new type.
                EXPECT_TRUE(!made || !source->get_IsNull() || made->get_IsNull()) << type;
            });
        }
        for (Sample const& other : kSamples) {
            // Made anew for each pair, since the conversion and the assignment below may change
            // it.
            I_Value_Ptr const target = Make(other.type, nullable, other.low);
            // The result is not checked; the comparison may refuse the datum but must not fail in
            // another way.
            Attempt([&] { SmartCompare(source, target); });
            Attempt([&] {
                bool const converted = ConvertValue(source.get(), target.get());
                if (sample.type == kTypeVariant || other.type == kTypeVariant) return;
                // The returned flag must agree with the table of convertors. If the datum is
                // refused, the exception skips this check.
                EXPECT_EQ(converted, get_Convertor(source->get_Type(), target->get_Type()) != nullptr) << other.type;
            });
            Attempt([&] { target->Assign(*source); });
        }
    }
}

using Types = std::set<unsigned>;

// The left set is taken by value, so the named sets used in a sum stay unchanged, and members in
// both count once.
Types operator+(Types left, Types const& right) {
    left.insert(right.begin(), right.end());
    return left;
}

// Spells out the expected table by groups of types. Numbers and enums reach the common targets and
// money, dates only the common ones, and binaries also each other. Money reaches no dates but is
// the sole source for kTypeLDouble. An array converts only to an array, and a type not named here,
// such as kTypeBLOB, to nothing.
Types TargetsOf(unsigned source) {
    Types const numbers{kTypeBoolean, kTypeByte,  kTypeShort, kTypeUShort,    kTypeMedium,     kTypeUMedium,
                        kTypeLong,    kTypeULong, kTypeLLong, kTypeULLong,    kTypeFloat,      kTypeDouble,
                        kTypeDecimal, kTypeRecID, kTypeOID,   kTypeObjectPtr, kTypeObjectsPtr, kTypeTimeStamp};
    Types const enums{kTypeEnum, kTypeEnum8, kTypeEnum16}, dates{kTypeDate, kTypeTime, kTypeDateTime};
    Types const texts{kTypeString, kTypeVarChar, kTypeText}, binaries{kTypeFixedBinary, kTypeVarBinary};
    Types const common = numbers + enums + dates + texts;

    if (numbers.contains(source) || enums.contains(source)) return common + Types{kTypeMoney};
    if (dates.contains(source) || source == kTypeVariant) return common;
    if (texts.contains(source) || source == kTypeJSON) return common + Types{kTypeMoney, kTypeJSON};
    if (binaries.contains(source)) return common + binaries;
    if (source == kTypeMoney) return numbers + enums + texts + Types{kTypeLDouble, kTypeMoney};
    return source == kTypeArray ? Types{kTypeArray} : Types{};
}

TEST(ConversionMatrix, HasExactlyTheseEntries) {
    for (unsigned source = 0; source <= kTypeUserDefined; ++source) {
        Types found;
        for (unsigned target = 0; target <= kTypeUserDefined; ++target) {
            if (get_Convertor(source, target)) found.insert(target);
        }
        // Comparing whole sets reports an entry too many as well as a missing one.
        EXPECT_EQ(found, TargetsOf(source)) << source;
    }
}

}  // namespace
}  // namespace qmx::test
