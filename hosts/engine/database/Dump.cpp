#include "hosts/engine/database/Dump.h"

#include "hosts/engine/database/HiddenNames.h"
#include "hosts/engine/sqlite/Command.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

constexpr std::string_view kSequences = "sqlite_sequence";

enum class Rowids { kKeep, kRenumber };

void DumpRecords(Connection& connection, TableShape const& table, Rowids rowids, CommandSink const& sink) {
    std::vector<std::string> names;
    if (rowids == Rowids::kKeep && table.hasRowids && !table.HasIdentity()) names.push_back(table.Rowid());
    for (Column const& column : table.columns) {
        if (!column.isGenerated) names.push_back(Quoted(column.name));
    }
    std::string const list = Joined(names, ", ", std::identity());
    std::string const query = "SELECT " + list + " FROM " + table.Sql();
    std::string const insert = "INSERT INTO " + Quoted(table.name) + " (" + list + ") VALUES (";
    for (Command records(connection, query); records.Step();)
        sink(insert + Joined(records.CurrentRow(), ", ", Literal) + ")");
}

void CheckDumpable(TableShape const& table) {
    if (table.definition.starts_with("CREATE VIRTUAL")) Refuse("dumping virtual tables");
}

/// A definition may end in a comment, which would swallow the semicolon after it.
std::string Closed(std::string definition) {
    if (definition.find("--") != definition.npos) definition += '\n';
    return definition;
}

/// SQLite stores every definition with these words in this spelling.
std::string UnlessExisting(std::string definition) {
    for (std::string_view const head : {"CREATE TABLE ", "CREATE INDEX ", "CREATE UNIQUE INDEX ", "CREATE TRIGGER "}) {
        if (definition.starts_with(head)) definition.insert(head.size(), "IF NOT EXISTS ");
    }
    return Closed(std::move(definition));
}

void DumpTables(Connection& connection, EDumpData data, CommandSink const& sink) {
    std::vector<TableShape> const tables = TableShape::ReadAll(connection, "main");
    for (TableShape const& table : tables) {
        CheckDumpable(table);
        if (data != kRecordsOnly) sink(Closed(table.definition));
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
            sink(Closed(TextOf(row[0])));
        sink("PRAGMA user_version = " + std::to_string(connection.Integer("PRAGMA user_version")));
    });
}

std::string DumpHeading(std::string const& table) {
    // In hexadecimal, so that no name can end the comment.
    return "/* Table " + Literal(Blob{table}) + " */";
}

void DumpTable(Connection& connection, TableShape const& table, EDumpData data, CommandSink const& sink) {
    CheckDumpable(table);
    sink(DumpHeading(table.name));
    if (data != kRecordsOnly) sink(UnlessExisting(table.definition));
    if (data != kStructureOnly) DumpRecords(connection, table, Rowids::kRenumber, sink);
    if (data == kRecordsOnly) return;

    std::string const query = "SELECT sql FROM " + table.schema +
                              ".sqlite_schema WHERE type <> 'table' AND sql NOT NULL AND tbl_name = ? COLLATE NOCASE";
    for (Row const& row : connection.Rows(query, {table.name})) sink(UnlessExisting(TextOf(row[0])));
}

void RunDump(Connection& connection, CommandSource const& commands) {
    auto const run = [&] {
        // A record may come before the one that it refers to.
        connection.Execute("PRAGMA defer_foreign_keys = ON");
        commands([&](std::string_view command) { connection.Execute(command); });
    };
    connection.Isolated([&] { connection.AtomicallyWriting("main", run); });
}

}  // namespace kestrimor::engine
