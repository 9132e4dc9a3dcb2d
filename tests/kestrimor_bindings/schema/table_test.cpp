#include "kestrimor_bindings/schema/Table.h"

#include "QMX/publ/Sets/ArraySet.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "kestrimor_bindings/schema/Field.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "kestrimor_bindings/schema/Link.h"
#include "kestrimor_bindings/sets/RowSet.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "tests/support/bindings.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace quor::test {
namespace {

using kestrimor::RowSet;
using testing::HasSubstr;

class TableBinding : public testing::Test {
protected:
    Any field(char const* name) const { return call(table, "field", name); }
    std::string rows() const { return db.Rows("SELECT * FROM t"); }

    static RowSet selection(std::initializer_list<unsigned> ids) {
        RowSet const set(nullptr);
        for (unsigned const id : ids) call(set, "insert", id);
        return set;
    }

    qmx::test::TestDatabase const db{
        "CREATE TABLE t (n INTEGER, s TEXT DEFAULT 'none'); INSERT INTO t VALUES (10, 'ten'), (20, NULL), (30, "
        "'thirty')"};
    kestrimor::Table const table{db->table("t")};
};

TEST_F(TableBinding, RecordsAreAddedChangedAndDeletedThroughTheFields) {
    EXPECT_FALSE(call(table, "setBlank"));
    EXPECT_FALSE(call(field("n"), "setValue", 40));
    EXPECT_EQ(shown(call(table, "addRecord")), "4");
    EXPECT_EQ(db.Rows("SELECT * FROM t WHERE rowid = 4"), "40,none");

    call(table, "firstRecord");
    call(call(field("n"), "value", qmx::kAccess_ForUpdate), "setLLong", 31);
    EXPECT_EQ(shown(field("n").propertyValue("isDirty")), shown(true));
    call(field("s"), "assign", field("n"));
    EXPECT_FALSE(call(table, "updateRecord"));

    table.setPropertyValue("recID", 3);
    call(field("s"), "setIsNull", true);
    call(table, "updateRecord");
    call(table, "deleteRecord", 2);
    EXPECT_EQ(rows(), "31,31;30,NULL;40,none");

    EXPECT_FALSE(Error::cast(table.setPropertyValue("recID", 99)));
    EXPECT_EQ(shown(table.propertyValue("recID")), "0");
    EXPECT_TRUE(Error::cast(call(table, "deleteRecord")));
    EXPECT_EQ(rows(), "31,31;30,NULL;40,none");
}

TEST_F(TableBinding, NavigationReadsEachRecordAsPlainValues) {
    std::string seen;
    for (Any more = call(table, "firstRecord"); Boolean::cast(more).value(); more = call(table, "nextRecord"))
        seen += shown(call(field("n"), "value")) + shown(call(field("s"), "value"));
    EXPECT_EQ(seen, "10'ten'20none30'thirty'");
    EXPECT_EQ(shown(table.propertyValue("eof")), shown(true));
    EXPECT_EQ(items_of(call(table, "selectAllRecords")), "1,2,3");
}

TEST_F(TableBinding, OnlyAnAbsentSelectionMeansAllRecords) {
    call(table, "setBlank");
    call(field("s"), "setValue", "x");
    call(table, "updateAllRecords", selection({}));
    EXPECT_EQ(db.Rows("SELECT count(*) FROM t WHERE s = 'x'"), "0");
    call(field("s"), "setValue", "x");
    call(table, "updateAllRecords", selection({2}));
    EXPECT_EQ(db.Rows("SELECT rowid FROM t WHERE s = 'x'"), "2");

    RowSet const hollow = selection({});
    hollow.setFieldValue("_set", Boxed<qmx::smart_ptr<qmx::I_RowSet>>(qmx::smart_ptr<qmx::I_RowSet>()));
    EXPECT_EQ(error_of(call(table, "deleteAllRecords", hollow)), "Empty pointer.");
    for (Any const& other : {Any(0), Any(false), Any(""), list({}), Any(Error("failed"_string))})
        EXPECT_TRUE(Error::cast(call(table, "deleteAllRecords", other))) << other;
    WeakRef<RowSet> const gone(selection({1}));
    for (char const* method : {"deleteAllRecords", "updateAllRecords"})
        EXPECT_TRUE(Error::cast(call(table, method, gone))) << method;
    RowSet const nothing = selection({});
    EXPECT_FALSE(call(table, "deleteAllRecords", WeakRef<RowSet>(nothing)));
    EXPECT_FALSE(call(table, "deleteAllRecords", selection({})));
    EXPECT_EQ(db.Rows("SELECT rowid FROM t"), "1;2;3");

    call(table, "deleteAllRecords", selection({3, 1}));
    EXPECT_EQ(db.Rows("SELECT rowid FROM t"), "2");
    call(table, "deleteAllRecords");
    EXPECT_EQ(rows(), "");
}

TEST_F(TableBinding, LookupsGoByIndexOrNameAndGiveNoneForAMiss) {
    db.Run(R"(ALTER TABLE t ADD COLUMN "70000"; ALTER TABLE t ADD COLUMN "1")");
    Any const store = call(table, "createKeyValue", "notes");
    struct Row {
        char const* method;
        Any key;
        char const* found;
    };
    for (auto const& [method, key, found] :
         {Row{"field", 1, "'n'"}, Row{"field", "1", "'1'"}, Row{"field", 70000, "'70000'"}, Row{"field", 0, "none"},
          Row{"field", "", "none"}, Row{"fieldByID", field("s").propertyValue("id"), "'s'"},
          Row{"keyValue", 1, "'notes'"}, Row{"keyValue", "notes", "'notes'"}, Row{"keyValueByID", -7, "none"},
          Row{"keyValueByID", store.propertyValue("id"), "'notes'"}, Row{"link", 1, "none"}}) {
        Any const object = call(table, method, key);
        EXPECT_EQ(shown(object ? object.propertyValue("name") : object), found) << method << ' ' << key;
    }
    EXPECT_THAT(error_of(call(table, "field", 1, 2)), HasSubstr("Unable to find matched overload"));

    call(table, "dropField", field("70000"));
    std::string names;
    for (kestrimor::Field const& column : List<kestrimor::Field>::cast(table.propertyValue("fields")))
        names += column.name().c_str();
    EXPECT_EQ(names, "ns1");
}

TEST_F(TableBinding, AFieldDescribesItselfAndPreviewsItsValue) {
    db.Run("UPDATE t SET s = printf('%.200c', 'x')");
    call(table, "firstRecord");
    Any const text = field("s");
    EXPECT_EQ(String::cast(call(text, "truncatedValue")).length(), 128);
    for (auto const& [limit, length] : {std::pair<int64_t, int>{3, 3}, {0, 0}, {-5, 0}, {(int64_t{1} << 32) + 1, 200}})
        EXPECT_EQ(String::cast(call(text, "truncatedValue", limit)).length(), length) << limit;

    EXPECT_EQ(shown(call(text.propertyValue("defaultValue"), "asString")), "'none'");
    EXPECT_TRUE(kestrimor::Value::cast(field("n").propertyValue("defaultValue")).isNull());
    EXPECT_EQ(shown(field("n").propertyValue("type")), "10");
    EXPECT_EQ(shown(call(field("n"), "typeString")), shown(call(kestrimor::Value(int64_t{1}), "typeString")));
    EXPECT_EQ(shown(text.propertyValue("table").propertyValue("name")), "'t'");
    EXPECT_THAT(error_of(text.setPropertyValue("type", 2)), HasSubstr("is read-only"));
}

TEST_F(TableBinding, ADumpIsUtf16ByDefaultAndLoadsAgain) {
    qmx::test::TempFolder const folder;
    String const path = String::fromUtf8(folder / "t.sql");
    std::string const before = rows();
    EXPECT_FALSE(call(table, "dump", path, 1, "RecordsOnly"));
    EXPECT_THAT(folder.Read("t.sql"), HasSubstr(std::string("t\0e\0n", 5)));
    call(table, "truncate");
    EXPECT_EQ(rows(), "");
    EXPECT_FALSE(call(table, "loadDump", path, 1));
    EXPECT_EQ(rows(), before);

    EXPECT_EQ(shown(call(call(table, "diagnose"), "at", 0)), shown(true));
    EXPECT_EQ(error_of(call(table, "repair")), "Unhandled exception.");
}

TEST(SchemaClasses, ScriptsCannotMakeInstancesAndEmptyOnesFail) {
    std::pair<char const*, Any> const empties[] = {{"Cursor", kestrimor::Cursor(nullptr)},
                                                   {"Field", kestrimor::Field(nullptr)},
                                                   {"KeyValue", kestrimor::KeyValue(nullptr)},
                                                   {"Link", kestrimor::Link(nullptr)},
                                                   {"Table", kestrimor::Table(nullptr)}};
    for (auto const& [name, empty] : empties) {
        EXPECT_THAT(error_of(call_kestrimor(name)), HasSubstr("bstract")) << name;
        EXPECT_EQ(error_of(empty.propertyValue("name")), "Empty pointer.") << name;
    }
}

}  // namespace
}  // namespace quor::test
