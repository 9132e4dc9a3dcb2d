#pragma once

#include "qmx_engine_interfaces/I_Table.h"

namespace qmx::ksql {

/// The result table of an SQL query. It has no identifier of its own, only that of `I_Table`.
class I_Cursor : public I_Table {
public:
    virtual bool get_IsReadOnly() const = 0;
    virtual bool get_CanInsert() const = 0;
    virtual bool get_CanUpdate() const = 0;
    virtual bool get_CanDelete() const = 0;

    /// The tables that the query reads, counted from 1.
    virtual unsigned int get_OriginalTablesCount() const = 0;
    virtual String const& OriginalTableName(unsigned int position) const = 0;
    /// The engine's error number; 0 when there is none.
    virtual int get_Error() const = 0;
    /// The table that holds the cursor's records.
    virtual smart_ptr<I_Table> get_Table() const = 0;
    virtual String const& get_Query() const = 0;

    // Moves for an ODBC driver: a new cursor stands before its first record, and a move past either
    // end leaves it on no record.

    virtual bool FirstRecordODBC() = 0;
    virtual bool LastRecordODBC() = 0;
    virtual bool NextRecordODBC() = 0;
    virtual bool PrevRecordODBC() = 0;

    /// The current record's position from 1; 0 when there is none.
    virtual unsigned int get_Position() const = 0;
    /// False when there is no such record: the cursor then stands on none.
    virtual bool put_Position(unsigned int position) = 0;
    /// Deletes the current record.
    virtual void DropRecord() = 0;
};

}  // namespace qmx::ksql
