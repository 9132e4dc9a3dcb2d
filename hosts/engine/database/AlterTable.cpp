#include "hosts/engine/database/AlterTable.h"

#include <algorithm>

#include "hosts/engine/database/HiddenNames.h"
#include "hosts/engine/schema/KeyValueStore.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/TableText.h"

namespace kestrimor::engine {
namespace {

std::string SqlOf(TableName const& table) { return Quoted(table.schema) + '.' + Quoted(table.name); }

std::string SchemaOf(TableName const& table) { return Quoted(table.schema) + ".sqlite_schema"; }

bool HasIdlePlaceholder(std::vector<Row> const& columns) {
    // The last cell marks a calculated column.
    auto const isStored = [](Row const& column) { return IntegerOf(column.back()) == 0; };
    auto const isPlaceholder = [](Row const& column) { return TextOf(column[1]) == kPlaceholderColumn; };
    return std::ranges::count_if(columns, isStored) > 1 && std::ranges::any_of(columns, isPlaceholder);
}

/// Whether a temporary table hides this one, which has indexes or triggers. SQLite then takes the columns that they
/// name for those of the temporary table, and does not rename them.
bool HasHiddenParts(Connection& connection, TableName const& table) {
    std::string const sql =
        "SELECT EXISTS (SELECT 1 FROM temp.sqlite_schema WHERE type = 'table' AND name = ?1 COLLATE NOCASE)"
        " AND EXISTS (SELECT 1 FROM " +
        SchemaOf(table) + " WHERE type IN ('index', 'trigger') AND sql NOT NULL AND tbl_name = ?1 COLLATE NOCASE)";
    return table.schema != "temp" && connection.Integer(sql, {table.name});
}

}  // namespace

void RewriteDefinition(Connection& connection, TableName const& table, std::string const& definition) {
    // A definition that SQLite cannot read would make the whole file unreadable.
    Connection("").Execute(definition);

    connection.WithWritableSchema([&] {
        connection.Execute("UPDATE " + SchemaOf(table) + " SET sql = ? WHERE type = 'table' AND name = ?",
                           {definition, table.name});
    });
    connection.RaiseSchemaVersion(Quoted(table.schema));
    // Only a command that runs shows SQLite the new version. Until then it compiles by the old definition.
    connection.Integer("SELECT 1 FROM " + SchemaOf(table));
}

void AlterTable(Connection& connection, TableName const& table, std::string_view sql) {
    connection.AtomicallyWriting(table.schema, [&] {
        // Unlike SQLite's function for this, the command leaves "main" unlocked where the table is a temporary one. A
        // transaction that has read there could no longer wait for other writers.
        std::string const query = "PRAGMA " + Quoted(table.schema) + ".table_xinfo(" + Quoted(table.name) + ')';
        auto const columns = [&] { return connection.Rows(query); };
        std::vector<Row> const before = columns();
        std::string const entry = " FROM " + SchemaOf(table) + " WHERE type = 'table' AND ";
        Row const place = connection.FirstRow("SELECT rowid" + entry + "name = ? COLLATE NOCASE", {table.name});
        connection.Execute(sql);
        std::vector<Row> const after = columns();
        // The table has another name now.
        if (after.empty())
            return KeyValueStore::FollowTable(
                connection, table, TextOf(connection.FirstRow("SELECT name" + entry + "rowid = ?", place)[0]));
        bool const isColumnGone = std::ranges::mismatch(before, after).in1 != before.end();
        if (isColumnGone && HasHiddenParts(connection, table))
            Refuse("renaming or dropping a column of a table that a temporary one hides");
        if (!HasIdlePlaceholder(after)) return;
        // SQLite drops no column while a view or trigger somewhere names what is gone. Without records, another
        // definition will do.
        Row const empty = connection.FirstRow(
            "SELECT sql" + entry + "rowid = ? AND NOT EXISTS (SELECT 1 FROM " + SqlOf(table) + ")", place);
        if (empty.empty())
            connection.Execute("ALTER TABLE " + SqlOf(table) + " DROP COLUMN " + kPlaceholderColumn);
        else
            RewriteDefinition(connection, table, TableText(TextOf(empty[0])).WithoutColumn(kPlaceholderColumn));
    });
}

}  // namespace kestrimor::engine
