#include "hosts/engine/sqlite/Command.h"

#include <sqlite3.h>

#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/SqlText.h"

namespace kestrimor::engine {
namespace {

constexpr std::size_t kMostKeptCommands = 128;

std::string TextOrEmpty(char const* text) { return text ? text : ""; }

int BindCell(sqlite3_stmt* handle, int index, Cell const& cell) {
    if (auto const* integer = std::get_if<std::int64_t>(&cell)) return sqlite3_bind_int64(handle, index, *integer);
    if (auto const* real = std::get_if<double>(&cell)) return sqlite3_bind_double(handle, index, *real);
    if (auto const* text = std::get_if<std::string>(&cell))
        return sqlite3_bind_text64(handle, index, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8);
    if (auto const* blob = std::get_if<Blob>(&cell))
        return sqlite3_bind_blob64(handle, index, blob->bytes.data(), blob->bytes.size(), SQLITE_STATIC);
    return sqlite3_bind_null(handle, index);
}

}  // namespace

Command::Command(Connection& connection, std::string_view sql) : mConnection(connection) {
    connection.mHistory.BeginCommand();
    auto& kept = connection.mKeptCommands;
    // What a dump holds is checked while it is compiled.
    auto found = connection.mIsDumped ? kept.end() : kept.find(sql);
    if (found != kept.end() && !found->second.isInUse && found->second.generation != 0 &&
        found->second.generation != connection.mHistory.SchemaGeneration()) {
        // SQLite looks the names up again only if the databases that hold them have changed, and so misses a new table
        // of another that now comes first.
        kept.erase(found);
        found = kept.end();
    }
    if (found == kept.end() || found->second.isInUse) {
        // A PRAGMA can act while it is compiled, so this comes before. SQLite has the last word.
        bool const isOne = !HoldsSeveralCommands(sql);
        if (isOne) mFresh = connection.Compile(sql);
        if (!isOne || connection.Compile(sql.substr(mFresh.length)).handle) Fail("only one command is allowed here");
        // Queries, commands with parameters and the bounds of transactions and steps are the ones that come again. An
        // EXPLAIN may not: SQLite never compiles it anew, and would read what a dropped table has left.
        bool const isBound = mFresh.generation == 0 && !mFresh.reachesFile;
        bool const comesAgain = Handle() && (ColumnCount() > 0 || ParameterCount() > 0 || isBound) &&
                                !mFresh.changesSchema && !sqlite3_stmt_isexplain(Handle());
        if (!comesAgain || found != kept.end() || connection.mIsDumped) return;
        if (kept.size() >= kMostKeptCommands)
            std::erase_if(kept, [](auto const& command) { return !command.second.isInUse; });
        found = kept.emplace(sql, std::move(mFresh)).first;
    }
    mForm = &found->second;
    mForm->isInUse = true;
}

Command::~Command() {
    if (mForm == &mFresh) return;
    sqlite3_reset(Handle());
    sqlite3_clear_bindings(Handle());
    mForm->isFileChecked = mForm->isInUse = false;
}

void Command::FollowSchema() const {
    if (sqlite3_stmt_status(Handle(), SQLITE_STMTSTATUS_REPREPARE, false) == 0) return;
    // What was a view of one table may now be another's.
    mForm->tablesRead = mConnection.Compile(sqlite3_sql(Handle())).tablesRead;
    mForm->cursorShape.reset();
    sqlite3_stmt_status(Handle(), SQLITE_STMTSTATUS_REPREPARE, true);
}

std::vector<std::string> const& Command::TablesRead() const {
    FollowSchema();
    return mForm->tablesRead;
}

std::shared_ptr<CursorShape const>& Command::KnownShape() const {
    FollowSchema();
    return mForm->cursorShape;
}

std::size_t Command::ParameterCount() const { return static_cast<std::size_t>(sqlite3_bind_parameter_count(Handle())); }

void Command::CheckParameterCount(std::size_t parameters, std::size_t values) {
    if (parameters != values)
        Fail("the command has " + std::to_string(parameters) + " parameters, but " + std::to_string(values) +
             " values were given");
}

void Command::Bind(std::span<Cell const> parameters) {
    CheckParameterCount(ParameterCount(), parameters.size());
    sqlite3_reset(Handle());
    // What takes values, but neither gives nor changes records, is ATTACH or VACUUM INTO. SQLite ends their paths at a
    // zero, and would take another file.
    bool const takesPath = !ChangesRecords() && ColumnCount() == 0;
    int index = 0;
    for (Cell const& cell : parameters) {
        auto const* text = std::get_if<std::string>(&cell);
        if (takesPath && text && text->find('\0') != text->npos) Fail("a path cannot hold a zero character");
        mConnection.Check(BindCell(Handle(), ++index, cell));
    }
}

bool Command::Step() {
    if (!Handle()) return false;
    // A failure may have ended the transaction already, and stays the one that the program reports.
    if (mForm->undoes && !mForm->boundsStep && !mConnection.InTransaction()) return false;
    if (!sqlite3_stmt_busy(Handle())) {
        if (mForm->reachesFile && !std::exchange(mForm->isFileChecked, false)) mConnection.CheckFile(!IsReadOnly());
        mConnection.LimitMemory(*mForm);
    }
    TransactionHistory& history = mConnection.mHistory;
    if (ChangesSchema()) history.NoteSchemaChange();
    if (BeginsTransaction()) mForm->boundsStep ? history.NoteSavepoint(mForm->savepoint) : history.NoteBegin();
    int const status = sqlite3_step(Handle());
    bool const hasFailed = status != SQLITE_ROW && status != SQLITE_DONE;
    // A SAVEPOINT that has failed is none.
    if (mForm->boundsStep && hasFailed == BeginsTransaction())
        mForm->undoes ? history.NoteRollbackTo(mForm->savepoint) : history.NoteRelease(mForm->savepoint);
    if (hasFailed) mConnection.Check(status);
    return status == SQLITE_ROW;
}

std::int64_t Command::Run() {
    sqlite3* database = mConnection.mHandle.get();
    auto const before = sqlite3_total_changes64(database);
    auto const run = [this] {
        while (Step()) {
        }
    };
    // SQLite itself inserts into a new virtual table's own tables, and a VACUUM the views and triggers into the new
    // schema.
    if (ChangesRecords() && !ChangesSchema())
        run();
    else
        mConnection.KeepingLastInsertedRowid(run);
    // The count of the last change survives commands that change nothing.
    return sqlite3_total_changes64(database) == before ? 0 : sqlite3_changes64(database);
}

bool Command::IsReadOnly() const { return sqlite3_stmt_readonly(Handle()) != 0; }

int Command::ColumnCount() const { return sqlite3_column_count(Handle()); }

std::string Command::ColumnName(int column) const { return TextOrEmpty(sqlite3_column_name(Handle(), column)); }

ColumnOrigin Command::OriginOf(int column) const {
    return {{TextOrEmpty(sqlite3_column_database_name(Handle(), column)),
             TextOrEmpty(sqlite3_column_table_name(Handle(), column))},
            TextOrEmpty(sqlite3_column_origin_name(Handle(), column)),
            TextOrEmpty(sqlite3_column_decltype(Handle(), column))};
}

CellView Command::ViewAt(int column) const {
    // Safe without SQLite's own mutex, which these connections do not use.
    sqlite3_value* const value = sqlite3_column_value(Handle(), column);
    auto const bytesAt = [value](void const* data) {
        auto const size = static_cast<std::size_t>(sqlite3_value_bytes(value));
        if (!data && size > 0) throw std::bad_alloc();
        return data ? std::string_view(static_cast<char const*>(data), size) : "";
    };
    switch (sqlite3_value_type(value)) {
        case SQLITE_INTEGER: return std::int64_t{sqlite3_value_int64(value)};
        case SQLITE_FLOAT: return sqlite3_value_double(value);
        case SQLITE_TEXT: return bytesAt(sqlite3_value_text(value));
        case SQLITE_BLOB: return BlobView{bytesAt(sqlite3_value_blob(value))};
        default: return Null();
    }
}

Row Command::CurrentRow() const {
    Row row(static_cast<std::size_t>(ColumnCount()));
    for (int column = 0; Cell & place : row) place = CellAt(column++);
    return row;
}

}  // namespace kestrimor::engine
