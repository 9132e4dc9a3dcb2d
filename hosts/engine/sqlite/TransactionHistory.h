#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

struct sqlite3;

namespace kestrimor::engine {

/// What the transactions of a connection have changed and taken back. The connection and its commands tell it.
class TransactionHistory {
public:
    bool InTransaction() const;
    bool IsInCallersTransaction() const { return InTransaction() && mOrigin == Origin::kCaller; }
    /// Whether the transaction has an open SAVEPOINT, or has yet to undo one.
    bool HasSavepoint() const { return mStepsToUndo > 0 || !mSavepoints.empty(); }
    /// Changes whenever a command of this connection may have changed the schema.
    std::uint64_t SchemaGeneration() const { return mSchemaGeneration; }
    /// Whether a rollback would change the schema.
    bool HasUncommittedSchema() const { return HasBegunBy(mSchemaChange); }
    /// The moment from which on changes of the schema were rolled back, by a command or by a failure, since the last
    /// `ForgetUndoneSchema`; nothing if none were.
    std::optional<std::uint64_t> SchemaUndoneSince() const { return mSchemaUndoneSince; }
    void ForgetUndoneSchema() { mSchemaUndoneSince.reset(); }
    /// Whether a transaction is open that had begun by this moment.
    bool HasBegunBy(std::uint64_t moment) const { return InTransaction() && mBeginning <= moment; }
    /// Whether a rollback can lead to a moment after the first of these, up to the second.
    bool CanGoBack(std::uint64_t after, std::uint64_t until) const;
    /// Counts the transactions and savepoints that have begun, and the commands outside of them.
    std::uint64_t Moment() const { return mMoment; }
    /// The moment from which on a caller's work was rolled back since the last call; nothing if it was not.
    std::optional<std::uint64_t> TakeRollback() { return std::exchange(mUndoneSince, std::nullopt); }

    void NoteSchemaChange() {
        ++mSchemaGeneration;
        NoteShownChange();
    }
    /// For a change that the schema's objects show already: it matters only if it is undone.
    void NoteShownChange() { mSchemaChange = mMoment; }

private:
    friend class Connection;
    friend class Command;

    /// Who began a transaction. A step is what `Connection::Atomically` runs.
    enum class Origin : std::uint8_t {
        kCaller,
        kStep,
        kFailedStep,  ///< The transaction counts as over, though its rollback may have to wait for memory.
    };

    struct Savepoint {
        std::string name;
        std::uint64_t moment;
    };

    /// Takes a database that has just been opened.
    void Follow(sqlite3* database);
    /// Comes before each command. Fails while there is no memory to undo the steps that have failed.
    void BeginCommand();
    void NoteTransactionOfStep() { mOrigin = Origin::kStep; }
    void UndoStep(bool hasBegunTransaction);
    /// Comes before a BEGIN runs.
    void NoteBegin();
    /// The same for a SAVEPOINT. There may be no memory for it.
    void NoteSavepoint(std::string const& name);
    void NoteRelease(std::string const& savepoint);
    void NoteRollbackTo(std::string const& savepoint);

    void UndoFailedSteps();
    void NoteRollback();
    void NoteUndoneSince(std::uint64_t moment);
    std::vector<Savepoint>::iterator Find(std::string const& savepoint);
    void NoteUndoneSchema(std::uint64_t since);

    sqlite3* mDatabase = nullptr;
    std::uint64_t mSchemaGeneration = 1;
    /// The moment of the latest change.
    std::uint64_t mSchemaChange = 0;
    std::optional<std::uint64_t> mSchemaUndoneSince;
    std::uint64_t mMoment = 0;
    std::optional<std::uint64_t> mUndoneSince;
    int mStepsToUndo = 0;

    // About the open transaction, or the last one if none is open.

    std::uint64_t mBeginning = 0;
    std::vector<Savepoint> mSavepoints;
    Origin mOrigin = Origin::kCaller;
    /// Whether the latest command found it open. A COMMIT that fails has closed it by the time of the rollback.
    bool mIsInside = false;
};

}  // namespace kestrimor::engine
