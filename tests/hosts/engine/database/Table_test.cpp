#include <functional>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/RowSet.h"
#include "QMX/publ/Sql/Results/QueryResult.h"
#include "QMX/publ/Sql/Schema/FieldCreation.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;

constexpr char kPeople[] = R"(
    CREATE TABLE people (id INTEGER PRIMARY KEY, name TEXT DEFAULT nobody, age INTEGER DEFAULT (20 + 1),
                         months AS (age * 12));
    INSERT INTO people VALUES (2, 'Ann', 30), (5, 'Bob', 40), (9, 'Cy', 50))";

smart_ptr<I_RowSet> Selection(std::initializer_list<unsigned> ids) {
    auto const set = make_smart<ArraySet>(4u);
    for (unsigned const id : ids) set->Append(id);
    return MakeNewRowSet(set);
}

TEST(Table, MovesOverItsRowids) {
    auto const table = TestDatabase(kPeople)->table("people");
    EXPECT_EQ(table->get_RecID(), 0u);
    EXPECT_THAT(IdsOf(table->SelectAllRecords()), ElementsAre(2, 5, 9));
    ASSERT_TRUE(table->LastRecord());
    EXPECT_FALSE(table->NextRecord());
    EXPECT_TRUE(table->get_Eof());
    ASSERT_TRUE(table->PrevRecord());
    EXPECT_FALSE(table->get_Eof());
    EXPECT_FALSE(table->put_RecID(3));
    EXPECT_THAT([&] { table->DeleteRecord(0); }, FailsWith("no current record"));
    ASSERT_TRUE(table->put_RecID(5));
    EXPECT_EQ(RecordOf(*table), "5,Bob,40,480");

    table->DeleteRecord(0);
    EXPECT_EQ(table->get_RecID(), 0u);
    EXPECT_THAT([&] { table->DeleteRecord(0); }, FailsWith("no current record"));
    EXPECT_THAT([&] { table->DeleteRecord(5); }, FailsWith("no record 5"));
    ASSERT_TRUE(table->NextRecord());
    EXPECT_EQ(table->get_RecID(), 9u);
}

TEST(Table, AddsTheBufferWithDefaultsAndANewIdentity) {
    TestDatabase const db(kPeople);
    auto const table = db->table("people");
    I_Value_Ptr const age = table->Field("age")->get_Value(kAccess_ForAdd);
    table->SetBlank(kAccess_ForAdd);
    EXPECT_EQ(table->AddRecord(), 10u);
    EXPECT_EQ(RecordOf(*table), "10,nobody,21,252");

    age->put_LLong(1);
    EXPECT_EQ(table->AddRecord(), 11u);
    table->Field("id")->SetValue(ValueOf(kTypeLong, "50"));
    table->Field("name")->SetIsNull(true, kAccess_ForAdd);
    EXPECT_EQ(table->AddRecord(), 50u);
    table->Field("id")->get_Value()->put_LLong(60);
    EXPECT_EQ(table->AddRecord(), 60u);
    EXPECT_EQ(db.Rows("SELECT id, name, age FROM people WHERE id > 10"), "11,nobody,1;50,NULL,1;60,NULL,1");
    EXPECT_THAT([&] { table->Field("months")->SetValue(age); }, FailsWith("calculated"));
}

TEST(Table, UpdatesOnlyDirtyFields) {
    TestDatabase const db(kPeople);
    auto const table = db->table("people");
    table->FirstRecord();
    db.Run("UPDATE people SET name = 'Anna' WHERE id = 2");
    table->Field("age")->get_Value(kAccess_ForUpdate)->put_LLong(31);
    table->Field("id")->SetValue(ValueOf(kTypeLong, "3"));
    table->UpdateRecord(0);
    EXPECT_EQ(RecordOf(*table), "3,Anna,31,372");
    EXPECT_FALSE(table->Field("age")->get_IsDirty());

    table->Field("name")->AssignDefault();
    table->UpdateAllRecords(Selection({9, 5}));
    EXPECT_EQ(db.Rows("SELECT name, age FROM people"), "Anna,31;nobody,40;nobody,50");
}

