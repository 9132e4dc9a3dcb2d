/*
 * Tests how fields and enum types are created, how the values of a record are collected and how a
 * cursor is copied into a new table. Where the exact request to the engine matters, a
 * ScriptedCursor stands in for the table and notes the type, flags and properties of each
 * CreateField() call, which CreatedIn() turns into text. The other tests run real SQL in a
 * TestDatabase and compare the rows that come out.
 */
#include "QMX/publ/Properties/PropertyContainer.h"
#include "QMX/publ/Properties/SchemaProperties.h"
#include "QMX/publ/Sql/Schema/CursorCopy.h"
#include "QMX/publ/Sql/Schema/FieldCreation.h"
#include "QMX/publ/Sql/Schema/RecordValues.h"
#include "tests/QMX/Sql/StandIns.h"
#include "tests/support/qmx/FakeEnumType.h"

namespace qmx::test {
namespace {

using namespace ksql;
using testing::ElementsAre;

/// "type/flags", then the properties, with the values of numbers and texts: "19/1 maxlen=5".
std::vector<std::string> CreatedIn(ScriptedCursor const& table) {
    std::vector<std::string> fields;
    for (auto const& [type, flags, properties] : table.created) {
        // Tells a missing container, "38/1 none", from one that is there but empty, "37/0".
        std::string text = std::to_string(type) + '/' + std::to_string(flags) + (properties ? "" : " none");
        for (unsigned position = 1; properties && position <= properties->get_Count(); ++position) {
            auto const property = properties->get_Property(position);
            text += ' ' + Utf8(property->get_Name());
            // Just numbers and texts show their value; properties that hold an object, such as
            // Target or EnumType, appear by name.
            if (dynamic_cast<PropertyLong*>(property.get())) text += '=' + std::to_string(property->get_Long());
            if (dynamic_cast<PropertyString*>(property.get())) text += '=' + Utf8(property->get_String());
        }
        fields.push_back(text);
    }
    return fields;
}

TEST(FieldCreation, HandsTheEngineEachKindsProperties) {
    TestDatabase const db("CREATE TABLE target (a)");
    auto const t = make_smart<ScriptedCursor>(db);
    // Without a method text a numeric field needs no property and passes no container at all; the
    // next call gets one for "a+1".
    CreateNumericField(t, "f", kTypeShort, 9, "");
    CreateNumericField(t, "f", kTypeLong, 0, "a+1");
    // A precision of 0 is left out, so Scale=5 stands alone, while a string's length of 0 is still
    // written as maxlen=0.
    CreateFloatField(t, "f", 0, "", 0, 5);
    CreateDoubleField(t, "f", 0, "m", 7, 2);
    CreateStringField(t, "f", 0, 1, "");
    CreateVarCharField(t, "f", 5, 1, "m");
    CreateVarBinaryField(t, "f", 6, 1, "");
    CreateBLOBField(t, "f", 32, 1);
    CreateTextField(t, "f", 64, 1, "m");
    CreatePictureField(t, "f", 128, 1);
    CreateObjectPtr(t, "f", db->table("target"), kOnDelete_Cascade, 0, "");
    CreateObjectPtr(t, "f", db->table("target"), kOnDelete_SetNull, 0, "up");
    // The limit of the enum type selects the field type: 255 gives 33 and 65535 gives 34. The
    // limit of 1000, further down, is neither and is refused before a field is requested, so it
    // leaves no entry in the list.
    CreateEnumField(t, "f", make_smart<FakeEnumType>(std::vector<String>(), 255), 0);
    CreateEnumField(t, "f", make_smart<FakeEnumType>(std::vector<String>(), 65535), 0);
    CreateMoneyField(t, "f", 0, "");
    CreateVariantField(t, "f", 1);
    CreateArrayField(t, "f", kTypeLong, 3, 0);
    EXPECT_THAT([&] { CreateEnumField(t, "f", make_smart<FakeEnumType>(std::vector<String>(), 1000), 0); },
                IsRefused());

    EXPECT_THAT(CreatedIn(*t),
                testing::ElementsAreArray(
                    {"4/9 none", "8/0 METHOD_TEXT=a+1", "12/0 Scale=5", "13/0 Precision=7 Scale=2 METHOD_TEXT=m",
                     "19/1 maxlen=0", "20/1 maxlen=5 METHOD_TEXT=m", "22/1 maxlen=6", "23/1 segmentSize=32",
                     "24/1 segmentSize=64 METHOD_TEXT=m", "25/1 segmentSize=128", "30/0 Target OnDeletion=2",
                     "30/0 Target OnDeletion=1 LINK_NAME=up", "33/0 EnumType", "34/0 EnumType", "37/0", "38/1 none",
                     "39/0 arrayitemtype=8 arrayitemcount=3"}));
}

TEST(FieldCreation, DropsAnEnumTypeThatTheEngineDoesNotComplete) {
    TestDatabase const db;
    auto const names = make_smart<ArrayOfStrings>();
    names->AddItem("red");
    names->AddItem("green");
    EXPECT_EQ(CreateEnumType(db.base, "Color", names, 255)->get_ValueName(2), "green");
    // Two names do not fit a limit of 1, so the engine fails after the type has been begun. That
    // type has to be removed again; the count of 1 below is "Color".
    EXPECT_THAT([&] { CreateEnumType(db.base, "Small", names, 1); }, FailsWith("no room"));
    EXPECT_EQ(db->typeCount(), 1u);
}

TEST(RecordValues, KeepThePlacesOfBlobsEmpty) {
    auto const table = make_smart<ScriptedCursor>(TestDatabase());
    // A record without fields gives null and not an empty array, and so does an empty list of
    // values.
    EXPECT_FALSE(GetNotBLOBValues(table));
    EXPECT_FALSE(GetSerializables(Values({})));
    // The BLOB and the picture also receive a datum, so their empty places come from the field
    // type and not from missing data.
    for (unsigned const type : {kTypeLong, kTypeBLOB, kTypePicture}) table->AddField(type, std::int64_t{1});

    auto const values = GetNotBLOBValues(table);
    I_Value_Ptr const own = table->Field(1)->get_Value();
    auto const serializables = GetSerializables(values);
    // The array keeps one place per field, so an index still leads to the same field. The first
    // entry is the very object that the field returns.
    EXPECT_THAT(std::vector(values->begin(), values->end()), ElementsAre(own, nullptr, nullptr));
    EXPECT_THAT(std::vector(serializables->begin(), serializables->end()),
                ElementsAre(query<I_Serializable>(own), nullptr, nullptr));
}

TEST(CursorCopy, MakesATableOfAQuery) {
    TestDatabase const db(
        "CREATE TABLE t (a INTEGER, b BLOB, c AS (a * 2)); INSERT INTO t VALUES (1, X'41'), (NULL, NULL)");
    auto const cursor = db.Select("SELECT * FROM t");
    // Without a cursor there is nothing to copy and the result is null. With false as the last
    // argument, below, the table gets its fields but no records.
    EXPECT_FALSE(CopyCursorToNewTable(nullptr, db.sql, "none", kStorage_Default, true));
    EXPECT_EQ(CopyCursorToNewTable(cursor, db.sql, "empty", kStorage_Default, false)->get_RecordCount(), 0u);

    auto const copy = CopyCursorToNewTable(cursor, db.sql, "copy", kStorage_Default, true);
    // The calculated column arrives as stored data: 1 * 2 gives 2, and NULL stays NULL.
    EXPECT_EQ(db.Rows("SELECT * FROM copy"), "1,A,2;NULL,NULL,NULL");
    EXPECT_FALSE(copy->Field("c")->get_IsMethod());
    EXPECT_FALSE(cursor->get_ForceRead());
}

TEST(CursorCopy, KeepsEveryDatumOfAColumnWithoutAFixedType) {
    // Column d holds an integer, a text and a real number. Column c begins with 7 and goes on with
    // '01234', so a copy typed after its first record would turn that text into 1234.
    TestDatabase const db("CREATE TABLE t (d DECIMAL); INSERT INTO t VALUES (5), ('a'), (2.5)");
    CopyCursorToNewTable(db.Select("SELECT d, iif(d = 5, 7, '01234') AS c FROM t"), db.sql, "copy", kStorage_Default,
                         true);
    // quote() puts texts in quotes and leaves numbers bare, which makes a changed storage type
    // visible.
    EXPECT_EQ(db.Rows("SELECT quote(d), quote(c) FROM copy"), "5,7;'a','01234';2.5,'01234'");
}

TEST(CursorCopy, LeavesIdentitiesToTheEngine) {
    TestDatabase const db("CREATE TABLE t (id INTEGER PRIMARY KEY, a)");
    // Puts the values into the table's record, which AddRecord() then stores. The identity 50 is
    // passed over, so SQLite assigns 1 in the empty table.
    Clone_Current_Record_Light(2, db.Select("SELECT 50, 'x'"), db->table("t"));
    db->table("t")->AddRecord();
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "1,x");
}

TEST(CursorCopy, StripsMethodsFromACopyOfTheProperties) {
    TestDatabase const db;
    auto const source = make_smart<ScriptedCursor>(db);
    source->AddField(kTypeString, {}).maxLength = 12;
    TypedField& calculated = source->AddField(kTypeDouble, {});
    calculated.isMethod = true;
    calculated.properties = make_smart<PropertyContainer>();
    calculated.properties->Add(make_smart<Prop_MethodSql>("a / 2"));
    calculated.properties->Add(make_smart<Prop_Scale>(3));
    source->AddField(kTypeLong, {}).isMethod = true;

    auto const target = make_smart<ScriptedCursor>(db);
    CloneFieldsLight(source, target);
    // The Double loses its method text and keeps its scale. The Long is a method without
    // properties, so it is created from its length, 0.
    EXPECT_THAT(CreatedIn(*target), ElementsAre("19/1 maxlen=12", "13/1 Scale=3", "8/1 maxlen=0"));
    // The method text must be removed from a copy, since the container still belongs to the source
    // field: both of its properties are there afterwards.
    EXPECT_EQ(calculated.properties->get_Count(), 2u);
}

TEST(CursorCopy, EndsForcedReadingAfterAFailure) {
    TestDatabase const db;
    auto const source = make_smart<ScriptedCursor>(db);
    // The field is declared not nullable but holds no datum, so the table can be created and the
    // insertion of the record fails.
    source->AddField(kTypeLong, {}).Redefine({.name = "never null", .isNullable = false});
    EXPECT_THAT([&] { CopyCursorToNewTable(source, db.sql, "copy", kStorage_Default, true); }, FailsWith("NOT NULL"));
    // Forced reading has to be switched off on the way out of an exception too, or the caller's
    // cursor would stay in that mode.
    EXPECT_FALSE(source->get_ForceRead());
}

}  // namespace
}  // namespace qmx::test
