#pragma once

#include <array>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "hosts/engine/records/Records.h"
#include "hosts/engine/schema/KeyValueStore.h"
#include "hosts/engine/schema/Link.h"
#include "hosts/engine/sqlite/ReadLock.h"

namespace kestrimor::engine {

/// A table of the database. RecID and OID are its rowids. The record buffer is read when the table
/// moves or writes, and does not follow what SQL changes meanwhile.
class Table final : public Records<qmx::I_Table> {
public:
    /// Creates a table without fields.
    static smart_ptr<Table> Make(Database& database, std::string const& name, bool temporary);
    /// The name; fails for an empty one and for those that the engine keeps for itself.
    static std::string CheckedName(std::string name);

    Table(Database& database, int id);

    // For the engine's other objects, which hold the lock

    TableShape const& Shape() const { return mShape; }
    bool Is(std::string_view schema, std::string_view name) const;
    void Reshape(TableShape shape, TransactionHistory const& history);
    /// Gives the table the fields back that it had when this moment began.
    void UndoFields(std::uint64_t since);
    /// See `MemberList::Sweep`.
    void SweepFields(TransactionHistory const& history);
    /// A table that is no longer listed has no links either.
    void SetListed(bool listed);
    void SetLinks(std::vector<smart_ptr<engine::Link>> const& links) { mLinks.Assign(links); }
    engine::Field* FieldNamed(std::string_view name) const { return mFields.Named(name); }
    /// The records whose rowids a query gives.
    smart_ptr<qmx::I_RowSet> Selection(std::vector<Row> const& rowids) const;
    /// All since that moment was rolled back. If the table came to its record or began a new one since, or has edits of
    /// a record, nothing more may be stored from its fields.
    void FollowRollback(std::uint64_t since) noexcept;
    /// Drops the key-value stores of the table and of the links that it owns.
    void DropStores();
    void Drop();

    // I_Table: definition

    void put_Name(String const& name) override;
    bool get_IsTemporary() const override { return get_Id() < 0; }
    bool get_IsOpen() const override { return IsAlive(); }
    void Open() override { Use(); }
    unsigned long long get_Size() const override;

    /// Of the properties only the method text has an effect.
    smart_ptr<qmx::I_Field> CreateField(String const& name, unsigned type, unsigned short flags,
                                        smart_ptr<qmx::I_PropertyContainer> properties) override;
    void DropField(smart_ptr<qmx::I_Field> field) override;

    unsigned short get_LinkCount() const override;
    smart_ptr<qmx::I_Link> Link(unsigned short position) override;
    smart_ptr<qmx::I_Link> Link(String const& name) override;
    qmx::ArrayOfLinks const* get_Links() override;

    unsigned get_KeyValueCount() const override;
    smart_ptr<qmx::I_KeyValue> KeyValue(unsigned position) override;
    smart_ptr<qmx::I_KeyValue> KeyValue(String const& name) override;
    smart_ptr<qmx::I_KeyValue> KeyValueByID(int id) override;
    smart_ptr<qmx::I_KeyValue> CreateKeyValue(String const& name, unsigned long long options) override;
    void DropKeyValue(smart_ptr<qmx::I_KeyValue> store) override;

    // I_Table: records

    unsigned get_RecordCount() const override;
    bool IsRecordExists(unsigned recId) override;
    smart_ptr<qmx::I_RowSet> SelectAllRecords() const override;
    /// Fills the buffer with the fields' defaults; no field is dirty then.
    void SetBlank(qmx::EValueAccess) override;
    // Each of these changes records or fails with the table and its fields as they were.

    /// Stores the whole buffer and makes the new record the current one.
    unsigned AddRecord() override;
    void UpdateRecord(unsigned recId) override;
    void DeleteRecord(unsigned recId) override;
    void UpdateAllRecords(smart_ptr<qmx::I_RowSet> selection) override;
    void DeleteAllRecords(smart_ptr<qmx::I_RowSet> selection) override;
    void Truncate() override;

    // I_Table: maintenance

    void Flush() override { Use()->Flush(); }
    /// SQLite compacts only whole databases.
    void Compact() override;
    void Defragment() override { Compact(); }
    bool Diagnose(smart_ptr<qmx::I_OStream> report, qmx::EVerboseLevel level) override;
    void Reindex() override;
    void Dump(smart_ptr<qmx::I_Location> location, unsigned char type, qmx::EDumpData data, bool format,
              qmx::OS_Type osType, char const* encoding) override;
    /// Takes only a dump of a table of this name.
    void LoadDump(smart_ptr<qmx::I_Location> dumpLocation, unsigned char type, char const* encoding) override;

private:
    /// The dirty fields and their values.
    struct Changes {
        std::vector<engine::Field const*> fields;
        Row values;
        /// The value of a dirty identity field, which moves the record.
        std::optional<Cell> identity;
    };