TEST(Table, StoresWhatItsFieldsShow) {
    TestDatabase const db(kPeople);
    auto const table = db->table("people");
    auto const name = table->Field("name");
    table->FirstRecord();
    I_Value_Ptr const kept = name->get_Value(kAccess_ForUpdate);
    table->NextRecord();
    EXPECT_FALSE(name->get_IsDirty());
    for (char const* text : {"Bea", "Bee"}) {
        kept->put_String(text);
        EXPECT_TRUE(name->get_IsDirty());
        table->UpdateRecord(0);
        EXPECT_EQ(db.Rows("SELECT name FROM people"), std::string("Ann;") + text + ";Cy");
    }

    I_Value_Ptr const moment = ValueOf(kTypeDateTime, "2/3/2024 4:05:06");
    kept->Assign(*moment);
    EXPECT_EQ(TextOf(kept), "2024-02-03 04:05:06");
    name->SetValue(moment);
    EXPECT_EQ(TextOf(name->get_Value()), "2024-02-03 04:05:06");
}

void Set(I_Table& table, char const* field, char const* value) {
    table.Field(field)->SetValue(ValueOf(kTypeText, value));
}

void Fill(I_Table& table, char const* id, char const* name) {
    table.SetBlank(kAccess_ForAdd);
    Set(table, "id", id);
    Set(table, "name", name);
}

