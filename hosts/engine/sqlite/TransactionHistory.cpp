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

void TransactionHistory::BeginCommand() {
    UndoFailedSteps();
    mIsInside = InTransaction();
    if (mIsInside) return;
    mBeginning = ++mMoment;
    mSavepoints.clear();
    mOrigin = Origin::kCaller;
}

void TransactionHistory::UndoStep(bool hasBegunTransaction) {
    mStepsToUndo = hasBegunTransaction ? 1 : mStepsToUndo + 1;
    if (hasBegunTransaction) mOrigin = Origin::kFailedStep;
    // Noted now, since undoing the step may have to wait until there is memory. Nothing is left to undo of a step whose
    // savepoint a command of the caller has ended.
    auto const step = Find("kestrimor_step");
    if (step != mSavepoints.end()) NoteUndoneSchema(step->moment);
    mSavepoints.erase(step, mSavepoints.end());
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
    if (mOrigin == Origin::kFailedStep) return;  // `UndoStep` has noted it.
    NoteUndoneSchema(mBeginning);
    // A command that fails by itself, or in a transaction of a step, takes nothing back that was done before.
    if (mIsInside && mOrigin == Origin::kCaller) NoteUndoneSince(mBeginning);
}

void TransactionHistory::NoteBegin() {
    ++mMoment;
    if (!InTransaction()) mBeginning = mMoment;
}

void TransactionHistory::NoteSavepoint(std::string const& name) {
    NoteBegin();
    mSavepoints.push_back({name, mMoment});
}

std::vector<TransactionHistory::Savepoint>::iterator TransactionHistory::Find(std::string const& savepoint) {
    auto const isMeant = [&](Savepoint const& one) { return SameName(one.name, savepoint); };
    auto const found = std::find_if(mSavepoints.rbegin(), mSavepoints.rend(), isMeant);
    return found == mSavepoints.rend() ? mSavepoints.end() : found.base() - 1;
}

bool TransactionHistory::CanGoBack(std::uint64_t after, std::uint64_t until) const {
    auto const next = std::ranges::upper_bound(mSavepoints, after, {}, &Savepoint::moment);
    return HasBegunBy(until) && (after < mBeginning || (next != mSavepoints.end() && next->moment <= until));
}

void TransactionHistory::NoteRelease(std::string const& savepoint) {
    mSavepoints.erase(Find(savepoint), mSavepoints.end());
}

void TransactionHistory::NoteRollbackTo(std::string const& savepoint) {
    auto const found = Find(savepoint);
    if (found == mSavepoints.end()) return;
    NoteUndoneSchema(found->moment);
    NoteUndoneSince(found->moment);
    mSavepoints.erase(found + 1, mSavepoints.end());
}

void TransactionHistory::NoteUndoneSince(std::uint64_t moment) {
    mUndoneSince = std::min(moment, mUndoneSince.value_or(moment));
}

void TransactionHistory::NoteUndoneSchema(std::uint64_t since) {
    if (mSchemaChange < since) return;
    ++mSchemaGeneration;
    mSchemaUndoneSince = std::min(since, mSchemaUndoneSince.value_or(since));
}

}  // namespace kestrimor::engine
