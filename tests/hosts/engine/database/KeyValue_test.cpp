#include "QMX/publ/Values/Binaries/Value_Raw.h"
#include "QMX/publ/Values/Containers/I_ValueArray.h"
#include "QMX/publ/Values/Containers/I_ValueCompound.h"
#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/Containers/Value_Compound.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Link.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

I_Value_Ptr Long(char const* text) { return ValueOf(kTypeLong, text); }
I_Value_Ptr Compound(std::initializer_list<I_Value_Ptr> members) { return MakeFilledCompound(Values(members)); }
I_Value_Ptr MemberOf(I_Value_Ptr const& compound, unsigned short position) {
    return query<I_ValueCompound>(compound)->get_SubValue(position);
}

TEST(KeyValue, TellsKeysOfDifferentKindsApart) {
    auto const store = TestDatabase()->createKeyValue("pairs", 0);
    store->Insert("1", Long("10"));
    store->Insert(Long("1"), Long("20"));
    store->Insert(ValueOf(kTypeBoolean, "true"), Long("30"));
    EXPECT_EQ(TextOf(store->Get(ValueOf(kTypeString, "1"))), "10");
    EXPECT_EQ(TextOf(store->Get(ValueOf(kTypeULLong, "1"))), "20");
    EXPECT_THAT([&] { store->Insert("1", Long("0")); }, FailsWith("already"));
    EXPECT_THAT([&] { store->Update("2", Long("0")); }, FailsWith("no such key"));
    EXPECT_THAT([&] { store->Insert(NullValue(kTypeLong), Long("0")); }, FailsWith("NULL"));

    store->Upsert("1", Long("11"));
    store->Update(Long("1"), Long("21"));
    EXPECT_EQ(store->get_PairCount(), 3u);
    EXPECT_EQ(TextOf(store->Get("1")) + TextOf(store->Get(Long("1"))), "1121");
    EXPECT_TRUE(store->Delete("1"));
    EXPECT_FALSE(store->Delete("1"));
    EXPECT_FALSE(store->Get("1"));
}

TEST(KeyValue, AKeyMayLackAPartUnlessTheStoreNamesItsParts) {
    TestDatabase const db;
    auto const store = db->createKeyValue("s", 0);
    auto const array = [](char const* part) -> I_Value_Ptr {
        I_Value_Ptr const key = new Value_Array(kTypeLong, 2, nullptr);
        query<I_ValueArray>(key)->put_ValueAt(1, Long("1"));
        if (part) query<I_ValueArray>(key)->put_ValueAt(2, Long(part));
        return key;
    };
    I_Value_Ptr const gap = Compound({Long("1"), NullValue(kTypeBoolean)});
    std::vector const keys{gap, Compound({gap}), array(nullptr), array("0"), Compound({Long("1"), Long("0")})};
    for (std::size_t i = 0; i < keys.size(); ++i) store->Insert(keys[i], Long(std::to_string(i).c_str()));
    for (std::size_t i = 0; i < keys.size(); ++i) EXPECT_EQ(TextOf(store->Get(keys[i])), std::to_string(i));

    auto const structured = db->createKeyValue("named", "LLong, LLong", 0);
    EXPECT_THAT([&] { structured->Upsert(gap, Long("2")); }, FailsWith("NULL"));
    structured->Insert(Compound({Long("1"), Long("2")}), Long("4"));
    // A file may have such a key from elsewhere.
    db.Run("UPDATE kestrimor$pairs$named SET key = x'0A0000000A01000000000000000200000026'");
    EXPECT_EQ(TextOf(structured->Get(gap)), "4");
    EXPECT_TRUE(structured->Delete(gap));
}

