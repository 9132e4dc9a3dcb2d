#pragma once

#include <cstdint>
#include <utility>

struct sqlite3;

namespace kestrimor::engine {

/// What the transactions of a connection have changed and taken back. The connection and its commands tell it.
class TransactionHistory {
public:
    /// What a rollback has taken back. Each includes those before it.
    enum class Rollback : std::uint8_t { kNone, kNoChanges, kTemporaryChanges, kStoredChanges };

    bool InTransaction() const;
    bool IsInCallersTransaction() const { return InTransaction() && mOrigin == Origin::kCaller; }
    /// Changes whenever a command of this connection may have changed the schema.
    std::uint64_t SchemaGeneration() const { return mSchemaGeneration; }
    /// Whether a rollback would change the schema.
    bool HasUncommittedSchema() const { return mHasChangedSchema && InTransaction(); }
    /// Changes whenever a whole transaction that has changed the schema is rolled back, by a command or by a failure.
    std::uint64_t SchemaRollbackCount() const { return mSchemaRollbackCount; }
    /// Whether a transaction that a caller began was rolled back since the last call, as a whole or in part.
    Rollback TakeRollback() { return std::exchange(mRollback, Rollback::kNone); }

    void NoteSchemaChange();

private:
    friend class Connection;
    friend class Command;

    /// Who began a transaction. A step is what `Connection::Atomically` runs.
    enum class Origin : std::uint8_t {
        kCaller,
        kStep,
        kFailedStep,  ///< The transaction counts as over, though its rollback may have to wait for memory.
    };

    /// Takes a database that has just been opened.
    void Follow(sqlite3* database);
    /// Comes before each command. Fails while there is no memory to undo the steps that have failed.
    void BeginCommand();
    void NoteTransactionOfStep() { mOrigin = Origin::kStep; }
    void UndoStep(bool hasBegunTransaction);
    void NoteRollbackToSavepoint();

    void UndoFailedSteps();
    void NoteRollback();
    void NoteUndoneChanges();
    void NoteUndoneSchema(bool isWholeTransaction);

    sqlite3* mDatabase = nullptr;
    std::uint64_t mSchemaGeneration = 1;
    std::uint64_t mSchemaRollbackCount = 0;
    Rollback mRollback = Rollback::kNone;
    int mStepsToUndo = 0;

    // About the open transaction, or the last one if none is open.

    Origin mOrigin = Origin::kCaller;
    bool mHasChangedSchema = false;
    /// How many records had been changed before it.
    std::int64_t mEarlierChanges = 0;
    /// Whether the latest command found it open. A COMMIT that fails has closed it by the time of the rollback.
    bool mIsInside = false;
    /// Whether it had read "main" before the latest command. Otherwise it has changed nothing there.
    bool mHasReadMain = false;
};

}  // namespace kestrimor::engine
