#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "hosts/engine/sqlite/Connection.h"

namespace kestrimor::engine {

/// Where a result column comes from; all empty for an expression.
struct ColumnOrigin {
    TableName table;
    std::string column;
    std::string declaredType;
};

/// One command in use. The connection keeps its compiled form for the next use of the same text.
class Command {
public:
    /// `sql` must outlive the command. A text of several commands is refused.
    Command(Connection& connection, std::string_view sql);
    Command(Command const&) = delete;
    Command& operator=(Command const&) = delete;
    ~Command();

    bool ChangesSchema() const { return mForm->changesSchema; }
    /// Whether this is a BEGIN or SAVEPOINT.
    bool BeginsTransaction() const { return mForm->beginsTransaction; }
    /// Whether this is a ROLLBACK TO.
    bool UndoesStep() const { return mForm->undoes && mForm->boundsStep; }
    /// Whether it inserts, updates or deletes, as a query with RETURNING does too.
    bool ChangesRecords() const { return mForm->changesRecords; }
    /// The table that an ALTER TABLE changes, by its old name; empty for other commands.
    TableName const& TableAltered() const { return mForm->tableAltered; }
    /// The table that a DROP TABLE drops; empty for other commands.
    TableName const& TableDropped() const { return mForm->tableDropped; }
    // These two are current from the first step on.

    /// With the views among them.
    std::vector<std::string> const& TablesRead() const;
    /// Kept for the next cursor over this command, until the schema changes. Null when there was none.
    std::shared_ptr<CursorShape const>& KnownShape() const;
    std::size_t ParameterCount() const;
    /// Fails unless there is one value for each parameter.
    static void CheckParameterCount(std::size_t parameters, std::size_t values);

    /// Rewinds the command and gives it one value for each parameter. The cells must outlive the run.
    void Bind(std::span<Cell const> parameters);
    /// Moves to the next row; false at the end.
    bool Step();
    /// Runs to the end and returns the number of rows inserted, updated or deleted.
    std::int64_t Run();

    bool IsReadOnly() const;
    int ColumnCount() const;
    std::string ColumnName(int column) const;
    ColumnOrigin OriginOf(int column) const;
    /// Valid until the next step.
    CellView ViewAt(int column) const;
    Cell CellAt(int column) const { return CopyOf(ViewAt(column)); }
    Row CurrentRow() const;

private:
    sqlite3_stmt* Handle() const { return mForm->handle.get(); }
    /// Forgets what has been learned of the command if a step has compiled it again, as it does for a new schema.
    void FollowSchema() const;

    Connection& mConnection;
    Connection::Compiled mFresh;
    /// `mFresh`, or one that the connection keeps.
    Connection::Compiled* mForm = &mFresh;
};

}  // namespace kestrimor::engine