TEST(Table, StoresWhatWasMeantOrFails) {
    using Step = void (*)(TestDatabase const& db, I_Table& people);
    struct Row {
        char const* name;
        /// Each must succeed, except where the last one is to fail.
        std::vector<Step> steps;
        char const* failure;
        char const* people;
    };
    constexpr Step begin = [](auto const& db, auto&) { db.Run("BEGIN"); };
    constexpr Step rollback = [](auto const& db, auto&) { db.Run("ROLLBACK"); };
    constexpr Step fill = [](auto const&, auto& people) { Fill(people, "7", "Dee"); };
    constexpr Step fillNine = [](auto const&, auto& people) { Fill(people, "9", "Dee"); };
    constexpr Step add = [](auto const&, auto& people) { people.AddRecord(); };
    constexpr Step first = [](auto const&, auto& people) { people.FirstRecord(); };
    constexpr Step last = [](auto const&, auto& people) { people.LastRecord(); };
    constexpr Step next = [](auto const&, auto& people) { people.NextRecord(); };
    constexpr Step rename = [](auto const&, auto& people) { Set(people, "name", "Zed"); };
    constexpr Step age = [](auto const&, auto& people) { Set(people, "age", "1"); };
    constexpr Step update = [](auto const&, auto& people) { people.UpdateRecord(0); };
    constexpr Step updateFive = [](auto const&, auto& people) { people.UpdateRecord(5); };
    constexpr Step updateAll = [](auto const&, auto& people) { people.UpdateAllRecords(nullptr); };
    constexpr Step blank = [](auto const&, auto& people) { people.SetBlank(kAccess_ForAdd); };
    constexpr Step remove = [](auto const&, auto& people) { people.DeleteRecord(0); };
    constexpr Step seek = [](auto const&, auto& people) { people.put_RecID(7); };
    constexpr Step readAgain = [](auto const&, auto& people) { people.put_RecID(people.get_RecID()); };
    constexpr Step insertSeven = [](auto const& db, auto&) { db.Run("INSERT INTO people VALUES (7, 'Eve', 60)"); };
    constexpr Step removeSeven = [](auto const& db, auto&) { db.Run("DELETE FROM people WHERE id = 7"); };
    constexpr Step assignMissing = [](auto const&, auto& people) {
        people.Field("name")->Assign(people.Field("nick").get());
    };
    constexpr Step savepoint = [](auto const& db, auto&) { db.Run("SAVEPOINT step"); };
    constexpr Step undo = [](auto const& db, auto&) { db.Run("SAVEPOINT other; ROLLBACK TO STEP"); };
    char const* const before = "2,Ann,30;5,Bob,40;9,Cy,50";
    for (auto const& [name, steps, failure, people] : {
             Row{"a retried addition", {fill, begin, add, rollback, add}, "after a rollback", before},
             Row{"a retried addition that is filled again",
                 {begin, fill, add, rollback, fill, add},
                 nullptr,
                 "2,Ann,30;5,Bob,40;7,Dee,21;9,Cy,50"},
             Row{"an addition after another rollback",
                 {fill, begin, rollback, add},
                 nullptr,
                 "2,Ann,30;5,Bob,40;7,Dee,21;9,Cy,50"},
             Row{"a retried deletion", {first, begin, remove, rollback, remove}, "after a rollback", before},
             Row{"a retried update", {first, rename, begin, update, rollback, update}, "after a rollback", before},
             Row{"a retried update of all", {fill, begin, updateFive, rollback, updateAll}, "after a rollback", before},
             Row{"edits before a rollback", {first, rename, begin, rollback, age, update}, "after a rollback", before},
             Row{"an update after another rollback",
                 {first, rename, update, begin, rollback, update},
                 nullptr,
                 "2,Zed,30;5,Bob,40;9,Cy,50"},
             Row{"an update after an undone step",
                 {begin, first, rename, update, savepoint, undo, age, update},
                 nullptr,
                 "2,Zed,1;5,Bob,40;9,Cy,50"},
             Row{"an update that was undone with a step",
                 {begin, first, savepoint, rename, update, undo, age, update},
                 "after a rollback",
                 before},
             Row{"a new record that was rolled back", {begin, fill, rollback, add}, "after a rollback", before},
             Row{"a new record that is given up after a rollback",
                 {first, begin, fill, rollback, fill, readAgain, rename, update},
                 nullptr,
                 "2,Zed,30;5,Bob,40;9,Cy,50"},
             Row{"a rollback before an update of all",
                 {begin, fill, rollback, age, updateAll},
                 "after a rollback",
                 before},
             Row{"a walk that goes on after a rollback",
                 {begin, first, rename, update, rollback, next, rename, update},
                 nullptr,
                 "2,Ann,30;5,Zed,40;9,Cy,50"},
             Row{"a record that took the number of another",
                 {last, begin, remove, fillNine, add, rollback, remove},
                 "after a rollback",
                 before},
             Row{"an addition whose number another record has got",
                 {begin, fill, add, rollback, insertSeven, readAgain, rename, update},
                 "no current record",
                 "2,Ann,30;5,Bob,40;7,Eve,60;9,Cy,50"},
             Row{"the same where the table has stood on that number before",
                 {insertSeven, seek, removeSeven, begin, fill, add, rollback, insertSeven, readAgain, rename, update},
                 "no current record",
                 "2,Ann,30;5,Bob,40;7,Eve,60;9,Cy,50"},
             Row{"a deletion after a rollback and setBlank",
                 {begin, insertSeven, seek, rollback, insertSeven, fillNine, remove},
                 "after a rollback",
                 "2,Ann,30;5,Bob,40;7,Eve,60;9,Cy,50"},
             Row{"a deletion after a rollback and an update of another record",
                 {begin, insertSeven, seek, rollback, insertSeven, blank, age, updateFive, remove},
                 "no current record",
                 "2,Ann,30;5,Bob,1;7,Eve,60;9,Cy,50"},
             Row{"a deletion after a rollback and an update of all",
                 {begin, insertSeven, seek, rollback, insertSeven, blank, age, updateAll, remove},
                 "no current record",
                 "2,Ann,1;5,Bob,1;7,Eve,1;9,Cy,1"},
             Row{"edits for two records", {first, age, updateFive, updateAll}, "no field", "2,Ann,30;5,Bob,1;9,Cy,50"},
             Row{"a new record that was stored only in another one",
                 {first, fill, updateFive, add},
                 "no field",
                 "2,Ann,30;7,Dee,40;9,Cy,50"},
             Row{"edits at the end of a walk", {last, rename, next, update}, nullptr, "2,Ann,30;5,Bob,40;9,Zed,50"},
             Row{"the same for all", {last, rename, next, age, updateAll}, "not stored yet", before},
             Row{"edits of a deleted record", {first, rename, remove, age, updateAll}, nullptr, "5,Bob,1;9,Cy,1"},
             Row{"a deleted record", {last, rename, remove, add}, "no field", "2,Ann,30;5,Bob,40"},
             Row{"a search while a record is filled", {fill, last, next, add}, "no field", before},
             Row{"a search that finds nothing", {first, seek, add}, "no field", before},
             Row{"a name at the end of a search", {last, next, rename, add}, "age still shows another", before},
             Row{"all fields at the end of a search",
                 {last, next, rename, age, add},
                 nullptr,
                 "2,Ann,30;5,Bob,40;9,Cy,50;10,Zed,1"},
             Row{"a search that finds no duplicate", {fill, seek, add}, "no field", before},
             Row{"a copy of a field that is missing", {first, assignMissing}, "no field was given", before},
             Row{"a first record without setBlank", {rename, add}, nullptr, "2,Ann,30;5,Bob,40;9,Cy,50;10,Zed,21"},
             Row{"a copy with a change", {fill, first, rename, add}, nullptr, "2,Ann,30;5,Bob,40;9,Cy,50;10,Zed,30"},
         }) {
        TestDatabase const db(kPeople);
        auto const table = db->table("people");
        for (Step const& step : steps) {
            if (failure && &step == &steps.back())
                EXPECT_THAT([&] { step(db, *table); }, FailsWith(failure)) << name;
            else
                EXPECT_NO_THROW(step(db, *table)) << name;
        }
        EXPECT_EQ(db.Rows("SELECT id, name, age FROM people"), people) << name;
    }
}

