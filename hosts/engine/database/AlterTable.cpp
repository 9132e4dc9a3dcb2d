#include "hosts/engine/database/AlterTable.h"

#include <algorithm>

#include "QMX/publ/Base/xException.h"
#include "hosts/engine/database/HiddenNames.h"
#include "hosts/engine/schema/KeyValueStore.h"
#include "hosts/engine/sqlite/Command.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/SqlText.h"
#include "hosts/engine/sqlite/TableText.h"

namespace kestrimor::engine {
namespace {

std::string SqlOf(TableName const& table) { return Quoted(table.schema) + '.' + Quoted(table.name); }

std::string SchemaOf(TableName const& table) { return Quoted(table.schema) + ".sqlite_schema"; }

bool HasIdlePlaceholder(Connection& connection, TableName const& table) {
    // The function lists no calculated columns.
    return connection.Integer("SELECT count(*) > 1 AND max(name = ?) FROM pragma_table_info(?, ?)",
                              {kPlaceholderColumn, table.name, table.schema}) != 0;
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

/// The definition that an ALTER TABLE gives a table, if all that the command does is to add a column.
std::optional<std::string> DefinitionWithNewColumn(TableName const& table, std::string const& definition,
                                                   std::string_view alter) {
    try {
        Connection scratch("");
        // Fails once the table has another name.
        auto const columnCount = [&, query = "SELECT * FROM " + SqlOf(table)] {
            Command all(scratch, query);
            all.Step();
            return all.ColumnCount();
        };
        scratch.Execute(InSchema(table.schema, definition));
        int const countBefore = columnCount();
        scratch.Execute(alter);
        if (columnCount() <= countBefore) return std::nullopt;
        std::string altered = TextOf(scratch.FirstRow("SELECT sql FROM " + SchemaOf(table)).at(0));
        bool const hadPlaceholder = definition.find(kPlaceholderColumn) != definition.npos;
        if (!hadPlaceholder || !HasIdlePlaceholder(scratch, table)) return altered;
        return TableText(std::move(altered)).WithoutColumn(kPlaceholderColumn);
    } catch (qmx::ksql::xKSQLException const&) {
        // Runs the command on the real table instead, which works or tells the true reason.
        return std::nullopt;
    }
}

/// Adds a column by making the table anew. False when that cannot be done, and then nothing has changed.
///
/// SQLite's ALTER TABLE reads the whole schema again, and to drop a column it also checks every definition in it.
bool AddColumnAnew(Connection& connection, TableName const& table, std::string_view alter) {
    if (table.schema != "main" && table.schema != "temp") return false;
    std::optional<SchemaEntry> const entry = EntryOfBareTable(connection, table);
    if (!entry) return false;
    auto const definition = DefinitionWithNewColumn(table, entry->definition, alter);
    if (!definition) return false;

    // SQLite would look for children of the records, of which there are none, and fail where any foreign key is wrong.
    connection.WithoutForeignKeys([&] { connection.Execute("DROP TABLE " + SqlOf(table)); });
    connection.Execute(InSchema(table.schema, *definition));
    // Tables are listed in this order.
    std::int64_t const newRowid = connection.Integer("SELECT max(rowid) FROM " + SchemaOf(table));
    if (newRowid != entry->rowid) {
        connection.WithWritableSchema([&] {
            connection.Execute("UPDATE " + SchemaOf(table) + " SET rowid = ? WHERE rowid = ?",
                               {entry->rowid, newRowid});
        });
    }
    return true;
}

}  // namespace

std::optional<SchemaEntry> EntryOfBareTable(Connection& connection, TableName const& table) {
    // The counter of an AUTOINCREMENT column outlives the records.
    std::string const isBare = "instr(upper(sql), 'AUTOINCREMENT') = 0 AND NOT EXISTS (SELECT 1 FROM " + SqlOf(table) +
                               ") AND NOT EXISTS (SELECT 1 FROM temp.sqlite_schema WHERE type = 'trigger'"
                               " AND tbl_name = ?1 COLLATE NOCASE)";
    std::vector<Row> const entries = connection.Rows(
        "SELECT rowid, sql, " + isBare + " FROM " + SchemaOf(table) + " WHERE tbl_name = ?1 COLLATE NOCASE",
        {table.name});
    if (entries.size() != 1 || !IntegerOf(entries[0][2])) return std::nullopt;
    return SchemaEntry{IntegerOf(entries[0][0]), TextOf(entries[0][1])};
}

void AlterTable(Connection& connection, TableName const& table, std::string_view sql) {
    connection.AtomicallyWriting(table.schema, [&] {
        if (AddColumnAnew(connection, table, sql)) return;
        auto const columns = [&] {
            return connection.Rows("SELECT name FROM pragma_table_xinfo(?, ?)", {table.name, table.schema});
        };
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
        if (HasIdlePlaceholder(connection, table))
            connection.Execute("ALTER TABLE " + SqlOf(table) + " DROP COLUMN " + kPlaceholderColumn);
    });
}

}  // namespace kestrimor::engine
