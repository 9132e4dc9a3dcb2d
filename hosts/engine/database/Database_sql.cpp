#include <algorithm>
#include <climits>

#include "QMX/publ/Sql/Results/QueryResult.h"
#include "hosts/engine/database/AlterTable.h"
#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/database/Database.h"
#include "hosts/engine/database/Statement.h"
#include "hosts/engine/records/Cursor.h"
#include "hosts/engine/sqlite/Command.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/SqlText.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;
using namespace qmx::ksql;

/// Whether the command is a VACUUM. One with INTO makes a copy, and does not count.
bool IsVacuum(std::string_view sql) {
    if (!SameName(TakeToken(sql), "VACUUM")) return false;
    while (!sql.empty()) {
        if (SameName(TakeToken(sql), "INTO")) return false;
    }
    return true;
}

/// Whether the command is a DROP TABLE IF EXISTS for a table that other connections may have made.
bool MayDropStoredTable(std::string_view sql) {
    for (char const* const word : {"DROP", "TABLE", "IF", "EXISTS"}) {
        if (!SameName(TakeToken(sql), word)) return false;
    }
    return !SameName(TakeToken(sql), "temp");
}

/// Whether the text is a single SELECT or VALUES, be it behind a WITH.
bool IsQuery(Connection& connection, std::string_view sql) {
    std::string_view rest = sql;
    std::string_view const first = TakeToken(rest);
    if (!SameName(first, "SELECT") && !SameName(first, "VALUES") && !SameName(first, "WITH")) return false;
    return !HoldsSeveralCommands(sql) && Command(connection, sql).IsReadOnly();
}

unsigned Saturated(std::int64_t count) { return static_cast<unsigned>(std::min<std::int64_t>(count, UINT_MAX)); }

}  // namespace

std::int64_t Database::RunScript(std::string_view sql) {
    std::int64_t changes = 0;
    while (!sql.empty()) {
        std::string_view const command = sql.substr(0, CommandLength(sql));
        changes += RunCommand(command);
        sql.remove_prefix(command.size());
    }
    return changes;
}

std::int64_t Database::RunCommand(std::string_view sql) {
    Access const connection = Use();
    Command command(*connection, sql);
    command.Bind({});
    // The transaction need not read first then, after which SQLite would not let it wait for other writers.
    if (command.BeginsTransaction() && !connection->InTransaction()) TryToReadSchema();

    if (auto const& [schema, name] = command.TableDropped(); !name.empty()) {
        Modify(schema, [&](Connection&) {
            auto const isDropped = [&](Table const& table) { return table.Is(schema, name); };
            if (Table* const table = Schema().tables.FindIf(isDropped)) table->DropStores();
            // SQLite would compile the old command again by itself, even after a failure that has ended the step.
            connection->Execute(sql);
        });
        return 0;
    }
    if (MayDropStoredTable(sql)) {
        // SQLite knows no such table, and learns only when it reads the file whether another connection has made it.
        connection->Integer("SELECT 1 FROM main.sqlite_schema");
        if (!Command(*connection, sql).TableDropped().name.empty()) return RunCommand(sql);
    }
    if (!command.TableAltered().name.empty()) {
        // The names by which a cursor finds its origins may change.
        if (!CursorsWithoutOrigins().empty()) TryToReadSchema();
        AlterTable(*connection, command.TableAltered(), sql);
        return 0;
    }
    std::int64_t const changes = command.Run();
    if (IsVacuum(sql)) LeaveRenumbered();
    // What is made next must not get the object of what is gone. But a transaction that has yet to read may still have
    // to wait for other writers.
    if (command.UndoesStep() && !connection->HasYetToRead()) TryToReadSchema();
    return changes;
}

void Database::LeaveRenumbered() noexcept {
    for (Table& table : mCatalog->tables.All()) {
        if (!table.get_IsTemporary() && !table.Shape().HasIdentity()) table.ForgetPlace();
    }
}

void Database::TryToReadSchema() const {
    bool const wasInside = mConnection->InTransaction();
    try {
        LatestSchema();
    } catch (...) {
        // What needs the schema will report the failure, but not that this has ended the transaction.
        if (wasInside && !mConnection->InTransaction()) throw;
    }
}