TEST(KeyValue, GivesValuesBackWithTheirTypes) {
    auto const store = TestDatabase()->createKeyValue("pairs", 0);
    I_Value_Ptr const variant = NullValue(kTypeVariant);
    query<I_ValueVariant>(variant)->put_VariantValue(Long("5"));
    I_Value_Ptr const array = new Value_Array(kTypeLong, 2, nullptr);
    query<I_ValueArray>(array)->put_ValueAt(1, Long("7"));
    I_Value_Ptr const longText = internal::CreateValueOfSize(kTypeString, true, 100);
    longText->put_String(String(100, 'x', 100));
    I_Value_Ptr const picture = new Value_picture(4);
    picture->put_String("\x89PNG");

    for (I_Value_Ptr const& value :
         {ValueOf(kTypeBoolean, "true"), ValueOf(kTypeShort, "-3"), ValueOf(kTypeULLong, "18446744073709551615"),
          ValueOf(kTypeFloat, "0.1"), ValueOf(kTypeDouble, "nan"), ValueOf(kTypeMoney, "1.2345"),
          ValueOf(kTypeDateTime, "2/3/2021 4:05:06:007"), ValueOf(kTypeJSON, "[1,{\"a\":2}]"),
          ValueOf(kTypeVarBinary, "ab"), NullValue(kTypeDate), longText, picture, variant, array}) {
        store->Upsert("plain", value);
        store->Upsert("nested", Compound({Long("1"), Compound({value})}));
        for (I_Value_Ptr const& back : {store->Get("plain"), MemberOf(MemberOf(store->Get("nested"), 2), 1)}) {
            EXPECT_EQ(back->get_Type(), value->get_Type());
            EXPECT_EQ(back->get_IsNull(), value->get_IsNull()) << value->get_Type();
            EXPECT_EQ(TextOf(back), TextOf(value)) << value->get_Type();
        }
    }
}

TEST(KeyValue, FailsOnEveryCutOfAStoredCompound) {
    TestDatabase const db;
    auto const store = db->createKeyValue("s", 0);
    store->Insert("k", Compound({ValueOf(kTypeText, "member")}));
    for (int cuts = std::stoi(db.Rows("SELECT length(value) - 1 FROM kestrimor$pairs$s")); cuts > 0; --cuts) {
        db.Run("UPDATE kestrimor$pairs$s SET value = substr(value, 1, length(value) - 1)");
        EXPECT_THAT([&] { store->Get("k"); }, FailsWith("damaged")) << cuts;
    }
}

TEST(KeyValue, ConvertsKeysToItsStructure) {
    TestDatabase const db;
    auto const store = db->createKeyValue("grid", "LLong, double", 0);
    EXPECT_EQ(store->get_Kind(), kKeyValue_WithKey);
    store->Insert(Compound({Long("1"), Long("2")}), Long("3"));

    I_Value_Ptr const key = store->MakeNewKeyByStructure();
    MemberOf(key, 1)->put_LLong(1);
    MemberOf(key, 2)->put_Double(2);
    EXPECT_EQ(TextOf(store->Get(key)), "3");
    MemberOf(key, 2)->put_Double(2.5);
    EXPECT_FALSE(store->Get(key));
    I_Value_Ptr const array = new Value_Array(kTypeVariant, 2, nullptr);  // A script's tuple.
    query<I_ValueArray>(array)->put_ValueAt(1, Long("1"));
    query<I_ValueArray>(array)->put_ValueAt(2, Long("2"));
    EXPECT_EQ(TextOf(store->Get(array)), "3");
    auto const lists = db->createKeyValue("lists", "Array", 0);
    lists->Insert(array, Long("4"));
    EXPECT_EQ(TextOf(lists->Get(array)), "4");
    EXPECT_THAT([&] { store->Get(Long("1")); }, FailsWith("key structure"));
    EXPECT_THAT([&] { store->Get(Compound({ValueOf(kTypeDouble, "1.5"), Long("2")})); }, FailsWith("key structure"));

    auto const numbered = db->createKeyValue("numbered", "LLong", 0);
    numbered->Insert("-7", Long("1"));
    EXPECT_EQ(TextOf(numbered->Get(Long("-7"))), "1");
    for (char const* text : {"anna", "", "07", "7 ", "99999999999999999999"})
        EXPECT_THAT([&] { numbered->Upsert(text, Long("2")); }, FailsWith("key structure")) << text;
    auto const dated = db->createKeyValue("dated", "Date", 0);
    EXPECT_THAT([&] { dated->Upsert("anna", Long("2")); }, FailsWith("key structure"));
    EXPECT_THAT([&] { db->createKeyValue("other", "Lung", 0); }, FailsWith("no such type: Lung"));
    EXPECT_THAT([&] { db->createKeyValue("other", ~std::uint64_t{fKeyValue_Compressed}); },
                FailsWith("no such option"));
}