TEST(Table, NeverTakesWhatATriggerStoresForItsOwnRecord) {
    TestDatabase const db(R"(
        CREATE TABLE t (id INTEGER PRIMARY KEY, state); INSERT INTO t VALUES (1, 'a'), (2, 'b');
        CREATE TRIGGER removed AFTER DELETE ON t WHEN OLD.state <> 'gone' BEGIN INSERT INTO t VALUES (OLD.id, 'gone'); END;
        CREATE TRIGGER moved AFTER UPDATE OF id ON t BEGIN INSERT INTO t VALUES (OLD.id, 'moved'); END)");
    auto const table = db->table("t");
    table->FirstRecord();
    table->DeleteRecord(0);
    EXPECT_THAT([&] { table->DeleteRecord(0); }, FailsWith("no current record"));
    table->LastRecord();
    table->Field("id")->SetValue(ValueOf(kTypeLong, "5"));
    table->UpdateRecord(0);
    EXPECT_EQ(table->get_RecID(), 5u);
    table->DeleteAllRecords(Selection({5}));
    EXPECT_THAT([&] { table->DeleteRecord(0); }, FailsWith("no current record"));
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "1,gone;2,moved;5,gone");
}

TEST(Table, KeepsNumbersAndBinariesWhoseTextsAreSetAgain) {
    char const* const stored = "52.5170365112345,1.0e-07,X'00FF',NULL,52.5170365112345";
    TestDatabase const db(
        "CREATE TABLE t (a REAL, b REAL, c BLOB, d INTEGER, e DECIMAL);"
        "INSERT INTO t VALUES (52.5170365112345, 0.0000001, X'00FF', NULL, 52.5170365112345)");
    auto const table = db->table("t");
    std::function<void(I_Field&, String const&)> const ways[] = {
        [](auto& field, auto const& text) { field.get_Value(kAccess_ForUpdate)->put_String(text); },
        [](auto& field, auto const& text) { field.get_Value(kAccess_ForUpdate)->put_String(text.begin(), text.end()); },
        [](auto& field, auto const& text) {
            I_Value_Ptr const value = NullValue(kTypeText);
            value->put_String(text);
            field.SetValue(value);
        },
    };
    for (auto const& set : ways) {
        table->FirstRecord();
        for (auto const& field : *table->get_Fields()) set(*field, field->get_Value()->get_String(-1));
        table->UpdateRecord(0);
        EXPECT_EQ(db.Rows("SELECT quote(a), quote(b), quote(c), quote(d), quote(e) FROM t"), stored);
    }
}