unsigned Database::Execute(std::string_view sql, std::span<Row const> rows) {
    Access const connection = Use();
    // Its 0 affected records would pass for an empty result, or for a count of 0.
    if (IsQuery(*connection, sql)) Fail("a query affects no records: run it by sqlSelect");
    if (rows.size() == 1) return Saturated(rows[0].empty() ? RunScript(sql) : connection->Execute(sql, rows[0]));

    std::int64_t changes = 0;
    connection->Atomically([&] {
        for (Row const& row : rows) changes += connection->Execute(sql, row);
    });
    return Saturated(changes);
}

smart_ptr<I_Cursor> Database::Select(std::string_view sql, std::span<Row const> rows) {
    Access const connection = Use();
    smart_ptr<Cursor> cursor = Cursor::Make(*this, sql, rows);
    std::scoped_lock const lock(mBriefMutex);
    mCursors.push_back(cursor.get());
    return cursor;
}

std::vector<smart_ptr<Cursor>> Database::CursorsWithoutOrigins() const {
    std::vector<smart_ptr<Cursor>> cursors;
    std::scoped_lock const lock(mBriefMutex);
    cursors.reserve(mCursors.size());
    for (Cursor* const cursor : mCursors) {
        if (cursor->KnowsOrigins() || !cursor->AddRefIfHeld()) continue;
        cursors.emplace_back(cursor);
        cursor->Release();
    }
    return cursors;
}

smart_ptr<QueryResult> Database::Query(std::string_view sql, std::span<Row const> rows, unsigned short options) {
    Access const connection = Use();
    auto const [givesRecords, changesRecords] = [&] {
        // Values go with one command, and others are refused.
        bool const isScript = rows.size() == 1 && rows[0].empty();
        Command const first(*connection, sql.substr(0, isScript ? CommandLength(sql) : sql.npos));
        return std::pair(first.ColumnCount() > 0, first.ChangesRecords());
    }();
    std::uint64_t const generation = connection->History().SchemaGeneration();
    auto result = make_smart<QueryResult>(options);
    if (givesRecords)
        result->put_AsCursor(Select(sql, rows));
    else
        result->put_AsULong(Execute(sql, rows));
    if (changesRecords || !givesRecords) {
        std::int64_t const rowid = connection->LastInsertedRowid();
        result->put_LastRecID(rowid == 0 || HasRecID(rowid) ? static_cast<unsigned>(rowid) : kNoRecID);
    }
    if (connection->History().SchemaGeneration() != generation) result->SetFlags(SchemaWasModified);
    return result;
}

void Database::ForgetCursor(Cursor const* cursor) {
    std::scoped_lock const lock(mBriefMutex);
    std::erase(mCursors, cursor);
}

smart_ptr<I_SqlStatement> Database::createStatement(String const& query) { return make_smart<Statement>(*this, query); }

smart_ptr<I_Cursor> Database::sqlSelect(String const& query, ECursorLocation, ELockType, ECursorDirection,
                                        smart_ptr<ArrayOfValues> bindings) {
    Row const rows[] = {RowOf(bindings.get())};
    return Select(Utf8(query), rows);
}

unsigned Database::sqlExecute(String const& query, smart_ptr<ArrayOfValues> bindings) {
    Row const rows[] = {RowOf(bindings.get())};
    return Execute(Utf8(query), rows);
}

smart_ptr<QueryResult> Database::sqlQuery(String const& query, ECursorLocation, ELockType, ECursorDirection,
                                          smart_ptr<ArrayOfValues> bindings) {
    Row const rows[] = {RowOf(bindings.get())};
    return Query(Utf8(query), rows, 0);
}

unsigned Database::cursorCount() const {
    std::scoped_lock const lock(mBriefMutex);
    return static_cast<unsigned>(mCursors.size());
}

I_Cursor* Database::cursor(unsigned position) const {
    std::scoped_lock const lock(mBriefMutex);
    return position >= 1 && position <= mCursors.size() ? mCursors[position - 1] : nullptr;
}

}  // namespace kestrimor::engine
