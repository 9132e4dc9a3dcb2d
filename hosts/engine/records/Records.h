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

/// What the fields hold.
enum class Holding : std::uint8_t {
    kRecord,     ///< One that was read or stored, though it may be gone.
    kNewRecord,  ///< One that is yet to be added.
    kOutdated,   ///< What they held before a rollback. Nothing of it may be stored.
};

/// What tables and cursors share: fields, a current record and the moves between records. The engine's README has the
/// rules.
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
    bool get_Bof() const override {
        Lock const lock = Locked();
        return mIsBof;
    }
    bool get_Eof() const override {
        Lock const lock = Locked();
        return mIsEof;
    }
    unsigned get_RecID() const override {
        Lock const lock = Locked();
        std::optional<std::int64_t> const rowid = CurrentRowid();
        return rowid ? RecIDOf(*rowid) : 0;
    }
    bool put_RecID(unsigned recId) override { return put_OID(recId); }

    long long get_OID() const override {
        Lock const lock = Locked();
        return CurrentRowid().value_or(0);
    }

    /// When there is no such record, there is no current one any more, and the fields are NULL.
    bool put_OID(long long oid) override {
        Lock const lock = Locked();
        if (Arrive(Fetch(Seek::kAt, oid))) return true;
        StandAt(mPlace);
        for (engine::Field const& field : mFields.Ever()) field.Datum().Forget();
        mHolding = Holding::kRecord;
        return false;
    }

    bool FirstRecord() override { return Move(Seek::kFirst, Seek::kFirst, mIsEof); }
    bool LastRecord() override { return Move(Seek::kLast, Seek::kLast, mIsBof); }
    bool NextRecord() override { return Move(Seek::kAfter, Seek::kFirst, mIsEof); }
    bool PrevRecord() override { return Move(Seek::kBefore, Seek::kLast, mIsBof); }

    void Repair() override { Refuse("repairing"); }

    /// For when the record that was read last may have got another rowid. Its edits stay.
    void ForgetPlace() noexcept { mPlace.reset(); }

protected:
    Records(Database& database, int id) : SchemaObject<Interface>(database, id, {}) {}

    /// Keeps other threads from the current record.
    virtual Lock Locked() const { return this->mDatabase.Locked(); }
    /// `Locked`, with the fields brought up to date.
    virtual Lock LockedAndCurrent() const = 0;
    /// See `Database::Moment`.
    virtual std::uint64_t Moment() const { return this->mDatabase.Moment(); }
    /// Prepares the fields for a record; nothing when there is none.
    virtual std::optional<Found> Fetch(Seek seek, std::int64_t from) = 0;

    /// Makes the record that was fetched the current one. False when there was none, and then nothing changes.
    bool Arrive(std::optional<Found> const& found) noexcept {
        if (!found) return false;
        ShowPrepared(Holding::kRecord);
        StandAt(found->rowid, true);
        mVersion = found->version;
        mIsBof = false;
        mIsEof = false;
        return true;
    }

    /// Shows what the fields were prepared for.
    void ShowPrepared(Holding holding) noexcept {
        for (engine::Field const& field : mFields.All()) field.Datum().Show();
        for (engine::Field const& field : mFields.Former()) field.Datum().Forget();
        mHolding = holding;
    }

    std::optional<std::int64_t> CurrentRowid() const { return mIsOnRecord ? mPlace : std::nullopt; }

    /// The rowid of the record that was read last, which may be gone.
    std::optional<std::int64_t> Place() const { return mPlace; }

    /// The next move starts from `place`, where there is no current record any more unless it is said otherwise.
    void StandAt(std::optional<std::int64_t> place, bool isOnRecord = false) noexcept {
        mPlace = place;
        mIsOnRecord = isOnRecord;
        mStandsSince = Moment();
        mHasLeftEdits = false;
    }

    /// The moment at which the table came to its record, or began a new one.
    std::uint64_t StandsSince() const { return mStandsSince; }

    bool IsEdited() const {
        return std::ranges::any_of(mFields.Ever(),
                                   [](engine::Field const& field) { return field.Datum().IsChanged(); });
    }

    Holding mHolding = Holding::kNewRecord;
    /// Whether the record had edits when a move found no other one. They are for that record alone.
    bool mHasLeftEdits = false;
    /// The version of the record that was read last; none after a rollback, when another one may have its rowid.
    std::optional<std::int64_t> mVersion = 0;
    MemberList<qmx::I_Field, engine::Field> mFields;

private:
    bool Move(Seek seek, Seek seekFromNowhere, bool& endReached) {
        Lock const lock = Locked();
        if (Arrive(Fetch(mPlace ? seek : seekFromNowhere, mPlace.value_or(0)))) return true;
        mHasLeftEdits = mHolding == Holding::kRecord && IsEdited();
        endReached = true;
        return false;
    }

    std::optional<std::int64_t> mPlace;
    std::uint64_t mStandsSince = 0;
    bool mIsOnRecord = false;
    bool mIsBof = false;
    bool mIsEof = false;

    std::atomic<bool> mForceRead = false;
    std::atomic<unsigned> mMaxRecordCount = 0;
    std::atomic<bool> mIndexChanges = true;
    std::atomic<unsigned> mRecordBufferSize = 0;
};

}  // namespace kestrimor::engine
