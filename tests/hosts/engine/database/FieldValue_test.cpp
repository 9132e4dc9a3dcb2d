#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "tests/QMX/Values/samples.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

TEST(FieldValue, HasEveryFormOfAValueOfItsDatumsType) {
    TestDatabase const db("CREATE TABLE t (a); INSERT INTO t VALUES (500)");
    auto const table = db->table("t");
    table->FirstRecord();
    I_Value_Ptr const value = table->Field(1)->get_Value(kAccess_ForUpdate);

    for (I_Value_Ptr const& plain : {ValueOf(kTypeLLong, "-7"), ValueOf(kTypeDouble, "2.5"),
                                     ValueOf(kTypeText, "é and more"), Binary(std::string_view("A\0\xFF", 3))}) {
        SCOPED_TRACE(plain->get_Type());
        value->Assign(*plain);
        EXPECT_EQ(value->get_Type(), plain->get_Type());
        EXPECT_EQ(value->get_Category(), plain->get_Category());
        EXPECT_EQ(value->get_Length(), plain->get_Length());
        EXPECT_EQ(TextOf(value, 3), TextOf(plain, 3));
        EXPECT_EQ(value->get_Double(), plain->get_Double());
        EXPECT_EQ(FlatFormOf(value), FlatFormOf(plain));
        EXPECT_EQ(KeyOf(value, true), KeyOf(plain, true));
        EXPECT_EQ(value->Compare(*plain), 0);
        EXPECT_EQ(plain->Compare(*value), 0);
        EXPECT_EQ(Stored(VariantOf(value)), Stored(VariantOf(plain)));
        EXPECT_EQ(TextOf(ConvertValue(*value, kTypeString)), TextOf(ConvertValue(*plain, kTypeString)));

        // A value takes these forms only from its own type.
        I_Value_Ptr const copy = value->Clone(true);
        copy->Increment();
        EXPECT_NE(Stored(copy), Stored(plain));
        copy->FromBinaryRepresentation(FlatFormOf(value).data());
        EXPECT_EQ(Stored(copy), Stored(plain));
        copy->Increment();
        Transfer(value, copy);
        EXPECT_EQ(Stored(copy), Stored(plain));
    }
}

TEST(FieldValue, RefusesWhatSqlCannotHoldAndKeepsItsDatum) {
    TestDatabase const db("CREATE TABLE t (a REAL)");
    I_Value_Ptr const value = db->table("t")->Field(1)->get_Value(kAccess_ForAdd);
    value->put_IsNull(false);
    EXPECT_EQ(value->get_Type(), kTypeDouble);
    EXPECT_THAT([&] { value->put_ULLong(1ULL << 63); }, IsRefused());
    EXPECT_THAT([&] { value->Assign(*I_Value_Ptr(toValue_ullong(1ULL << 63))); }, IsRefused());
    EXPECT_EQ(value->get_Type(), kTypeDouble);
    value->Assign(*ArrayOf(kTypeLong, {Long(1)}));
    EXPECT_TRUE(value->get_IsNull());
}

TEST(FieldValue, LeavesNoTextOfAnotherFieldInABuffer) {
    TestDatabase const db(
        "CREATE TABLE t (a TEXT, b INTEGER, c BLOB, d REAL);"
        "INSERT INTO t VALUES ('Bob', NULL, X'78', 2.5)");
    auto const table = db->table("t");
    table->FirstRecord();
    char text[11];
    UChar wide[11];
    std::string shown;
    for (auto const& field : *table->get_Fields()) {
        field->get_Value()->get_String(text, 10);
        shown += text + std::string(";");
        field->get_Value()->get_String(wide, 10);
        EXPECT_EQ(field->IsNull(), wide[0] == 0);
        char beyond = '?';
        field->get_Value()->get_String(&beyond, 0);
        EXPECT_EQ(beyond, '?');
    }
    EXPECT_EQ(shown, "Bob;;x;       2.5;");
}

}  // namespace
}  // namespace qmx::test