    /// The connection, for reading the table's records. Until it goes, no other connection can change the table.
    class Reading : public Access {
    public:
        explicit Reading(Table const& table) : Access(table.mDatabase.Use()) {
            if (!table.get_IsTemporary()) mReadLock.emplace(**this);
            table.mDatabase.LatestSchema();
            table.CheckIsListed();
        }

    private:
        std::optional<ReadLock> mReadLock;
    };

    bool Owns(KeyValueStore const& store) const;
    Lock LockedAndCurrent() const override;
    Lock LockedWithLinks() const;
    std::optional<Found> Fetch(Seek seek, std::int64_t from) override;
    std::int64_t VersionByOthers(Connection& connection) const {
        return get_IsTemporary() ? 0 : connection.VersionByOthers();
    }
    /// The command that reads a record's rowid and fields.
    std::string const& FetchCommand(Seek seek);
    std::string WhereRowid() const { return " WHERE " + mShape.Rowid() + " = ?"; }
    /// Whether the fields still show the record that was fetched last as it was read.
    bool IsAsFetched() const;
    /// The current record's rowid; nothing where a rollback or other connections may have given it to another record
    /// since that was read. The caller keeps them from changing the file.
    std::optional<std::int64_t> RowidAsRead(Connection& connection);
    /// The rowid of the record to change: the given one, or else the current one, which must be as it was read.
    std::int64_t RowidFor(unsigned recId, std::optional<std::int64_t> asRead) const;
    bool HasRowid(std::int64_t rowid) const;
    void CheckHasRowid(std::int64_t rowid) const;
    /// For a change that a trigger or a conflict clause has ignored.
    [[noreturn]] void FailByRule() const;
    /// Runs a command on one record, whose rowid is the last value.
    void ChangeRecord(Connection& connection, std::string const& sql, Row const& values);
    /// Whether there are as many fields as SQLite gives columns at once. The rowid is then read apart from them.
    bool IsFull() const;
    /// Stores the buffer as a new record, and returns its rowid.
    std::int64_t InsertBuffer(Connection& connection) const;
    /// Fails where the fields hold nothing that may be stored.
    void CheckCanStore(bool needsEdit) const;
    Changes DirtyFields() const;
    /// The command that stores the changes in every record.
    std::string UpdateCommand(Changes const& changes) const;
    /// The same for one record, whose rowid comes last.
    std::string const& UpdateOneCommand(Changes const& changes);
    /// Runs an UPDATE or DELETE on the selected records, all or nothing; on every record without a selection.
    void ApplyTo(Connection& connection, qmx::I_RowSet const* selection, std::string const& sql, Row values);
    /// Whether the current record is one of the selection; null means all records.
    bool IsSelected(qmx::I_RowSet const* selection) const;
    /// The rowid of the current record after an update of it that may have given it a new identity.
    std::optional<std::int64_t> RowidAfter(Changes const& changes) const;
    /// Runs `change`, which returns the rowid of the record to stand on, and reads that record: all or nothing.
    template <class Change>
    void ChangeAndRead(Change const& change, bool isAddition = false);
    /// There is no current record any more, but the next move starts from there. The fields go on showing what they
    /// did, but that does not count as edited, unless it is a new record.
    void LeaveRecord() noexcept;
    /// Runs `remove`, which tells whether it deletes the current record. A rule may do so too.
    void Delete(std::function<bool(Connection&)> const& remove);

    /// SQL text that is needed again and again, and depends on the fields.
    struct KnownCommands {
        /// One for each `Seek`; empty until needed.
        std::array<std::string, 5> fetch;
        /// The latest of `UpdateOneCommand`, and the fields that it stores.
        std::string updateOne;
        std::vector<engine::Field const*> updatedFields;
    };

    /// The record to which the table has last given a number, and the moment of that.
    std::pair<std::optional<std::int64_t>, std::uint64_t> mNumbered;
    TableShape mShape;
    KnownCommands mKnownCommands;
    unsigned short mLastFieldId = 0;
    MemberView<qmx::I_Link, engine::Link> mLinks;
};

}  // namespace kestrimor::engine