TEST(Table, TakesATextThatHoldsAWholeBinaryInATextColumn) {
    TestDatabase const db(
        "CREATE TABLE t (a TEXT, b, c BLOB, d TEXT);"
        "INSERT INTO t VALUES (X'C3A9', X'C3A9', X'C3A9', X'C3FF')");
    auto const table = db->table("t");
    table->FirstRecord();
    for (auto const& field : *table->get_Fields())
        field->get_Value(kAccess_ForUpdate)->put_String(field->get_Value()->get_String(-1));
    table->UpdateRecord(0);
    EXPECT_EQ(db.Rows("SELECT quote(a), quote(b), quote(c), quote(d) FROM t"), "'é',X'C3A9',X'C3A9',X'C3FF'");
}

TEST(Table, TakesAnyDatumInABlankFieldWithoutAFixedType) {
    TestDatabase const db("CREATE TABLE t (a DECIMAL); INSERT INTO t VALUES (5)");
    auto const table = db->table("t");
    table->FirstRecord();
    EXPECT_EQ(table->Field(1)->get_Value()->get_Long(), 5);
    for (auto const& value : {ValueOf(kTypeText, "hello"), ValueOf(kTypeDouble, "123456789012.125")}) {
        table->SetBlank(kAccess_ForAdd);
        table->Field(1)->get_Value(kAccess_ForAdd)->Assign(*value);
        table->AddRecord();
    }
    EXPECT_EQ(db.Rows("SELECT CAST(a AS TEXT) FROM t"), "5;hello;123456789012.125");
}

TEST(Table, DeletesExactlyTheSelection) {
    auto const table = TestDatabase(kPeople)->table("people");
    table->DeleteAllRecords(Selection({}));
    EXPECT_EQ(table->get_RecordCount(), 3u);
    table->DeleteAllRecords(Selection({9, 2, 77}));
    EXPECT_THAT(IdsOf(table->SelectAllRecords()), ElementsAre(5));
    table->DeleteAllRecords(nullptr);
    EXPECT_THAT(IdsOf(table->SelectAllRecords()), ElementsAre());
}

TEST(Table, NeverTakesOneRecordForAnother) {
    TestDatabase const db(R"(CREATE TABLE t (rowid, a); INSERT INTO t (_rowid_, rowid, a) VALUES (4294967297, 1, 'far');
                             CREATE TABLE keyed (a PRIMARY KEY) WITHOUT ROWID)");
    auto const table = db->table("t");
    EXPECT_FALSE(table->IsRecordExists(1));
    ASSERT_TRUE(table->FirstRecord());
    EXPECT_EQ(table->get_OID(), 4294967297);
    EXPECT_THAT([&] { table->get_RecID(); }, FailsWith("only an OID"));
    EXPECT_THAT([&] { db->lastInsertedRecID(); }, FailsWith("only an OID"));
    EXPECT_THAT([&] { table->SelectAllRecords(); }, IsRefused());
    table->SetBlank(kAccess_ForAdd);
    EXPECT_EQ(table->AddRecord(), 0xFFFFFFFF);
    auto const query =
        db.sql->sqlQuery("INSERT INTO t DEFAULT VALUES", ksql::kClientSide, ksql::kReadOnly, ksql::kRandom, nullptr);
    EXPECT_EQ(query->get_LastRecID(), 0xFFFFFFFF);
    db.Run("INSERT INTO t (_rowid_) VALUES (4294967295)");
    table->SetBlank(kAccess_ForAdd);
    EXPECT_THAT([&] { table->AddRecord(); }, FailsWith("has a record 4294967295"));
    EXPECT_EQ(table->get_RecordCount(), 4u);
    EXPECT_THAT([&] { db->table("keyed")->FirstRecord(); }, IsRefused());
}

TEST(Table, LeavesItsRecordWhenCompactingMayHaveRenumberedIt) {
    std::function<void(TestDatabase const&)> const ways[] = {[](auto const& db) { db->compact(); },
                                                             [](auto const& db) { db.Run("/* all */ vacuum;"); }};
    for (auto const& compact : ways) {
        TestDatabase const db("CREATE TABLE t (a); INSERT INTO t (rowid, a) VALUES (2, 'x')");
        auto const table = db->table("t");
        table->Field("a")->SetValue(ValueOf(kTypeText, "y"));
        table->AddRecord();
        db.Run("VACUUM INTO 'file:copy?mode=memory'");
        EXPECT_EQ(table->get_RecID(), 3u);
        Set(*table, "a", "z");
        EXPECT_FALSE(table->NextRecord());
        compact(db);
        EXPECT_THAT([&] { table->UpdateAllRecords(nullptr); }, FailsWith("not stored yet"));
        EXPECT_THAT([&] { table->DeleteRecord(0); }, FailsWith("no current record"));
        EXPECT_TRUE(table->FirstRecord());
        EXPECT_EQ(RecordOf(*table), "x");
    }
}

