#include "kestrimor_bindings/schema/Cursor.h"

#include <deque>
#include <memory>
#include <thread>

#include "hosts/engine/database/Database.h"
#include "hosts/engine/records/Cursor.h"
#include "quor/documents/json/JsonDocument.h"
#include "tests/support/bindings.h"
#include "tests/support/qmx/TestDatabase.h"

namespace quor::test {
namespace {

using kestrimor::Cursor;
using testing::HasSubstr;
namespace engine = ::kestrimor::engine;

/// Claims one record that it cannot reach, and allows what the embedded engine's cursors refuse.
struct UpdatableCursor : engine::Cursor {
    using Cursor::Cursor;

    bool get_CanUpdate() const override { return true; }
    unsigned get_RecordCount() const override { return 1; }
    bool put_Position(unsigned) override { return false; }
    void DropRecord() override { ++drops; }

    int drops = 0;
};

/// Has one record, whose fields hold `datum`. Each value that is read gives it a new list of fields.
struct ChangingCursor : UpdatableCursor {
    struct Field : engine::Field {
        Field(engine::Database& database, ChangingCursor& cursor)
            : engine::Field(database, cursor, 1), cursor(cursor) {}

        qmx::smart_ptr<qmx::I_Value> get_Value() override {
            cursor.ReplaceFields();
            return cursor.datum ? cursor.datum : engine::Field::get_Value();
        }

        ChangingCursor& cursor;
    };

    ChangingCursor(engine::Database& database, std::string_view sql) : UpdatableCursor(database, sql) {
        ReplaceFields();
    }

    bool put_Position(unsigned) override { return true; }
    qmx::ArrayOfFields const* get_Fields() override { return fields.get(); }

    void ReplaceFields() {
        fields = std::make_unique<qmx::ArrayOfFields>();
        for (int i = 0; i < 3; ++i) fields->AddItem(&made.emplace_back(mDatabase, *this));
    }

    std::deque<Field> made;
    std::unique_ptr<qmx::ArrayOfFields> fields;
    qmx::I_Value_Ptr datum;
};

class CursorBinding : public testing::Test {
protected:
    std::string position() const { return shown(cursor.propertyValue("position")); }
    static std::string entry(Any const& record, Any const& key) { return shown(call(record, "get", key)); }

