#pragma once

#include "QMX/publ/Files/I_Storage.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

/// A connection between the records of two tables, or of one table with itself.
///
/// Searches go from records of `from` to records of `to`. `direction` only counts where both are
/// the same table. `keys` points at one record identifier for each branch, in the order of `Table`.
class I_Link : public I_Storage {
public:
    // Definition

    /// Negative for a temporary link.
    virtual int get_Id() const = 0;
    virtual String const& get_Name() const = 0;
    virtual void put_Name(String const& name) = 0;
    virtual smart_ptr<I_Database> get_Database() const = 0;
    virtual ELinkKind get_Kind() const = 0;
    virtual bool get_IsStatic() const = 0;
    virtual bool get_IsSystem() const = 0;
    virtual bool get_IsTemporary() const = 0;
    virtual unsigned short get_BranchCount() const = 0;
    /// The table of a branch, counted from 1.
    virtual smart_ptr<I_Table> Table(unsigned int branch) const = 0;
    virtual bool IsBetween(smart_ptr<I_Table const> one, smart_ptr<I_Table const> other) const = 0;
    virtual smart_ptr<I_Table> get_Owner() const = 0;
    virtual void put_Owner(smart_ptr<I_Table> owner) = 0;
    virtual EOnDeletion get_OnDelete() const = 0;
    virtual void put_OnDelete(EOnDeletion rule) = 0;
    virtual EOnUpdate get_OnUpdate() const = 0;
    virtual void put_OnUpdate(EOnUpdate rule) = 0;

    // Key-value stores

    virtual unsigned int get_KeyValueCount() const = 0;
    virtual smart_ptr<I_KeyValue> KeyValue(String const& name) = 0;
    virtual smart_ptr<I_KeyValue> CreateKeyValue(String const& name, unsigned long long options) = 0;
    virtual void DropKeyValue(smart_ptr<I_KeyValue> store) = 0;

    // Searching

    /// The number of linked pairs.
    virtual unsigned int get_Count() = 0;
    virtual bool IsLinked(unsigned int const* keys) = 0;
    virtual unsigned int CountLinked(unsigned int recId, smart_ptr<I_Table const> from, smart_ptr<I_Table const> to,
                                     ERecursionDirection direction) const = 0;
    virtual smart_ptr<I_RowSet> FindLinked(unsigned int recId, smart_ptr<I_Table const> from,
                                           smart_ptr<I_Table const> to, ERecursionDirection direction) const = 0;
    /// The records that are linked to `recId` and to no other record.
    virtual smart_ptr<I_RowSet> FindExclusivelyLinked(unsigned int recId, smart_ptr<I_Table const> from,
                                                      smart_ptr<I_Table const> to,
                                                      ERecursionDirection direction) const = 0;
    /// The records that are linked to any record of `from`.
    virtual smart_ptr<I_RowSet> FindAllLinked(smart_ptr<I_Table const> from, smart_ptr<I_Table const> to,
                                              ERecursionDirection direction) const = 0;
    /// The records that are linked to any of `records`.
    virtual smart_ptr<I_RowSet> FindLinkedAsBitSet(smart_ptr<I_RowSet> records, smart_ptr<I_Table const> from,
                                                   smart_ptr<I_Table const> to,
                                                   ERecursionDirection direction) const = 0;
    /// Whether the link lets the record's key or reference be changed.
    virtual bool IsUpdateAllowedFor(smart_ptr<I_Table const> table, unsigned int recId,
                                    ERecursionDirection direction) const = 0;
    /// Whether the link lets the record be deleted.
    virtual bool IsDeletionAllowedFor(smart_ptr<I_Table const> table, unsigned int recId,
                                      ERecursionDirection direction) const = 0;

    // Changing

    virtual void LinkRecords(unsigned int const* keys) = 0;
    virtual void UnlinkRecords(unsigned int const* keys) = 0;
    /// Removes every pair that holds the record.
    virtual void UnlinkRecords(unsigned int recId, smart_ptr<I_Table> from, ERecursionDirection direction) = 0;
    /// Deletes the records linked to `recId`, which itself stays. With `onDeletion` the link's
    /// deletion rule decides what happens to them.
    virtual void DeleteLinkedRecords(unsigned int recId, smart_ptr<I_Table const> from, bool onDeletion,
                                     ERecursionDirection direction) = 0;
    /// The same for every record of `from`.
    virtual void DeleteAllLinkedRecords(smart_ptr<I_Table const> from, bool onDeletion,
                                        ERecursionDirection direction) = 0;
    /// Brings the records linked to `recId` in line with it.
    virtual void UpdateLinkedRecords(unsigned int recId, smart_ptr<I_Table> from, bool noCheck,
                                     ERecursionDirection direction) = 0;

    // Maintenance; see the operations of the same names in `I_Database`.

    virtual void FlushLink(bool flushTables) = 0;
    virtual void Compact() = 0;
    virtual void Defragment() = 0;
    virtual bool Diagnose(smart_ptr<I_OStream> report, EVerboseLevel level) = 0;
    virtual void Repair() = 0;
};

}  // namespace qmx
