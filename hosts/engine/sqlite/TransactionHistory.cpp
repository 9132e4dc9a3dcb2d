#include "hosts/engine/sqlite/TransactionHistory.h"

#include <sqlite3.h>

#include <algorithm>
#include <new>

#include "hosts/engine/sqlite/Cell.h"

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
    if (mIsInside) return;
    mBeginning = ++mMoment;
    mSavepoints.clear();
    mLacksSavepoint = false;
    mOrigin = Origin::kCaller;
    mHasChangedSchema = false;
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
        NoteRelease("kestrimor_step");
    }
}

void TransactionHistory::NoteRollback() {
    NoteUndoneSchema(true);
    // A command that fails by itself, or in a transaction of a step, takes nothing back that was done before.
    if (mIsInside && mOrigin == Origin::kCaller) NoteUndoneSince(mBeginning);
}

void TransactionHistory::NoteSavepoint(std::string const& name) noexcept {
    ++mMoment;
    try {
        mSavepoints.push_back({name, mMoment});
    } catch (std::bad_alloc const&) {
        // A rollback to it then counts as one of all since the savepoint before.
        mLacksSavepoint = true;
    }
}

std::vector<TransactionHistory::Savepoint>::iterator TransactionHistory::Find(std::string const& savepoint) {
    auto const isMeant = [&](Savepoint const& one) { return SameName(one.name, savepoint); };
    auto const found = std::find_if(mSavepoints.rbegin(), mSavepoints.rend(), isMeant);
    return found == mSavepoints.rend() ? mSavepoints.end() : found.base() - 1;
}

void TransactionHistory::NoteRelease(std::string const& savepoint) {
    mSavepoints.erase(Find(savepoint), mSavepoints.end());
}

void TransactionHistory::NoteRollbackTo(std::string const& savepoint) {
    NoteUndoneSchema(false);
    auto const found = Find(savepoint);
    if (found == mSavepoints.end()) return NoteUndoneSince(mBeginning);
    NoteUndoneSince(found->moment);
    mSavepoints.erase(found + 1, mSavepoints.end());
}

void TransactionHistory::NoteUndoneSince(std::uint64_t moment) {
    mUndoneSince = std::min(moment, mUndoneSince.value_or(moment));
}

void TransactionHistory::NoteUndoneSchema(bool isWholeTransaction) {
    if (!mHasChangedSchema) return;
    ++mSchemaGeneration;
    mSchemaRollbackCount += isWholeTransaction;
}

}  // namespace kestrimor::engine