TEST(KeyValue, SurvivesReopeningUnlessTemporaryAndFollowsItsTable) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    db->create();
    db.Run("CREATE TABLE t (a)");
    db->createKeyValue("scratch", fKeyValue_Temporary)->Insert("k", Long("1"));
    db->table("t")->CreateKeyValue("notes", fKeyValue_Compressed)->Insert("k", Long("2"));
    EXPECT_THAT([&] { db->createKeyValue("NOTES", 0); }, FailsWith("already exists"));
    db->table("t")->put_Name("u");
    db->close();
    db->open();

    EXPECT_EQ(db->tableCount(), 1u);
    EXPECT_FALSE(db->keyValue("scratch"));
    auto const notes = db->table("u")->KeyValue("notes");
    EXPECT_TRUE(notes->get_Compressed());
    EXPECT_EQ(TextOf(notes->Get("k")), "2");
    db->dropTable(db->table("u"));
    EXPECT_FALSE(notes->get_Exists());
}

TEST(KeyValue, GoesWithItsTableHoweverThatIsDropped) {
    TestDatabase const db("CREATE TABLE p (id INTEGER PRIMARY KEY); CREATE TABLE c (p REFERENCES p)");
    auto const notes = db->table("c")->CreateKeyValue("notes", 0);
    auto const weights = db->link("c_p")->CreateKeyValue("weights", 0);
    db->createKeyValue("other", 0);
    db.Run("BEGIN; DROP TABLE c; ROLLBACK");
    EXPECT_EQ(db->table("c")->get_KeyValueCount(), 1u);
    db.Run("DROP TABLE IF EXISTS C; CREATE TABLE c (p REFERENCES p)");
    EXPECT_EQ(db->table("c")->get_KeyValueCount(), 0u);
    EXPECT_EQ(db->link("c_p")->get_KeyValueCount(), 0u);
    EXPECT_EQ(db->keyValueCount(), 1u);
}

TEST(KeyValue, StaysWhenAnotherTableOfThatNameIsDroppedOrNoneIs) {
    TestDatabase const db("CREATE TABLE t (a); CREATE TEMP TABLE t (a)");
    auto const notes = db->table("t")->CreateKeyValue("notes", 0);
    for (char const* const command : {"EXPLAIN DROP TABLE main.t", "DROP TABLE temp.t"}) {
        db.Run(command);
        EXPECT_TRUE(notes->get_Exists()) << command;
    }
}

TEST(KeyValue, StaysWhenItsTableCannotBeDropped) {
    TestDatabase const db("CREATE TABLE p (id INTEGER PRIMARY KEY); CREATE TABLE c (p REFERENCES p); BEGIN");
    auto const notes = db->table("p")->CreateKeyValue("notes", 0);
    db.Run("INSERT INTO p VALUES (1); INSERT INTO c VALUES (1)");
    EXPECT_THAT([&] { db.Run("DROP TABLE p"); }, FailsWith("FOREIGN KEY"));
    EXPECT_TRUE(notes->get_Exists());
}

TEST(KeyValue, IsNotTheTemporaryStoreThatHasItsName) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    auto const other = TestDatabase::At(folder / "db");
    db->create();
    other->open();
    auto const scratch = db->createKeyValue("notes", fKeyValue_Temporary);
    scratch->Insert("k", Long("1"));
    other->createKeyValue("notes", 0)->Insert("k", Long("2"));
    EXPECT_EQ(TextOf(db->keyValue("notes")->Get("k")), "2");
    EXPECT_EQ(TextOf(scratch->Get("k")), "1");
}

TEST(KeyValue, IsListedAtOnceAndUntilItsTransactionIsRolledBack) {
    TestDatabase const db("CREATE TABLE t (a)");
    auto const table = db->table("t");
    auto const listed = [&] {
        std::string names;
        for (auto const& store : *db->keyValues()) names += Utf8(store->get_Name()) + ' ';
        return names + std::to_string(table->get_KeyValueCount());
    };
    table->CreateKeyValue("brief", fKeyValue_Temporary);
    for (char const* const end : {"ROLLBACK", "ROLLBACK TO step; COMMIT", "COMMIT"}) {
        db.Run("BEGIN; SAVEPOINT step");
        table->CreateKeyValue("lasting", 0);
        db->createKeyValue("free", 0)->Insert("key", Long("1"));
        EXPECT_EQ(listed(), "lasting free brief 2") << end;
        db.Run(end);
        EXPECT_EQ(listed(), end == std::string("COMMIT") ? "lasting free brief 2" : "brief 1") << end;
    }
}

}  // namespace
}  // namespace qmx::test
