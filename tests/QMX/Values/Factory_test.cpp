/*
 * Tests how values are made: by type number through a registry of creators, or straight from
 * native data with the toValue functions. The registry is shared by the whole process and the
 * first creator for a type stays, so a later registration changes nothing. Some types are served
 * by the class of another type and report that one as their own. The interfaces of a value share a
 * single reference count.
 */
#include "QMX/publ/Base/I_Serializable.h"
#include "QMX/publ/Values/Dates/I_ValueDate.h"
#include "QMX/publ/Values/Numbers/I_ValueApproximate.h"
#include "QMX/publ/Values/StandardCreators.h"
#include "QMX/publ/Values/toValue.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

TEST(ValueFactory, MakesNothingForTypesWithoutACreator) {
    for (unsigned const type : {0, 1, 14, 15, 26, 27, 31, 32, 33, 34, 35, 36, 98, 99, 100})
        EXPECT_FALSE(PlainValue(type)) << type;
}

TEST(ValueFactory, ServesSomeTypesWithAnotherTypesClass) {
    struct Row {
        unsigned asked, made;
        bool nullable;
    };
    // Blob and picture values report the same type as a record id, but they start out null.
    for (auto [asked, made, nullable] : {Row{kTypeRecID, kTypeULong, false}, Row{kTypeOID, kTypeULLong, false},
                                         Row{kTypeBLOB, kTypeULong, true}, Row{kTypePicture, kTypeULong, true}}) {
        I_Value_Ptr const value = PlainValue(asked);
        EXPECT_EQ(value->get_Type(), made) << asked;
        EXPECT_EQ(value->get_IsNull(), nullable) << asked;
    }
}

TEST(ValueFactory, ReadsOnlyTheNullableFlagAndMarksRemoteValues) {
    // 0xFFFE sets each of the sixteen bits but the lowest, and none of them may make the value
    // nullable. A count of 1 shows that the smart pointer took over the first reference without
    // adding another.
    I_Value_Ptr const value = internal::CreateValue(kTypeLong, 0xFFFE, nullptr, nullptr, true);
    EXPECT_FALSE(value->get_IsNullable());
    EXPECT_EQ(value->get_RefsCount(), 1u);
    EXPECT_TRUE(value->get_IsRemote());
    EXPECT_TRUE(value->Clone(false)->get_IsRemote());
}

TEST(ValueFactory, KeepsTheFirstRegistration) {
    // Nothing here removes the registration, so the number has to differ from those of the
    // standard types and of other tests.
    constexpr unsigned kHostType = 4711;
    // A null creator is refused and does not occupy the number, as the next registration shows.
    EXPECT_FALSE(RegisterValue(kHostType, nullptr));
    EXPECT_TRUE(RegisterValue(kHostType, CreateValueShort));
    EXPECT_FALSE(RegisterValue(kHostType, CreateValueByte));
    EXPECT_FALSE(RegisterValue(kTypeLong, CreateValueByte));
    // Registering the standard creators a second time must not replace those in place either.
    internal::RegisterStandardValues();

    EXPECT_EQ(PlainValue(kHostType)->get_Type(), kTypeShort);
    EXPECT_EQ(PlainValue(kTypeLong)->get_Type(), kTypeLong);
}

TEST(ValueFactory, PassesASizeInTheFormThatTheCreatorReads) {
    I_Value_Ptr const real = internal::CreateValueOfSize(kTypeDouble, false, 11);
    EXPECT_EQ(query<I_ValueApproximate>(real)->get_Precision(), 11);

    // A date has no precision, so the same 11 must leave it empty and printing in the default
    // format.
    I_Value_Ptr const date = internal::CreateValueOfSize(kTypeDate, false, 11);
    EXPECT_EQ(TextOf(date), "00/00/0000");
}

TEST(Values, AnswerOnlyTheirOwnInterfacesAndShareOneCount) {
    I_Value_Ptr const date = NullValue(kTypeDate);
    smart_ptr<I_ValueDate> const fields = query<I_ValueDate>(date);
    // One reference is held by each of the two pointers, on the same object.
    EXPECT_EQ(date->get_RefsCount(), 2u);
    EXPECT_EQ(fields->QueryInterface(kIID_Unknown), date.get());
    EXPECT_TRUE(query<I_Serializable>(fields));
    EXPECT_FALSE(query<I_ValueApproximate>(date));
    EXPECT_FALSE(query<I_ValueDate>(PlainValue(kTypeLong)));
}

TEST(Values, AreMadeFromNativeData) {
    struct Row {
        I_Value_Ptr value;
        unsigned type;
        char const* text;
    };
    // 256 has a zero low byte, so it has to be compared with zero and not cut to a byte, or true
    // would become false. The year 5 stays 0005, as toValue_date applies no century rule.
    for (auto const& [value, type, text] : {
             Row{toValue_bool(256), kTypeBoolean, "1"},
             Row{toValue_medium(-5), kTypeMedium, "-5"},
             Row{toValue_ullong(~0ull), kTypeULLong, "18446744073709551615"},
             Row{toValue_float(1.5f), kTypeFloat, "1.50000"},
             Row{toValue_double(1.5), kTypeDouble, "       1.500000"},
             Row{toValue_date(5, 3, 7), kTypeDate, "03/07/0005"},
             Row{toValue_time(13, 5, 9, 250), kTypeTime, "13:05:09:250"},
             Row{toValue_datetime(2020, 12, 31, 23, 59, 58, 7), kTypeDateTime, "12/31/2020 23:59:58:007"},
         }) {
        EXPECT_EQ(TextOf(value), text);
        EXPECT_EQ(value->get_Type(), type) << text;
        EXPECT_FALSE(value->get_IsNullable()) << text;
    }
}

}  // namespace
}  // namespace qmx::test
