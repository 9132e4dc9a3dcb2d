#pragma once

#include <deque>
#include <memory_resource>
#include <mutex>
#include <span>
#include <vector>

#include "QMX/publ/Properties/I_Property.h"
#include "QMX/publ/Sets/I_RowSet.h"
#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "hosts/engine/records/Records.h"
#include "hosts/engine/sqlite/Command.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Link.h"
#include "qmx_engine_interfaces/ksql/I_Cursor.h"

namespace kestrimor::engine {

class Catalog;

/// What the cursors over one command share.
struct CursorShape {
    explicit CursorShape(Command const& command);

    std::vector<std::shared_ptr<Lent<FieldDefinition>>> fields;
    /// Where each field comes from.
    std::vector<ColumnOrigin> sources;
    std::vector<String> tableNames;
};

/// A read-only snapshot of a query's result, which stays readable when the database changes or closes.
/// A record's identifier is its position. A new cursor stands on its first record.
class Cursor : public Records<qmx::ksql::I_Cursor> {
public:
    /// Runs the query once for each row of parameters. Fails, with nothing run, for a command that gives no records.
    static smart_ptr<Cursor> Make(Database& database, std::string_view sql, std::span<Row const> parameters);

    Cursor(Database& database, std::string_view sql);
    ~Cursor() override;

    /// Looks up which stored columns the fields show, unless it has been done. It is too late once the database is
    /// closed. The caller holds the lock.
    void FindOrigins(Catalog& catalog, Connection& connection);
    bool KnowsOrigins() const { return mKnowsOrigins; }

    /// Not the database's lock, whose holder may wait for other connections.
    Lock Locked() const override { return Lock(mMutex); }

    /// Only its holders own a cursor.
    unsigned Release() const override;

    // I_Cursor

    bool get_IsReadOnly() const override { return true; }
    bool get_CanInsert() const override { return false; }
    bool get_CanUpdate() const override { return false; }
    bool get_CanDelete() const override { return false; }
    unsigned get_OriginalTablesCount() const override {
        return mShape ? static_cast<unsigned>(mShape->tableNames.size()) : 0;
    }
    /// Empty for a position outside the list.
    String const& OriginalTableName(unsigned position) const override;
    int get_Error() const override { return 0; }
    smart_ptr<qmx::I_Table> get_Table() const override { return const_cast<Cursor*>(this); }
    String const& get_Query() const override { return mQuery; }
    bool FirstRecordODBC() override { return FirstRecord(); }
    bool LastRecordODBC() override { return LastRecord(); }
    bool NextRecordODBC() override;
    bool PrevRecordODBC() override;
    unsigned get_Position() const override { return get_RecID(); }
    bool put_Position(unsigned position) override { return put_RecID(position); }

    // I_Table: reading

    bool get_IsTemporary() const override { return true; }
    bool get_IsOpen() const override { return true; }
    void Open() override {}
    void Flush() override {}
    unsigned long long get_Size() const override { return 0; }
    unsigned get_RecordCount() const override { return mRecordCount; }
    bool IsRecordExists(unsigned recId) override { return recId >= 1 && recId <= mRecordCount; }
    smart_ptr<qmx::I_RowSet> SelectAllRecords() const override;

    unsigned short get_LinkCount() const override { return 0; }
    smart_ptr<qmx::I_Link> Link(unsigned short) override { return nullptr; }
    smart_ptr<qmx::I_Link> Link(String const&) override { return nullptr; }
    qmx::ArrayOfLinks const* get_Links() override;
    unsigned get_KeyValueCount() const override { return 0; }
    smart_ptr<qmx::I_KeyValue> KeyValue(unsigned) override { return nullptr; }
    smart_ptr<qmx::I_KeyValue> KeyValue(String const&) override { return nullptr; }
    smart_ptr<qmx::I_KeyValue> KeyValueByID(int) override { return nullptr; }

    // Refused

    void DropRecord() override { RefuseWriting(); }
    void put_Name(String const&) override { RefuseWriting(); }
    smart_ptr<qmx::I_Field> CreateField(String const&, unsigned, unsigned short,
                                        smart_ptr<qmx::I_PropertyContainer>) override {
        RefuseWriting();
    }
    void DropField(smart_ptr<qmx::I_Field>) override { RefuseWriting(); }
    smart_ptr<qmx::I_KeyValue> CreateKeyValue(String const&, unsigned long long) override { RefuseWriting(); }
    void DropKeyValue(smart_ptr<qmx::I_KeyValue>) override { RefuseWriting(); }
    void SetBlank(qmx::EValueAccess) override { RefuseWriting(); }
    unsigned AddRecord() override { RefuseWriting(); }
    void UpdateRecord(unsigned) override { RefuseWriting(); }
    void DeleteRecord(unsigned) override { RefuseWriting(); }
    void UpdateAllRecords(smart_ptr<qmx::I_RowSet>) override { RefuseWriting(); }
    void DeleteAllRecords(smart_ptr<qmx::I_RowSet>) override { RefuseWriting(); }
    void Truncate() override { RefuseWriting(); }
    void Compact() override { RefuseWriting(); }
    void Defragment() override { RefuseWriting(); }
    void Reindex() override { RefuseWriting(); }
    void LoadDump(smart_ptr<qmx::I_Location>, unsigned char, char const*) override { RefuseWriting(); }
    bool Diagnose(smart_ptr<qmx::I_OStream>, qmx::EVerboseLevel) override { Refuse("diagnosing a cursor"); }
    void Dump(smart_ptr<qmx::I_Location>, unsigned char, qmx::EDumpData, bool, qmx::OS_Type, char const*) override {
        Refuse("dumping a cursor");
    }

private:
    [[noreturn]] static void RefuseWriting() { Refuse("writing through a cursor"); }

    Lock LockedAndCurrent() const override { return Locked(); }
    std::uint64_t Moment() const override { return 0; }  // No rollback concerns it.
    std::optional<Found> Fetch(Seek seek, std::int64_t from) override;
    void Read(Command& command, std::span<Row const> parameters);
    void Keep(CellView const& cell);
    void Describe(Command const& command, Connection& connection);

    mutable std::recursive_mutex mMutex;
    smart_ptr<Database> const mHeldDatabase;
    String const mQuery;
    /// Null until the command has run.
    std::shared_ptr<CursorShape const> mShape;
    bool mKnowsOrigins = true;
    /// Record after record; the texts and blobs lie in `mBytesOfCells`.
    std::deque<CellView> mCells;
    std::pmr::monotonic_buffer_resource mBytesOfCells{std::pmr::new_delete_resource()};
    unsigned mRecordCount = 0;
    /// Nobody has moved the cursor yet.
    bool mIsNew = true;
};

}  // namespace kestrimor::engine
