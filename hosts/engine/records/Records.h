#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <optional>

#include "hosts/engine/database/SchemaObject.h"
#include "hosts/engine/records/Field.h"

namespace kestrimor::engine {

/// Which record a move goes to, given a rowid to start from.
enum class Seek { kFirst, kLast, kAfter, kBefore, kAt };

/// A record that was found. Whoever keeps the version can tell whether others may have changed it since.
struct Found {
    std::int64_t rowid;
    std::int64_t version = 0;
};

/// What `PastEdits::lostBy` says of a rollback.
inline constexpr char kByRollback[] = "a rollback";

/// Where lost edits are missing.
enum class Missing {
    kNowhere,
    kInUpdate,
    /// Also in a copy of the record. A move to the record that is to be changed or copied is enough.
    kInBoth,
    /// In a new record that was yet to be added. This outlasts moves.
    kInNewRecord,
    /// The same for one that could not be added, but only once the record that was found is gone: until then it may be
    /// copied.
    kInReplacement,
};

/// What has become of edits that the fields no longer hold as such. A call fails that would store the record without
/// them, unless a field was set since.
struct PastEdits {
    /// What has taken them back last; null for nothing.
    char const* lostBy = nullptr;
    Missing missing = Missing::kNowhere;
    /// Whether they could not be stored in one record. They are not meant for all then.
    bool haveFailed = false;
    /// The transaction in which the table has last stored or deleted what its fields showed.
    std::uint64_t storedIn = 0;
    /// That in which it has added or renumbered the record, or changed it before a new one was filled. When it is
    /// rolled back as a whole, the table stands on no record: the number may be that of another one, or the fields
    /// those of the new one.
    std::uint64_t numberedIn = 0;
    /// Whether nothing was stored since. Then each datum keeps what it was set to.
    bool wereAdded = false;
    /// Whether the record's number was set, and not made by SQLite.
    bool hadNumber = false;
};

/// What tables and cursors share: fields, a current record and the moves between records. The engine's README tells
/// what the fields show after each operation.
template <class Interface>
class Records : public SchemaObject<Interface> {
public:
    bool get_IsSystem() const override { return false; }

    // Kept for the caller to read back; SQLite has no use for them.
    bool get_ForceRead() const override { return mForceRead; }
    void put_ForceRead(bool force) override { mForceRead = force; }
    unsigned get_MaxRecordCount() const override { return mMaxRecordCount; }
    void put_MaxRecordCount(unsigned count) override { mMaxRecordCount = count; }
    bool get_IndexChanges() const override { return mIndexChanges; }
    void put_IndexChanges(bool index) override { mIndexChanges = index; }
    unsigned get_RecordBufferSize() const override { return mRecordBufferSize; }
    void put_RecordBufferSize(unsigned size) override { mRecordBufferSize = size; }

    unsigned short get_FieldCount() const override {
        Lock const lock = LockedAndCurrent();
        return static_cast<unsigned short>(mFields.Count());
    }

    smart_ptr<qmx::I_Field> Field(unsigned short position) override {
        Lock const lock = LockedAndCurrent();
        return mFields.At(position);
    }

    smart_ptr<qmx::I_Field> Field(String const& name) override {
        Lock const lock = LockedAndCurrent();
        return mFields.Named(Utf8(name));
    }

    smart_ptr<qmx::I_Field> FieldByID(unsigned short id) override {
        Lock const lock = LockedAndCurrent();
        return mFields.FindIf([id](qmx::I_Field const& field) { return field.get_Id() == id; });
    }

    qmx::ArrayOfFields const* get_Fields() override {
        Lock const lock = LockedAndCurrent();
        return mFields.Lent();
    }

    unsigned get_PhysicalRecordCount() const override { return this->get_RecordCount(); }
    bool get_Bof() const override { return this->mDatabase.Read(mIsBof); }
    bool get_Eof() const override { return this->mDatabase.Read(mIsEof); }
    unsigned get_RecID() const override {
        Lock const lock = this->mDatabase.Locked();
        std::optional<std::int64_t> const rowid = CurrentRowid();
        return rowid ? RecIDOf(*rowid) : 0;
    }
    bool put_RecID(unsigned recId) override { return put_OID(recId); }

    long long get_OID() const override {
        Lock const lock = this->mDatabase.Locked();
        return CurrentRowid().value_or(0);
    }

    /// When there is no such record, there is no current one any more, and the fields are NULL.
    bool put_OID(long long oid) override {
        Lock const lock = this->mDatabase.Locked();
        if (Arrive(Fetch(Seek::kAt, oid))) return true;
        StandAt(mPlace);
        for (engine::Field const& field : mFields.All()) field.Datum().Prepare(Null());
        LeaveEdits(true);
        return false;
    }

    bool FirstRecord() override { return Move(Seek::kFirst, Seek::kFirst, mIsEof); }
    bool LastRecord() override { return Move(Seek::kLast, Seek::kLast, mIsBof); }
    bool NextRecord() override { return Move(Seek::kAfter, Seek::kFirst, mIsEof); }
    bool PrevRecord() override { return Move(Seek::kBefore, Seek::kLast, mIsBof); }

