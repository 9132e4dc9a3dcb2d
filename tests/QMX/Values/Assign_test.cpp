/*
 * Assigns one scalar value to another and checks what the target holds afterwards, mainly through
 * its printed text. ValueOf builds a target with an old datum, Assign converts the source into it,
 * and TextOf prints the result. After the ordinary conversions come sources that yield no datum:
 * refused text, an empty value and a null. Targets that can be null and those that cannot react
 * differently to a refused text or a null, so both kinds are tried there.
 */
#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/toValue.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

// The old target matters where the source replaces just a part of it: a date put into 1/1/1999
// 10:11:12.13 keeps the time of day, and a time keeps the date. Text is read month first, so
// 5/6/2020 and 2020-05-06 give the same day.
TEST(ScalarAssignment, ConvertsBetweenCalendarAndMoneyTypes) {
    struct Row {
        unsigned from;
        char const* source;
        unsigned to;
        char const *before, *after;
    };
    for (auto [from, source, to, before, after] : {
             Row{kTypeDate, "5/6/2020", kTypeDateTime, "1/1/1999 10:11:12.13", "05/06/2020 10:11:12:013"},
             Row{kTypeTime, "1:2:3:4", kTypeDateTime, "1/1/1999 10:11", "01/01/1999 01:02:03:004"},
             Row{kTypeDateTime, "5/6/0020 1:2", kTypeDate, "1/1/1999", "05/06/0020"},
             Row{kTypeDateTime, "5/6/2020 1:2", kTypeTime, "9", "01:02:00:000"},
             Row{kTypeDate, "5/6/2020", kTypeTime, "9", "00:00:00:000"},
             Row{kTypeString, "2020-05-06", kTypeDate, "", "05/06/2020"},
             Row{kTypeVarBinary, "13:05:09.250 and more", kTypeTime, "", "13:05:09:250"},
             Row{kTypeDateTime, "5/6/2020 1:2:3", kTypeString, "", "05/06/2020 01:02:03:"},
             Row{kTypeLong, "5", kTypeMoney, "", "5.0000"},
             Row{kTypeMoney, "-2.5", kTypeLong, "", "-3"},
             Row{kTypeMoney, "2.5", kTypeFloat, "", "2.50000"},
         }) {
        I_Value_Ptr const target = ValueOf(to, before);
        I_Value_Ptr const given = internal::CreateValueOfSize(from, false, 30);
        given->put_String(source);
        target->Assign(*given);
        EXPECT_EQ(TextOf(target), after) << source;
    }
}

// Day 45 makes ConvertValue throw, but Assign lets nothing out: the nullable target turns null,
// while the plain one keeps its old date.
TEST(ScalarAssignment, NeverThrowsAndLeavesNoStaleDatumInANullableTarget) {
    I_Value_Ptr const refused = toValue_string("12/45/2020");
    I_Value_Ptr const nullable = ValueOf(kTypeDate, "1/2/2003"), plain = toValue_date(2003, 1, 2);
    nullable->Assign(*refused);
    plain->Assign(*refused);
    EXPECT_TRUE(nullable->get_IsNull());
    EXPECT_EQ(TextOf(plain), "01/02/2003");
    EXPECT_THAT([&] { ConvertValue(refused.get(), PlainValue(kTypeDate).get()); },
                ThrowsCode<xValueError>(kErrDateRange));
}

TEST(ScalarAssignment, MakesADateEmptyForAnEmptySourceWithoutABuffer) {
    for (unsigned const type : {kTypeDate, kTypeTime, kTypeDateTime}) {
        for (unsigned const sourceType : {kTypeVarBinary, kTypeString}) {
            I_Value_Ptr const source = PlainValue(sourceType), target = ValueOf(type, "");
            source->put_Allocated(0);
            // Moves the target off its empty state, so that equality with a fresh value proves
            // that Assign reset it.
            target->Increment();
            target->Assign(*source);
            EXPECT_EQ(TextOf(target), TextOf(PlainValue(type))) << sourceType << " to " << type;
        }
    }
}

TEST(ScalarAssignment, EmptiesTheTargetForANullSource) {
    I_Value_Ptr const plain = toValue_long(7), nullable = ValueOf(kTypeLong, "7");
    plain->Assign(*NullValue(kTypeShort));
    nullable->Assign(*NullValue(kTypeShort));
    EXPECT_EQ(TextOf(plain), "0");
    EXPECT_TRUE(nullable->get_IsNull());
}

}  // namespace
}  // namespace qmx::test