TEST(Table, KeepsTheFieldsThatARollbackToASavepointBringsBack) {
    std::pair<char const*, std::function<void(TestDatabase const&)>> const changes[] = {
        {"SQL renames it", [](auto const& db) { db.Run("ALTER TABLE t RENAME a TO b"); }},
        {"SQL drops it", [](auto const& db) { db.Run("ALTER TABLE t DROP a"); }},
        {"it is renamed", [](auto const& db) { db->table("t")->Field("a")->put_Name("b"); }},
    };
    for (auto const& [name, change] : changes) {
        TestDatabase const db("CREATE TABLE t (a, z); INSERT INTO t VALUES (1, 1)");
        auto const table = db->table("t");
        table->FirstRecord();
        I_Value_Ptr const kept = table->Field("a")->get_Value(kAccess_ForUpdate);
        db.Run("BEGIN; CREATE TABLE u (a); SAVEPOINT s");
        change(db);
        EXPECT_FALSE(table->Field("a"));
        db.Run("ROLLBACK TO s; COMMIT");
        kept->put_Long(5);
        table->UpdateRecord(0);
        EXPECT_EQ(db.Rows("SELECT a FROM t"), "5") << name;
    }
}

TEST(Table, ShowsEachColumnInAFieldOfItsOwn) {
    TestDatabase const db(
        "CREATE TABLE t (\"a\", b); INSERT INTO t VALUES (1, 2); BEGIN; CREATE TABLE u (a); SAVEPOINT s");
    auto const table = db->table("t");
    auto const a = table->Field("a");
    a->put_Name("a");
    table->FirstRecord();
    db.Run("ROLLBACK TO s");
    table->FirstRecord();
    EXPECT_EQ(TextOf(a->get_Value()) + TextOf(table->Field("b")->get_Value()), "12");

    a->put_Name("c");
    table->DropField(a);
    EXPECT_EQ(table->get_FieldCount(), 1);
    db.Run("ALTER TABLE t ADD a DEFAULT 3; ALTER TABLE t ADD c DEFAULT 4");
    table->FirstRecord();
    EXPECT_EQ(RecordOf(*table), "2,3,4");
}

TEST(Table, GivesEachFieldItsOwnColumnBack) {
    TestDatabase const db("CREATE TABLE t (a, b, \"c\"); INSERT INTO t VALUES (1, 2, 3); BEGIN");
    auto const table = db->table("t");
    auto const a = table->Field("a"), b = table->Field("b");
    table->DropField(a);
    b->put_Name("a");
    db.Run("SAVEPOINT s");
    b->put_Name("d");
    db.Run("SAVEPOINT inner; CREATE TABLE u (a); ROLLBACK TO inner; ALTER TABLE t ADD a");
    table->Field("c")->put_Name("c");
    table->FirstRecord();
    EXPECT_EQ(RecordOf(*table), "2,3,NULL");
    db.Run("ROLLBACK TO s");
    table->FirstRecord();
    EXPECT_EQ(RecordOf(*table), "2,3");
    EXPECT_EQ(table->Field("a"), b);
    db.Run("ROLLBACK");
    table->FirstRecord();
    EXPECT_EQ(RecordOf(*table), "1,2,3");
    EXPECT_EQ(table->Field("a"), a);
    EXPECT_EQ(table->Field("b"), b);

    // A form that holds the field goes on with the column that a migration makes in place of its own.
    db.Run("ALTER TABLE t DROP a; BEGIN; ALTER TABLE t ADD a");
    EXPECT_EQ(table->Field("a"), a);
    db.Run("ROLLBACK; ALTER TABLE t ADD a");
    EXPECT_THAT([&] { table->DropField(a); }, FailsWith("does not belong"));
}