    void Repair() override { Refuse("repairing"); }

protected:
    Records(Database& database, int id) : SchemaObject<Interface>(database, id, {}) {}

    /// The database's lock, with the fields brought up to date.
    virtual Lock LockedAndCurrent() const = 0;
    /// Prepares the fields for a record; nothing when there is none.
    virtual std::optional<Found> Fetch(Seek seek, std::int64_t from) = 0;

    /// Moves to the record that was fetched. False when there was none, and then nothing changes.
    bool Arrive(std::optional<Found> const& found) noexcept {
        if (!found) return false;
        LeaveEdits(false);
        StandOn(*found);
        return true;
    }

    /// Shows the record that was fetched as the current one. False when there was none, and then nothing changes.
    bool ShowCurrent(std::optional<Found> const& found, Showing how) noexcept {
        if (!found) return false;
        ShowPrepared(false, how);
        StandOn(*found);
        return true;
    }

    void StandOn(Found const& found) noexcept {
        StandAt(found.rowid, true);
        mVersion = found.version;
        mIsBof = false;
        mIsEof = false;
    }

    /// Shows what the fields were prepared for. Returns whether that takes the place of edits.
    bool ShowPrepared(bool isNewRecord, Showing how = Showing::kRead) noexcept {
        bool hadEdits = false;
        for (engine::Field const& field : mFields.All()) hadEdits |= field.Datum().Show(how);
        for (engine::Field const& field : mFields.Former()) hadEdits |= field.Datum().Forget();
        mHoldsNewRecord = isNewRecord;
        return hadEdits;
    }

    /// The same for a move. An update of the record that it finds needs no edits of another one, and a copy only those
    /// of a new record that is still to be added: not of one that has failed, or was given up by a rollback.
    void LeaveEdits(bool isNewRecord) noexcept {
        bool const wasNew = mHoldsNewRecord && IsEdited();
        bool const wasRefused = wasNew && mPastEdits.haveFailed;
        bool const wasDraft = wasNew && !wasRefused && mPastEdits.lostBy != kByRollback;
        bool const hadEdits = ShowPrepared(isNewRecord);
        char const* const lostBy = hadEdits ? "a move" : mPastEdits.lostBy;
        Missing missing = Missing::kNowhere;
        if (mPastEdits.missing == Missing::kInNewRecord || wasDraft) {
            missing = Missing::kInNewRecord;
        } else if (mPastEdits.missing == Missing::kInReplacement || wasRefused) {
            missing = Missing::kInReplacement;
        } else if (isNewRecord) {
            // Where no record was found, there is none to copy.
            missing = lostBy ? Missing::kInBoth : Missing::kInUpdate;
        }
        mPastEdits = {.lostBy = lostBy, .missing = missing, .storedIn = mPastEdits.storedIn};
    }

    std::optional<std::int64_t> CurrentRowid() const { return mIsOnRecord ? mPlace : std::nullopt; }

    /// The rowid of the record that was read last, which may be gone.
    std::optional<std::int64_t> Place() const { return mPlace; }

    /// The version of the record that was read last.
    std::int64_t Version() const { return mVersion; }

    /// The next move starts from `place`, where there is no current record any more unless it is said otherwise.
    void StandAt(std::optional<std::int64_t> place, bool isOnRecord = false) noexcept {
        mPlace = place;
        mIsOnRecord = isOnRecord;
    }

    /// Whether the fields show a record that is yet to be added.
    bool HoldsNewRecord() const { return mHoldsNewRecord; }
    void HoldNewRecord() noexcept { mHoldsNewRecord = true; }

    bool IsEdited() const {
        return std::ranges::any_of(mFields.Ever(),
                                   [](engine::Field const& field) { return field.Datum().IsChanged(); });
    }

    /// Lets the fields show the current record as it was read.
    void TakeBackEdits(char const* reason) noexcept {
        if (mHoldsNewRecord || !IsEdited()) return;
        for (engine::Field const& field : mFields.Ever()) field.Datum().Revert();
        mPastEdits.lostBy = reason;
        mPastEdits.haveFailed = mPastEdits.wereAdded = false;
    }

    MemberList<qmx::I_Field, engine::Field> mFields;
    PastEdits mPastEdits;

private:
    bool Move(Seek seek, Seek seekFromNowhere, bool& endReached) {
        Lock const lock = this->mDatabase.Locked();
        if (Arrive(Fetch(mPlace ? seek : seekFromNowhere, mPlace.value_or(0)))) return true;
        TakeBackEdits("a move");
        endReached = true;
        return false;
    }

    std::optional<std::int64_t> mPlace;
    std::int64_t mVersion = 0;
    bool mIsOnRecord = false;
    bool mHoldsNewRecord = true;
    bool mIsBof = false;
    bool mIsEof = false;

    std::atomic<bool> mForceRead = false;
    std::atomic<unsigned> mMaxRecordCount = 0;
    std::atomic<bool> mIndexChanges = true;
    std::atomic<unsigned> mRecordBufferSize = 0;
};

}  // namespace kestrimor::engine
