#include "hosts/engine/sqlite/TransactionHistory.h"

#include <sqlite3.h>

#include <algorithm>
#include <new>

namespace kestrimor::engine {

void TransactionHistory::Follow(sqlite3* database) {
    mDatabase = database;
    sqlite3_rollback_hook(database, [](void* self) { static_cast<TransactionHistory*>(self)->NoteRollback(); }, this);
}

bool TransactionHistory::InTransaction() const {
    return mOrigin != Origin::kFailedStep && !sqlite3_get_autocommit(mDatabase);
}

void TransactionHistory::NoteSchemaChange() {
    ++mSchemaGeneration;
    mHasChangedSchema = true;
}

void TransactionHistory::BeginCommand() {
    UndoFailedSteps();
    mIsInside = InTransaction();
    mHasReadMain = mIsInside && (mHasReadMain || sqlite3_txn_state(mDatabase, "main") != SQLITE_TXN_NONE);
    if (mIsInside) return;
    mOrigin = Origin::kCaller;
    mHasChangedSchema = false;
    mEarlierChanges = sqlite3_total_changes64(mDatabase);
}

void TransactionHistory::UndoStep(bool hasBegunTransaction) {
    mStepsToUndo = hasBegunTransaction ? 1 : mStepsToUndo + 1;
    if (hasBegunTransaction) mOrigin = Origin::kFailedStep;
    // Noted now, since undoing the step may have to wait until there is memory.
    NoteUndoneSchema(hasBegunTransaction);
    UndoFailedSteps();
}

void TransactionHistory::UndoFailedSteps() {
    char const* const sql =
        mOrigin == Origin::kFailedStep ? "ROLLBACK" : "ROLLBACK TO kestrimor_step; RELEASE kestrimor_step";
    for (; mStepsToUndo > 0; --mStepsToUndo) {
        // Some failures end the transaction themselves; there is nothing to undo then.
        if (sqlite3_exec(mDatabase, sql, nullptr, nullptr, nullptr) == SQLITE_NOMEM) throw std::bad_alloc();
    }
}

void TransactionHistory::NoteRollback() {
    NoteUndoneSchema(true);
    // A command that fails by itself, or in a transaction of a step, takes nothing back that was done before.
    if (!mIsInside || mOrigin != Origin::kCaller) return;
    bool const hasChanges = mHasChangedSchema || sqlite3_total_changes64(mDatabase) != mEarlierChanges;
    if (hasChanges) return NoteUndoneChanges();
    mRollback = std::max(mRollback, Rollback::kNoChanges);
}

void TransactionHistory::NoteUndoneChanges() {
    mRollback = std::max(mRollback, mHasReadMain ? Rollback::kStoredChanges : Rollback::kTemporaryChanges);
}

void TransactionHistory::NoteRollbackToSavepoint() {
    NoteUndoneSchema(false);
    NoteUndoneChanges();
}

void TransactionHistory::NoteUndoneSchema(bool isWholeTransaction) {
    if (!mHasChangedSchema) return;
    ++mSchemaGeneration;
    mSchemaRollbackCount += isWholeTransaction;
}

}  // namespace kestrimor::engine