TEST(Table, TellsAColumnFromTheOneThatItReplaces) {
    TestDatabase const db("CREATE TABLE t (a); INSERT INTO t VALUES ('old'); BEGIN");
    auto const table = db->table("t");
    table->FirstRecord();
    table->Field("a")->put_Name("b");
    db.Run("ALTER TABLE t ADD a DEFAULT 'new'");
    auto const added = table->Field("a");
    db.Run("ALTER TABLE t DROP b");
    EXPECT_EQ(table->Field("a"), added);
}

TEST(Table, OutlivesWhatItsDatabaseDropsWhileItIsHeld) {
    TestDatabase const db("CREATE TABLE a (id INTEGER PRIMARY KEY); CREATE TABLE b (a REFERENCES a)");
    auto const table = db->table("b");
    auto const field = table->Field("a");
    ASSERT_EQ(table->get_Links()->get_Count(), 1u);
    db.Run("DROP TABLE b");
    EXPECT_EQ(db->linkCount(), 0u);
    EXPECT_EQ(table->get_Links()->get_Count(), 0u);
    EXPECT_EQ(field->get_Table()->get_Name(), "b");
    EXPECT_THAT([&] { field->SetValue(nullptr); }, FailsWith("was dropped"));
}

TEST(Table, StaysGoneOnceItsDatabaseWasClosed) {
    TestDatabase const db("CREATE TABLE t (a); BEGIN");
    auto const table = db->table("t");
    table->put_Name("u");
    db->close();
    db->open();
    EXPECT_NE(db->table("t"), table);
}

TEST(Table, GrowsFromNoFieldsAndShrinksBackUnderAnyName) {
    TestDatabase const db;
    auto const table = db->createTable("a\"; DROP --", kTblPermanent, kStorage_Default, kTable_Separate);
    EXPECT_EQ(table->get_FieldCount(), 0);
    EXPECT_EQ(table->AddRecord(), 1u);

    auto const count = CreateNumericField(table, "n\")", kTypeLong, 0, "");
    EXPECT_FALSE(count->get_IsNullable());
    count->put_Name("n");
    table->put_Name("t");
    auto const twice = CreateNumericField(table, "twice", kTypeLong, kField_Nullable, "(n + 1) * 2");
    EXPECT_EQ(twice->get_MethodText(), "(n + 1) * 2");
    EXPECT_EQ(db->table("t"), table);
    EXPECT_EQ(table->FieldByID(count->get_Id()), count);
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "0,2");
    EXPECT_GT(table->get_Size(), 0u);
    EXPECT_EQ(count->get_Size(), 8u);

    count->put_IsIndexed(true);
    table->DropField(twice);
    table->DropField(count);
    EXPECT_EQ(table->get_FieldCount(), 0);
    EXPECT_EQ(table->get_RecordCount(), 1u);
    EXPECT_THAT([&] { count->SetValue(nullptr); }, FailsWith("no such column"));
    EXPECT_THAT([&] { db->createTable("T", kTblTemporary, kStorage_Default, 1); }, FailsWith("already exists"));
    EXPECT_TRUE(db->createTable("u", kTblTemporary, kStorage_Default, 1)->get_IsTemporary());
    for (int const kind : {-1, 4})
        EXPECT_THAT([&] { db->createTable("v", ETableKind{kind}, kStorage_Default, 1); }, FailsWith("no such kind"));
    db->dropTable(table);
    EXPECT_EQ(db->tableCount(), 1u);
}

TEST(Table, LosesTheLastFieldOfAStrictTable) {
    TestDatabase const db("CREATE TABLE t (a INT) STRICT; INSERT INTO t VALUES (1)");
    auto const table = db->table("t");
    table->DropField(table->Field(1));
    EXPECT_EQ(table->get_FieldCount(), 0);
    EXPECT_EQ(table->get_RecordCount(), 1u);
}

