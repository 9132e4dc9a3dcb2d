#include <optional>

#include "QMX/publ/Properties/I_Property.h"
#include "QMX/publ/Threads/Notifications/NotificationQueue.h"
#include "QMX/publ/Util_classes/Readers/XML.h"
#include "QMX/publ/Util_classes/Readers/json_parse.h"
#include "QMX/publ/Values/Texts/Value_JSON.h"
#include "QMX/publ/Values/toValue.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "kestrimor_bindings/schema/Table.h"
#include "kestrimor_bindings/values/Value.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/core/bytes/ByteArray.h"
#include "tests/library/allocation_failure.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/script_database.h"

namespace quor::test {
namespace {

TEST(DatabaseAllocationFailure, InReadingJsonInPlace) {
    constexpr int kCount = 1000;
    std::string text = "[";
    for (int i = 0; i < kCount; ++i) text += "1,";
    text += ']';
    auto const count_elements = [&] {
        qmx::JsonAllocator allocator;
        qmx::JsonValue array;
        char* end = nullptr;
        if (qmx::json_parse(text.data(), &end, &array, allocator) != qmx::kJsonOk) return -1;
        int count = 0;
        for (auto const* node = array.elements(); node; node = node->next) ++count;
        return count;
    };
    for_each_allocation([&](fault& planned) { EXPECT_EQ(outcome_of(planned, count_elements), kCount); });
}

TEST(DatabaseAllocationFailure, InReadingXml) {
    for_each_allocation(
        [](fault& planned) { EXPECT_EQ(outcome_of(planned, [] { return qmx::XML("<a/>").isValid(); }), true); });
}

TEST(DatabaseAllocationFailure, InSendingANotification) {
    for_each_allocation([](fault& planned) {
        outcome_of(planned, [] { return qmx::make_smart<qmx::Notification>()->get_Contents().flag; });
    });

    auto const notification = qmx::make_smart<qmx::Notification>();
    for_each_allocation([&](fault& planned) {
        constexpr size_t kCapacity = qmx::NotificationQueue::sMinNQSize;
        qmx::NotificationQueue full(kCapacity);
        auto const add = [&](size_t count) {
            while (count-- > 0) full.AddNotification(notification);
            return None();
        };
        add(kCapacity);
        planned.during([&] { return internal::catching([&]() -> Any { return add(100); }); });
        size_t kept = 0;
        while (full.GetNotification()) ++kept;
        EXPECT_EQ(kept, kCapacity);
    });
}

TEST(DatabaseAllocationFailure, InAnInsertIntoAJsonValue) {
    qmx::I_Value_Ptr const number = qmx::toValue_long(1);
    for_each_allocation([&](fault& planned) {
        qmx::Value_JSON_null value;
        value.put_String("{}");
        outcome_of(planned, [&] {
            value.insert_Value("name", number);
            return None();
        });
        EXPECT_EQ(value.get_String(), "{\"name\":1}");
    });
}

TEST(DatabaseAllocationFailure, InMakingAnEngineValue) {
    Any const items = list({list({1000, "a"}), map({{"b", 2}}), 2.5});
    for_each_allocation([&](fault& planned) {
        Any const compound = outcome_of(planned, [&] { return call_kestrimor("ValueCompound", items); });
        EXPECT_EQ(items_of(compound), items_of(call_kestrimor("ValueCompound", items)));
    });
}

TEST(DatabaseAllocationFailure, InConvertingABoundValue) {
    auto const database = memory_database("CREATE TABLE item(content)");
    for (Any const& value :
         {map({{"a", list({1000, map({{"b", 2}})})}}), Any(Decimal(1000)), call_kestrimor("Value", "a")}) {
        Any const row = list({value});
        auto const insert = [&] { return call(database, "sqlExecute", Any("INSERT INTO item VALUES (?)"), row); };
        auto const take_stored = [&] {
            std::string const stored = selected(database, "SELECT quote(content) FROM item");
            EXPECT_EQ(call(database, "sqlExecute", Any("DELETE FROM item")), 1);
            return stored;
        };
        insert();
        std::string const expected = take_stored();
        for_each_allocation(
            [&](fault& planned) {
                outcome_of(planned, insert);
                EXPECT_EQ(take_stored(), expected);
            },
            growth::allowed);
    }
}

TEST(DatabaseAllocationFailure, InABoundInsert) {
    constexpr char kInsert[] = "INSERT INTO item VALUES (?, ?, ?, ?)";
    Any const row = list({1000, "a name that is long enough for the heap", 2.5, ByteArray(2, 'b')});
    auto const through_a_statement = [&](Any const& database) {
        Any const statement = call(database, "createStatement", Any(kInsert));
        for (Any const& step :
             {statement, call(statement, "bind", row), call(statement, "addBindRow"),
              call(statement, "bindInt", Any(1), Any(2000)), call(statement, "bindString", Any(2), Any("b"))})
            if (internal::is_error_result(step)) return step;
        return call(statement, "sqlExecute");
    };
    auto const at_once = [&](Any const& database) { return call(database, "sqlExecute", Any(kInsert), row); };

    struct {
        std::function<Any(Any const&)> insert;
        std::string added;
    } const cases[] = {
        {at_once, "1000,a name that is long enough for the heap,2.5,6262"},
        {through_a_statement, "1000,a name that is long enough for the heap,2.5,6262;2000,b,NULL,NULL"},
    };
    for (auto const& row : cases) {
        for_each_allocation([&](fault& planned) {
            auto const database = memory_database(
                "CREATE TABLE item(id INTEGER PRIMARY KEY, name TEXT UNIQUE, weight REAL, image BLOB);"
                "INSERT INTO item VALUES (1, 'a', NULL, NULL)");
            auto const rows = [&] {
                return selected(database, "SELECT id, name, CAST(weight AS TEXT), nullif(hex(image), '') FROM item");
            };
            outcome_of(planned, [&] { return row.insert(database); }, [&] { EXPECT_EQ(rows(), "1,a,NULL,NULL"); });

            EXPECT_EQ(rows(), "1,a,NULL,NULL;" + row.added);
            EXPECT_EQ(selected(database, "PRAGMA integrity_check"), "ok");
            EXPECT_EQ(call(database, "sqlExecute", Any("BEGIN")), 0) << "a transaction was left open";
        });
    }
}

TEST(DatabaseAllocationFailure, InTheRecordsOfATable) {
    struct {
        char const* operation;
        char const* records;
        char const* shown;
    } const cases[] = {
        {"nextRecord", "1,one that needs the heap;2,two that needs the heap", "2,two that needs the heap"},
        {"addRecord", "1,one that needs the heap;2,two that needs the heap;3,new", "3,new"},
        {"updateRecord", "1,new;2,two that needs the heap", "1,new"},
        {"deleteRecord", "2,two that needs the heap", "1,new"},
    };
    for (auto const& row : cases) {
        SCOPED_TRACE(row.operation);
        for_each_allocation([&](fault& planned) {
            auto const database = memory_database(
                "CREATE TABLE t(id INTEGER PRIMARY KEY, name);"
                "INSERT INTO t VALUES (1, 'one that needs the heap'), (2, 'two that needs the heap')");
            Any const table = call(database, "table", Any("t"));
            qmx::I_Table& records = *kestrimor::Table::cast(table).getTablePtr();
            records.FirstRecord();
            if (std::string_view(row.operation) != "nextRecord")
                records.Field(2)->get_Value(qmx::kAccess_ForUpdate)->put_String("new");
            std::string const before = qmx::test::RecordOf(records);

            outcome_of(
                planned, [&] { return call(table, row.operation); },
                [&] {
                    EXPECT_EQ(qmx::test::RecordOf(records), before);
                    EXPECT_EQ(records.get_RecID(), 1U);
                });
            EXPECT_EQ(qmx::test::RecordOf(records), row.shown);
            EXPECT_EQ(selected(database, "SELECT * FROM t"), row.records);
        });
    }
}

/// Fails only every seventh allocation, as the work takes long. Any exception will do, as SQLite words some itself.
void for_some_allocations(std::function<void()> const& prepare, std::function<void()> const& work,
                          std::function<void(bool)> const& expect_changed) {
    constexpr size_t kStep = 7;
    bool has_struck = true;
    for (size_t position = 1; has_struck; position += kStep) {
        SCOPED_TRACE(position);
        prepare();
        fault planned(faults::resource::memory, position,
                      position % 2 ? fault::duration::once : fault::duration::lasting);
        try {
            planned.during(work);
        } catch (...) {
            expect_changed(false);
            work();
        }
        expect_changed(true);
        has_struck = planned.has_struck();
    }
}

TEST(DatabaseAllocationFailure, InChangingASchema) {
    using qmx::test::TestDatabase;
    std::optional<TestDatabase> db;
    qmx::smart_ptr<qmx::I_Table> item;
    std::pair<char const*, std::function<void()>> const changes[] = {
        {"makes a table", [&] { (*db)->createTable("new", qmx::kTblPermanent, qmx::kStorage_Default, 1); }},
        {"drops a table", [&] { (*db)->dropTable(item); }},
        {"renames a table", [&] { item->put_Name("renamed"); }},
        {"makes a field", [&] { item->CreateField("new", qmx::kTypeLong, 0, nullptr); }},
        {"renames a field", [&] { item->Field("name")->put_Name("renamed"); }},
        {"drops a field", [&] { item->DropField(item->Field("name")); }},
        {"makes a store", [&] { (*db)->createKeyValue("new", 0); }},
        {"drops a store", [&] { (*db)->dropKeyValue((*db)->keyValue("notes")); }},
    };
    for (auto const& [name, change] : changes) {
        SCOPED_TRACE(name);
        auto const schema = [&] { return db->Rows("SELECT group_concat(sql) FROM sqlite_schema"); };
        std::string before;
        auto const prepare = [&] {
            db.emplace("CREATE TABLE item(id, name)");
            (*db)->createKeyValue("notes", 0);
            item = (*db)->table("item");
            before = schema();
        };
        for_some_allocations(prepare, change, [&](bool changed) { EXPECT_EQ(schema() != before, changed); });
    }
}

TEST(DatabaseAllocationFailure, InReadingASchemaThatIsThenRolledBack) {
    for_each_allocation([](fault& planned) {
        qmx::test::TestDatabase const db("CREATE TABLE item(name, place DEFAULT 'here')");
        auto const item = db->table("item");
        db.Run("BEGIN; ALTER TABLE item DROP place; ALTER TABLE item ADD place DEFAULT 'there'");
        try {
            planned.during([&] { item->get_FieldCount(); });
        } catch (std::bad_alloc const&) {
        }
        db.Run("ROLLBACK");
        item->SetBlank(qmx::kAccess_ForAdd);
        item->AddRecord();
        EXPECT_EQ(db.Rows("SELECT place FROM item"), "here");
    });
}

TEST(DatabaseAllocationFailure, InReadingARecordAndInChangingIt) {
    qmx::test::TestDatabase const db;
    int number = 0;
    auto const read = [&](fault& planned) {
        // With a new column name each time, no record can use the keys that an earlier one has made.
        std::string const query = "SELECT 1 AS a" + std::to_string(number++) + ", 2 AS b, 3 AS c, 4 AS d, 5 AS e";
        kestrimor::Cursor const cursor(db.Select(query.c_str()));
        return outcome_of(planned, [&] { return call(cursor, "at", 0); });
    };
    for_each_allocation(
        [&](fault& planned) { EXPECT_EQ(items_of(read(planned).propertyValue("values")), "1,1,2,2,3,3,4,4,5,5"); },
        growth::allowed);

    kestrimor::Cursor const cursor(db.Select("SELECT 1 AS a, 2 AS b, 3 AS c, 4 AS d, 5 AS e"));
    for_each_allocation([&](fault& planned) {
        Any const record = call(cursor, "at", 0);
        auto const expect_values = [&](char const* values) {
            EXPECT_EQ(items_of(record.propertyValue("values")), values);
        };
        outcome_of(planned, [&] { return call(record, "set", "b", 3); }, [&] { expect_values("1,1,2,2,3,3,4,4,5,5"); });
        expect_values("1,1,2,3,3,3,4,4,5,5");
    });
}

TEST(DatabaseAllocationFailure, InMakingADatabaseFile) {
    using qmx::test::TestDatabase;
    qmx::test::TempFolder const folder;
    auto const dump = qmx::test::LocationOf(folder / "dump");
    auto const made = TestDatabase::At(folder / "made");
    TestDatabase const source("CREATE TABLE item(name)");
    source->dump(dump, qmx::kDump_SQL, qmx::kStructureAndRecords, false, qmx::kOsUnix, "UTF-8");
    for_some_allocations([&] { made->throwOut(); },
                         [&] { source->loadDump(dump, made->location(), qmx::kDump_SQL, "UTF-8"); },
                         [&](bool isMade) { EXPECT_EQ(folder.List().size(), isMade ? 2 : 1); });
}

TEST(DatabaseAllocationFailure, InChangingAValue) {
    constexpr char kLong[] = "12345678901234567890 is longer than the text that was there before";
    for (unsigned const type : {qmx::kTypeString, qmx::kTypeVarChar, qmx::kTypeText, qmx::kTypeVarBinary,
                                qmx::kTypeBLOB, qmx::kTypeJSON, qmx::kTypeVariant}) {
        SCOPED_TRACE(type);
        for_each_allocation([&](fault& planned) {
            Any const value = kestrimor::Value(qmx::test::NullValue(type));
            call(value, "setString", Any("7"));
            std::string const before = text_of(call(value, "asString"));
            Any const text = type == qmx::kTypeJSON ? Any("{\"a\": [1000, 2000, 3000, 4000]}") : Any(kLong);
            outcome_of(
                planned, [&] { return call(value, "setString", text); },
                [&] { EXPECT_EQ(text_of(call(value, "asString")), before); });
        });
    }
    for_each_allocation([&](fault& planned) {
        Any const array = call_kestrimor("ValueArray");
        call(array, "append", Any(1000));
        outcome_of(
            planned, [&] { return call(array, "append", Any(2000)); }, [&] { EXPECT_EQ(items_of(array), "1000"); });
        EXPECT_EQ(items_of(array), "1000,2000");
    });
}
}  // namespace
}  // namespace quor::test
