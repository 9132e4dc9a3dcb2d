#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

/// A table with a current record, whose values its fields hold in the table's record buffer.
/// Record identifiers and positions count from 1; identifier 0 stands for no record.
class I_Table : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_Table;

    // Identity and state

    virtual int get_Id() const = 0;
    virtual String const& get_Name() const = 0;
    virtual void put_Name(String const& name) = 0;
    virtual smart_ptr<I_Database> get_Database() const = 0;
    virtual bool get_IsSystem() const = 0;
    virtual bool get_IsTemporary() const = 0;
    virtual bool get_IsOpen() const = 0;
    virtual void Open() = 0;
    /// The bytes that the table takes on its device.
    virtual unsigned long long get_Size() const = 0;

    // Settings

    /// Whether reading a record goes on past a damaged field.
    virtual bool get_ForceRead() const = 0;
    virtual void put_ForceRead(bool force) = 0;
    /// The most records that the table is expected to hold.
    virtual unsigned int get_MaxRecordCount() const = 0;
    virtual void put_MaxRecordCount(unsigned int count) = 0;
    /// Whether changes go into the indexes that are not unique.
    virtual bool get_IndexChanges() const = 0;
    virtual void put_IndexChanges(bool index) = 0;
    virtual unsigned int get_RecordBufferSize() const = 0;
    virtual void put_RecordBufferSize(unsigned int size) = 0;

    // Fields, links and key-value stores. The arrays are the table's own: never null, lent until the
    // schema changes.

    virtual unsigned short get_FieldCount() const = 0;
    virtual smart_ptr<I_Field> Field(unsigned short position) = 0;
    virtual smart_ptr<I_Field> Field(String const& name) = 0;
    virtual smart_ptr<I_Field> FieldByID(unsigned short id) = 0;
    virtual ArrayOfFields const* get_Fields() = 0;
    /// `type` is a value type identifier, `flags` holds `kField_Nullable`; `properties` may be null.
    virtual smart_ptr<I_Field> CreateField(String const& name, unsigned int type, unsigned short flags,
                                           smart_ptr<I_PropertyContainer> properties) = 0;
    virtual void DropField(smart_ptr<I_Field> field) = 0;

    virtual unsigned short get_LinkCount() const = 0;
    virtual smart_ptr<I_Link> Link(unsigned short position) = 0;
    virtual smart_ptr<I_Link> Link(String const& name) = 0;
    virtual ArrayOfLinks const* get_Links() = 0;

    virtual unsigned int get_KeyValueCount() const = 0;
    virtual smart_ptr<I_KeyValue> KeyValue(unsigned int position) = 0;
    virtual smart_ptr<I_KeyValue> KeyValue(String const& name) = 0;
    virtual smart_ptr<I_KeyValue> KeyValueByID(int id) = 0;
    /// `options` is a combination of `KeyValueAttributes`.
    virtual smart_ptr<I_KeyValue> CreateKeyValue(String const& name, unsigned long long options) = 0;
    virtual void DropKeyValue(smart_ptr<I_KeyValue> store) = 0;

    // The current record. A move gives false when there is no such record.

    virtual unsigned int get_RecordCount() const = 0;
    /// The records with the places of deleted ones.
    virtual unsigned int get_PhysicalRecordCount() const = 0;
    virtual bool IsRecordExists(unsigned int recId) = 0;
    virtual smart_ptr<I_RowSet> SelectAllRecords() const = 0;
    /// Whether the last move tried to go before the first record.
    virtual bool get_Bof() const = 0;
    /// Whether the last move tried to go past the last record.
    virtual bool get_Eof() const = 0;
    virtual unsigned int get_RecID() const = 0;
    virtual bool put_RecID(unsigned int recId) = 0;
    virtual long long get_OID() const = 0;
    virtual bool put_OID(long long oid) = 0;
    virtual bool FirstRecord() = 0;
    virtual bool LastRecord() = 0;
    virtual bool NextRecord() = 0;
    virtual bool PrevRecord() = 0;

    // Changing records

    /// Clears the record buffer.
    virtual void SetBlank(EValueAccess access) = 0;
    /// Stores the record buffer as a new record, moves to it and returns its identifier.
    virtual unsigned int AddRecord() = 0;
    /// Writes the changed fields into the given record, or into the current one for 0.
    virtual void UpdateRecord(unsigned int recId) = 0;
    /// Deletes the given record, or the current one for 0.
    virtual void DeleteRecord(unsigned int recId) = 0;
    /// A null selection means all records; an empty one means none.
    virtual void UpdateAllRecords(smart_ptr<I_RowSet> selection) = 0;
    /// A null selection means all records; an empty one means none.
    virtual void DeleteAllRecords(smart_ptr<I_RowSet> selection) = 0;
    virtual void Truncate() = 0;

    // Maintenance; see the operations of the same names in `I_Database`.

    virtual void Flush() = 0;
    virtual void Compact() = 0;
    virtual void Defragment() = 0;
    virtual bool Diagnose(smart_ptr<I_OStream> report, EVerboseLevel level) = 0;
    virtual void Reindex() = 0;
    virtual void Repair() = 0;
    virtual void Dump(smart_ptr<I_Location> location, unsigned char type, EDumpData data, bool format, OS_Type osType,
                      char const* encoding) = 0;
    /// Loads a dump into this table.
    virtual void LoadDump(smart_ptr<I_Location> dumpLocation, unsigned char type, char const* encoding) = 0;
};

}  // namespace qmx