TEST(Table, LosesItsPlaceholderToTheFirstStoredColumn) {
    TestDatabase const db("CREATE VIEW broken AS SELECT * FROM nowhere");
    auto const table = db->createTable("t", kTblPermanent, kStorage_Default, kTable_Separate);
    db.Run("ALTER TABLE t ADD twice AS (2); ALTER TABLE t ADD a; INSERT INTO t VALUES (1)");
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "2,1");
    EXPECT_EQ(table->get_FieldCount(), 2);

    db.Run("DROP VIEW broken; DELETE FROM t");
    table->DropField(table->Field("a"));
    db.Run("CREATE VIEW broken AS SELECT * FROM nowhere; ALTER TABLE t ADD b; INSERT INTO t VALUES (3)");
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "2,3");

    db->createTable("empty", kTblPermanent, kStorage_Default, kTable_Separate);
    db.Run("CREATE TABLE copy AS SELECT * FROM empty; ALTER TABLE copy ADD c; INSERT INTO copy VALUES (4)");
    EXPECT_EQ(db.Rows("SELECT * FROM copy"), "4");
}

TEST(Table, HasAsManyColumnsAsSqliteTakes) {
    std::string columns = "c0";
    for (int number = 1; number < 2000; ++number) columns += ", c" + std::to_string(number);
    TestDatabase const db;
    db.Run(String("CREATE TABLE t (" + columns + "); INSERT INTO t (rowid, c0) VALUES (3, 1), (5, 2)"));
    auto const table = db->table("t");
    table->FirstRecord();
    EXPECT_EQ(table->get_RecID(), 3u);
    ASSERT_TRUE(table->NextRecord());
    EXPECT_EQ(TextOf(table->Field(1)->get_Value()), "2");
    Set(*table, "c1", "3");
    EXPECT_EQ(table->AddRecord(), 6u);
    TempFolder const folder;
    db->dump(LocationOf(folder / "dump"), kDump_SQL, kStructureAndRecords, true, kOsUnix, "UTF-8");
    db->loadDump(LocationOf(folder / "dump"), LocationOf(folder / "copy"), kDump_SQL, "UTF-8");
    auto const copy = TestDatabase::At(folder / "copy");
    copy->open();
    EXPECT_EQ(copy.Rows("SELECT rowid, c0 FROM t"), "3,1;5,2;6,2");
}

TEST(Field, KeepsItsIndexWhereATemporaryTableHidesItsOwn) {
    TestDatabase const db("CREATE TABLE t (a, b)");
    auto const table = db->table("t");
    table->Field("a")->put_IsUnique(true);
    db.Run("CREATE TEMP TABLE t (a, b)");
    EXPECT_THAT([&] { table->Field("a")->put_Name("z"); }, IsRefused());
    EXPECT_THAT([&] { db.Run("ALTER TABLE main.t DROP a"); }, IsRefused());
    EXPECT_EQ(db.Run("INSERT INTO main.t VALUES (1, 1), (2, 2)"), 2u);
    table->put_Name("u");
    table->Field("a")->put_Name("z");
    EXPECT_THAT([&] { db.Run("INSERT INTO u VALUES (1, 1)"); }, FailsWith("UNIQUE constraint failed: u.z"));
}

TEST(Field, MakesAndDropsItsOwnIndex) {
    TestDatabase const db("CREATE TABLE t (a, b UNIQUE); CREATE INDEX both ON t (a, b); INSERT INTO t VALUES (1, 1)");
    auto const a = db->table("t")->Field("a");
    EXPECT_FALSE(a->get_IsIndexed());
    a->put_IsUnique(true);
    EXPECT_THAT([&] { db.Run("INSERT INTO t VALUES (1, 2)"); }, FailsWith("UNIQUE"));
    a->put_IsUnique(false);
    EXPECT_TRUE(a->get_IsIndexed());
    db.Run("INSERT INTO t VALUES (1, 2)");
    EXPECT_THAT([&] { a->put_IsUnique(true); }, FailsWith("UNIQUE"));
    a->put_IsIndexed(false);
    EXPECT_EQ(db->indexCount(), 2u);
    EXPECT_THAT([&] { db->table("t")->Field("b")->put_IsUnique(false); }, FailsWith("cannot be dropped"));
    EXPECT_THAT([&] { a->put_IsNullable(false); }, IsRefused());
}

}  // namespace
}  // namespace qmx::test
