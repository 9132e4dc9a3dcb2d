#include "hosts/engine/database/Dump.h"

#include "hosts/engine/database/HiddenNames.h"
#include "hosts/engine/sqlite/Command.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/SqlText.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

constexpr std::string_view kSequences = "sqlite_sequence";

enum class Rowids { kKeep, kRenumber };

void DumpRecords(Connection& connection, TableShape const& table, Rowids rowids, CommandSink const& sink) {
    std::vector<std::string> names;
    for (Column const& column : table.columns) {
        if (!column.isGenerated) names.push_back(Quoted(column.name));
    }
    std::string const list = Joined(names, ", ", std::identity());
    // An index would give another order, in which the records would be numbered anew.
    std::string const source = " FROM " + table.Sql() + " NOT INDEXED";
    std::string const query = "SELECT " + list + source;
    // Read beside the records, as SQLite gives no more columns at once than a table can have.
    std::optional<std::string> const rowid = table.FindRowid();
    bool const keepsRowids = rowids == Rowids::kKeep && rowid && !table.HasIdentity();
    std::string const rowidQuery = keepsRowids ? "SELECT " + *rowid + source : "";
    Command numbers(connection, rowidQuery);

    std::string const insert =
        "INSERT INTO " + Quoted(table.name) + " (" + (keepsRowids ? *rowid + ", " : "") + list + ") VALUES (";
    std::string command = insert;
    for (Command records(connection, query); records.Step(); command.resize(insert.size())) {
        if (numbers.Step()) {
            AppendLiteral(command, numbers.ViewAt(0));
            command += ", ";
        }
        for (int column = 0; column < records.ColumnCount(); ++column) {
            if (column > 0) command += ", ";
            AppendLiteral(command, records.ViewAt(column));
        }
        sink(command += ')');
    }
}

void CheckDumpable(TableShape const& table) {
    if (table.IsVirtual()) Refuse("dumping virtual tables");
}

/// Whether the table has no fields, records, indexes and triggers, so that nothing is lost with it.
bool IsBlank(Connection& connection, TableShape const& table) {
    if (table.columns.size() != 1 || table.columns[0].name != kPlaceholderColumn) return false;
    return connection.Integer("SELECT count(*) = 1 AND NOT EXISTS (SELECT 1 FROM " + table.Sql() + ") FROM " +
                                  table.schema + ".sqlite_schema WHERE tbl_name = ? COLLATE NOCASE",
                              {table.name}) != 0;
}

/// Runs `work` while no change of the table's records sets off a trigger.
void WithoutTriggers(Connection& connection, TableShape const& table, std::function<void()> const& work) {
    // Temporary triggers of a stored table cannot be switched off.
    std::vector<Row> triggers;
    if (table.schema != "temp")
        triggers = connection.Rows(
            "SELECT name, sql FROM temp.sqlite_schema WHERE type = 'trigger' AND tbl_name = ? COLLATE NOCASE",
            {table.name});
    for (Row const& trigger : triggers) connection.Execute("DROP TRIGGER temp." + Quoted(TextOf(trigger[0])));
    connection.WithoutTriggers(work);
    for (Row const& trigger : triggers) connection.Execute(InSchema("temp", TextOf(trigger[1])));
}

/// SQLite stores every definition with these words in this spelling.
std::string UnlessExisting(std::string definition) {
    for (std::string_view const head : {"CREATE TABLE ", "CREATE INDEX ", "CREATE UNIQUE INDEX ", "CREATE TRIGGER "}) {
        if (definition.starts_with(head)) definition.insert(head.size(), kUnlessExisting);
    }
    return definition;
}

void DumpTables(Connection& connection, EDumpData data, CommandSink const& sink) {
    std::vector<TableShape> const tables = TableShape::ReadAll(connection, "main");
    for (TableShape const& table : tables) {
        CheckDumpable(table);
        if (data != kRecordsOnly) sink(table.definition);
    }
    for (TableShape const& table : tables) {
        bool const isStructure =
            table.name == kStoresTable || table.name == kTypesTable || table.name == kEnumeratorsTable;
        if (data != (isStructure ? kRecordsOnly : kStructureOnly)) DumpRecords(connection, table, Rowids::kKeep, sink);
    }
}

/// The counters of AUTOINCREMENT columns, which may be ahead of the records.
void DumpSequences(Connection& connection, CommandSink const& sink) {
    if (!HasTable(connection, "main", kSequences)) return;
    std::vector<Row> const counters = connection.Rows("SELECT name, seq FROM main.sqlite_sequence");
    if (!counters.empty()) sink("DELETE FROM sqlite_sequence");
    for (Row const& counter : counters)
        sink("INSERT INTO sqlite_sequence VALUES (" + Joined(counter, ", ", Literal) + ")");
}

}  // namespace

void DumpDatabase(Connection& connection, EDumpData data, CommandSink const& sink) {
    // One transaction, so that no other connection's change lands between two tables.
    connection.Atomically([&] {
        DumpTables(connection, data, sink);
        if (data != kStructureOnly) DumpSequences(connection, sink);
        if (data == kRecordsOnly) return;

        // After the records, which must not set off the triggers.
        for (Row const& row :
             connection.Rows("SELECT sql FROM main.sqlite_schema WHERE type <> 'table' AND sql NOT NULL"))
            sink(TextOf(row[0]));
        for (std::string const setting : {"PRAGMA user_version", "PRAGMA application_id"})
            sink(setting + " = " + std::to_string(connection.Integer(setting)));
    });
}

void DumpTable(Connection& connection, TableShape const& table, EDumpData data, CommandSink const& sink) {
    CheckDumpable(table);
    if (data != kRecordsOnly) sink(UnlessExisting(table.definition));
    if (data != kStructureOnly) DumpRecords(connection, table, Rowids::kRenumber, sink);
    if (data == kRecordsOnly) return;

    std::string const query = "SELECT sql FROM " + table.schema +
                              ".sqlite_schema WHERE type <> 'table' AND sql NOT NULL AND tbl_name = ? COLLATE NOCASE";
    for (Row const& row : connection.Rows(query, {table.name})) sink(UnlessExisting(TextOf(row[0])));
}

void LoadDatabase(Connection& connection, CommandSource const& commands) {
    connection.CheckIsAlone();
    auto const run = [&] {
        connection.CheckIsEmpty();
        commands([&](std::string_view command) { connection.ExecuteDumped(command); });
    };
    // Before the transaction, in which SQLite would not let a command switch them on again.
    connection.WithoutForeignKeys(
        [&] { connection.KeepingLastInsertedRowid([&] { connection.AtomicallyWriting("main", run); }); });
}

void LoadTable(Connection& connection, TableShape const& table, CommandSource const& commands) {
    auto const run = [&] {
        bool isBlank = IsBlank(connection, table);
        commands([&](std::string_view command) {
            if (isBlank && command.starts_with("CREATE TABLE")) {
                connection.Execute("DROP TABLE " + table.Sql());
                isBlank = false;
            }
            connection.ExecuteDumped(InSchema(table.schema, command));
        });
    };
    connection.CheckIsAlone();
    connection.DeferringForeignKeys([&] { WithoutTriggers(connection, table, run); });
}

}  // namespace kestrimor::engine
