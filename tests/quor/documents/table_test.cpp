#include "quor/documents/table/Table.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/documents/table/TableHeader.h"
#include "tests/quor/builtins/protocols/scripted.h"

namespace quor::test {
namespace {

using Record = HashMap<String, Any>;

std::string collected(Any const& iterable) { return items(call(iterable, "collect")); }

/// "name:Type", or "none".
std::string described(Any const& value) {
    Column const column = Column::cast(value);
    return column ? "{}:{}"_string.arg(column.name(), column.type().name()).toStdString() : "none";
}

/// A table of two columns that supplies its rows, its column count and, if there are any, the names.
I_Table minimal_table(Any const& rows, Option<List<String>> const& names) {
    return I_Table::cast(instance_of("Minimal", [&](internal::class_builder& c) {
        c.extends<I_Table>();
        c.property("columnCount").overrides<I_Table>().constant(2);
        if (names) c.property("columnNames").overrides<I_Table>().constant(names);
        c.method("iter", closure([rows](Any const&) { return iterable(rows).iter(); })).overrides<I_Table>();
    }));
}

TEST(Column, IsMadeOfANameATypeOrBoth) {
    Type const type = Integer::getType();
    struct Row {
        Any value;
        char const* expected;
    };
    for (auto const& [value, expected] : {
             Row{"ab", "ab:Any"},
             Row{type, ":Integer"},
             Row{tuple({"a", type, 3}), "a:Integer"},
             Row{tuple({"a", Integer::getClass()}), "a:Integer"},
             Row{list({"a"}), "a:Any"},
             Row{list({"a", 1}), "a:Any"},
             Row{list({}), "none"},
             Row{list({1, type}), "none"},
             Row{1, "none"},
         })
        EXPECT_EQ(described(Column::getClass().coerce(value)), expected) << value;
    EXPECT_EQ(described(call_quor("Column", "a")), "a:Any");
}

TEST(Column, ConvertsToItsCurrentNameOrType) {
    Column const column("a");
    EXPECT_FALSE(column.setPropertyValue("name", "b"));
    column.setType(Float::getType());
    EXPECT_EQ(String::getClass().coerce(column), "b");
    EXPECT_EQ(Type::cast(Type::getClass().coerce(column)), Float::getType());
    EXPECT_EQ(error_of(call(column, "__tryConvertTo__", Integer::getClass())), "Unsupported conversion");
}

TEST(TableInterface, ComputesTheRestFromCountNamesAndRows) {
    I_Table const table =
        minimal_table(List<I_Sequence_Generic>{sequence(list({1, "x"})), sequence(list({2}))}, List<String>{"n", "s"});
    EXPECT_EQ(table.columnName(-1), "s");
    EXPECT_EQ(table.columnIndex("s"), 1);
    EXPECT_EQ(table.columnIndex("absent"), -1);
    EXPECT_EQ(described(table.columns().at(1)), "s:Any");
    EXPECT_EQ(table.columnType("s").unwrap(), Any::getType());
    EXPECT_EQ(collected(table.columnValues("n")), "1,2");
    EXPECT_EQ(collected(table.columnValues(1)), "Index out of range: 1.");

    EXPECT_EQ(error_of(table.columnValues(2)), "Index out of range: 2.");
    EXPECT_EQ(error_of(table.columnType("absent")), "Column not found: 'absent'.");
    EXPECT_EQ(error_of(table.filtered(closure([](Any const&) { return true; }))), "Not implemented.");
    EXPECT_EQ(error_of(call(table, "selectColumns", list({0}))), "Not implemented.");
    EXPECT_TRUE(BadArgument::cast(call(table, "selectColumns", 0)));
}

TEST(TableInterface, FailsForAClassThatNamesNoColumns) {
    I_Table const table = minimal_table(list({}), {});
    EXPECT_EQ(error_of(table.columnName(0)), "Recursion detected!");
    EXPECT_EQ(error_of(table.propertyValue("columnNames")), "Recursion detected!");
    EXPECT_EQ(items(table.columns()), "");
}

TEST(Table, AddsAColumnForEachNewKeyAndLeavesEarlierRows) {
    Table const table;
    EXPECT_EQ(table.columnCount(), 0);
    EXPECT_FALSE(table.addRow(Record{{"a", 1}, {"b", 2}}).isError());
    EXPECT_FALSE(call(table, "addRow", Record{{"c", 4}, {"b", 3}}));
    EXPECT_FALSE(table.addRow(Record()).isError());

    EXPECT_EQ(items(table.columnNames()), "'a','b','c'");
    EXPECT_EQ(items(table.at(0)), "1,2");
    EXPECT_EQ(items(table.at(1)), "none,3,4");
    EXPECT_EQ(items(table.at(2)), "none,none,none");
}

TEST(Table, DescribesItsColumnsAsTheyWereAdded) {
    Table const table;
    Column const renamed("a");
    EXPECT_FALSE(table.addColumn(renamed).isError());
    EXPECT_FALSE(call(table, "addColumn", tuple({"a", Float::getType()})));
    EXPECT_FALSE(call(table, "addColumn"));
    renamed.setPropertyValue("name", "b");
    EXPECT_FALSE(call(table.columns(), "clear"));

    EXPECT_EQ(table.columnCount(), 3);
    EXPECT_EQ(described(table.columns().at(0)), "b:Any");
    EXPECT_EQ(table.columnIndex("a"), 0);
    EXPECT_TRUE(is_none(call(table, "columnIndex", "b")));
    EXPECT_EQ(table.columnName(-1), "");
    EXPECT_EQ(table.columnType(1).unwrap(), Float::getType());
    EXPECT_EQ(error_of(table.columnType(5)), "Index out of range: 5.");
    EXPECT_TRUE(BadArgument::cast(table.columnType("a")));
    EXPECT_EQ(error_of(table.columnValues("b")), "Column not found: 'b'.");
}

TEST(Table, GivesALiveViewThatKeepsItAliveAndNoLonger) {
    Any table = Table();
    call(table, "addRow", Record{{"a", 1}});
    Any view = call(table, "columnValues", "a");
    EXPECT_EQ(collected(view), "1");
    call(table, "append", list({2}));

    WeakRef_Generic const reference = WeakRef_Generic::createInstance(table);
    table = {};
    EXPECT_EQ(collected(view), "1,2");
    view = {};
    EXPECT_FALSE(reference.resolve());
}

TEST(Table, ChangesNothingOnceFrozen) {
    Table const table;
    ASSERT_FALSE(table.addRow(Record{{"a", 1}}).isError());
    freeze(table);
    EXPECT_EQ(error_of(table.addRow(Record{{"a", 2}})), "Cannot modify frozen value");
    EXPECT_EQ(error_of(table.addRow(Record{{"b", 2}})), "Cannot modify frozen value");
    EXPECT_EQ(items(table.columnNames()), "'a'");
    EXPECT_EQ(table.length(), 1);
}

TEST(TableHeader, HoldsTheGivenColumnsOrReportsWhyNot) {
    Column const column("a");
    EXPECT_TRUE(TableHeader().isEmpty());
    EXPECT_EQ(call(call_quor("TableHeader", List<Column>{column}), "at", 0).get(), column.get());
    EXPECT_EQ(described(call(call_quor("TableHeader", list({"b"})), "at", 0)), "b:Any");
    EXPECT_TRUE(Error::cast(call_quor("TableHeader", list({column, 1}))));
}

TEST(TableClasses, AreNeitherClonedNorSwapped) {
    for (Any const& value : {Any(Table()), Any(TableHeader())})
        for (char const* method : {"clone", "deepClone", "swap"}) EXPECT_FALSE(value.boundMethod(method)) << method;
}

}  // namespace
}  // namespace quor::test