    qmx::test::TestDatabase const db{"CREATE TABLE t (a, b); INSERT INTO t VALUES (1, 'one'), (2, NULL), (3, 'three')"};
    Cursor const cursor{db.Select("SELECT a, b FROM t")};
};

TEST_F(CursorBinding, ARecordHoldsEachValueByPositionAndByTheFirstUseOfItsName) {
    Any const record = call(Cursor(db.Select(R"(SELECT a AS x, b AS x, a AS "" FROM t)")), "at", 0);
    EXPECT_EQ(items_of(record.propertyValue("keys")), "0,'x',1,2");
    EXPECT_EQ(items_of(record.propertyValue("values")), "1,1,'one',1");
    EXPECT_EQ(items_of(call(cursor, "at", 1).propertyValue("values")), "2,2,none,none");
}

TEST_F(CursorBinding, LendsItsEngineObjectsToNativeCode) {
    qmx::I_Table* const table = cursor;
    qmx::ksql::I_Cursor* const same = cursor;
    EXPECT_EQ(table, same);
    EXPECT_EQ(table, cursor.getTablePtr().get());
    static_assert(!std::is_convertible_v<Cursor, bool>);
}

TEST_F(CursorBinding, EachRecordIsAMapOfItsOwn) {
    Any const changed = call(cursor, "at", 0), kept = call(cursor, "at", 0), copy = call(changed, "clone");
    EXPECT_EQ(shown(call(changed, "remove", "a")), "1");
    call(changed, "set", "b", 5);
    call(changed, "set", 7, "new");
    Any const others = call(Cursor(db.Select("SELECT b, a FROM t")), "at", 0);

    EXPECT_THAT(shown(changed), HasSubstr("{0:1,1:'one','b':5,7:'new'}"));
    EXPECT_THAT(shown(others), HasSubstr("{0:'one','b':'one',1:1,'a':1}"));
    for (Any const& record : {kept, copy, call(cursor, "at", 0)})
        EXPECT_THAT(shown(record), HasSubstr("{0:1,'a':1,1:'one','b':'one'}"));
}

TEST_F(CursorBinding, ReadingMovesTheCursorAndAMissDoesNot) {
    EXPECT_EQ(entry(call(cursor, "at", -1), "b"), "'three'");
    EXPECT_EQ(position(), "3");
    Any const first = call(cursor, "at", -3);
    EXPECT_EQ(entry(call(cursor, "atOr", 1, first), "a"), "2");

    for (int64_t const index : {int64_t{3}, int64_t{-4}, int64_t{1} << 32, INT64_MIN, INT64_MAX}) {
        EXPECT_THAT(error_of(call(cursor, "at", index)), HasSubstr("Index out of range")) << index;
        EXPECT_EQ(call(cursor, "atOr", index, first).get(), first.get()) << index;
    }
    EXPECT_EQ(position(), "2");
    EXPECT_FALSE(Error::cast(cursor.setPropertyValue("position", 9)));
    EXPECT_EQ(position(), "0");
    EXPECT_EQ(shown(call(call(cursor, "field", "a"), "value")), "none");
}

TEST_F(CursorBinding, IterationReadsEveryRecordInOrder) {
    std::string seen;
    for (Any const& record : convert_to<I_Iterable_Generic>(cursor).unwrap()) seen += entry(record, 0);
    EXPECT_EQ(seen, "123");
    EXPECT_EQ(position(), "3");
    EXPECT_EQ(shown(cursor.propertyValue("__len__")), "3");
    EXPECT_EQ(items_of(Cursor(db.Select("SELECT * FROM t WHERE 0"))), "");
}

TEST_F(CursorBinding, ACursorIsATableWithoutTheMembersOfAStoredOne) {
    EXPECT_EQ(shown(call(cursor, "firstRecord")), shown(true));
    EXPECT_EQ(shown(call(cursor, "originalTableName", 1)), "'t'");
    for (char const* method : {"compact", "keyValue", "link"})
        EXPECT_THAT(error_of(call(cursor, method)), HasSubstr(method));
    EXPECT_THAT(error_of(cursor.propertyValue("links")), HasSubstr("links"));
}

TEST_F(CursorBinding, APlainTableInTheFieldIsNoCursor) {
    cursor.setFieldValue("_table", kestrimor::Table(db->table("t")).fieldValue("_table"));
    EXPECT_EQ(shown(cursor.propertyValue("name")), "'t'");
    EXPECT_EQ(error_of(cursor.propertyValue("position")), "Empty pointer.");
    EXPECT_EQ(error_of(call(cursor, "at", 0)), "Empty pointer.");
}

TEST_F(CursorBinding, PermissionsChangesAndRefusedMovesAreTheEngines) {
    auto const fake = qmx::make_smart<UpdatableCursor>(dynamic_cast<engine::Database&>(*db.base), "");
    Cursor const updatable(fake);
    EXPECT_EQ(shown(updatable.propertyValue("canUpdate")), shown(true));
    EXPECT_EQ(shown(updatable.propertyValue("canInsert")), shown(false));
    EXPECT_FALSE(call(updatable, "dropRecord"));
    EXPECT_EQ(fake->drops, 1);
    EXPECT_THAT(error_of(call(updatable, "at", 0)), HasSubstr("Index out of range"));
    for (char const* search : {"contains", "count", "indexOf", "lastIndexOf"})
        EXPECT_THAT(error_of(call(updatable, search, 1)), HasSubstr("Index out of range")) << search;
}

TEST_F(CursorBinding, ReadingAValueMayChangeTheFields) {
    auto const fake = qmx::make_smart<ChangingCursor>(dynamic_cast<engine::Database&>(*db.base), "");
    EXPECT_EQ(items_of(call(Cursor(fake), "at", 0).propertyValue("keys")), "0,1,2");
    fake->fields.reset();
}

TEST_F(CursorBinding, AHandlerOfErrorsMayWaitForAThreadThatReadsTheCursor) {
    auto const fake = qmx::make_smart<ChangingCursor>(dynamic_cast<engine::Database&>(*db.base), "");
    fake->datum = qmx::internal::CreateValue(qmx::kTypeJSON, qmx::kNullableValueFlag);
    Cursor const cursor(fake);
    fake->datum->put_String("[1]");
    EXPECT_EQ(shown(call(call(cursor, "at", 0), "get", 2)), shown(JsonDocument::fromString("[1]").unwrap().array()));

    // The foundation takes the mark at its beginning, and the runtime does not.
    fake->datum->put_String("\xEF\xBB\xBF[1]");
    int heard = 0;
    auto const read = [&](Error const&) {
        if (heard++ == 0) std::thread([&] { call(cursor, "at", 0); }).join();
    };
    auto const previous = Error::installErrorHandler(I_Callable<None>(closure(read)));
    EXPECT_TRUE(String::cast(call(call(cursor, "at", 0), "get", 0)));
    (void)Error::installErrorHandler(previous);
    EXPECT_GT(heard, 3);
    fake->fields.reset();
}

}  // namespace
}  // namespace quor::test
