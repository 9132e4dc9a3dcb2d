#pragma once

#include <set>

#include "hosts/engine/database/SchemaObject.h"
#include "hosts/engine/schema/KeyValueStore.h"
#include "hosts/engine/sqlite/TableShape.h"
#include "qmx_engine_interfaces/I_Link.h"
#include "qmx_engine_interfaces/I_Table.h"

namespace kestrimor::engine {

class Table;

struct LinkDefinition {
    int parentId = 0;
    int childId = 0;
    /// With its parent columns spelled out.
    ForeignKey key;
};

/// A foreign key. Branch 1 and the first key are the parent's; the child owns the link.
/// Linking sets the child's columns and unlinking makes them NULL.
///
/// A link bears the name of its constraint, or else that of the child and its columns: "orders_customer".
class Link : public SchemaStorage<qmx::I_Link> {
    using TableArgument = smart_ptr<qmx::I_Table const>;
    using Direction = qmx::ERecursionDirection;

public:
    Link(Database& database, int id, std::string name) : SchemaStorage(database, id, std::move(name)) {}

    void Redefine(LinkDefinition definition) { mDefinition = std::move(definition); }
    /// One, when a table refers to itself.
    std::set<int> TableIds() const { return {mDefinition.parentId, mDefinition.childId}; }
    void DropStores();

    // Definition

    /// 0: the pairs are in the child's records.
    std::uint64_t get_Size() const override { return 0; }
    /// Takes the key out of the child's definition; its columns stay.
    void ThrowOut() override;
    void put_Name(String const&) override { Refuse("renaming a link"); }
    qmx::ELinkKind get_Kind() const override { return qmx::kLink_RdbRelation; }
    bool get_IsStatic() const override { return false; }
    bool get_IsSystem() const override { return false; }
    bool get_IsTemporary() const override { return get_Id() < 0; }
    unsigned short get_BranchCount() const override { return 2; }
    smart_ptr<qmx::I_Table> Table(unsigned branch) const override;
    bool IsBetween(TableArgument one, TableArgument other) const override;
    smart_ptr<qmx::I_Table> get_Owner() const override { return Table(2); }
    void put_Owner(smart_ptr<qmx::I_Table>) override { Refuse("changing a link's owner"); }
    qmx::EOnDeletion get_OnDelete() const override;
    void put_OnDelete(qmx::EOnDeletion) override { Refuse("changing a link's rules"); }
    qmx::EOnUpdate get_OnUpdate() const override;
    void put_OnUpdate(qmx::EOnUpdate) override { Refuse("changing a link's rules"); }

    unsigned get_KeyValueCount() const override;
    smart_ptr<qmx::I_KeyValue> KeyValue(String const& name) override;
    smart_ptr<qmx::I_KeyValue> CreateKeyValue(String const& name, unsigned long long options) override;
    void DropKeyValue(smart_ptr<qmx::I_KeyValue> store) override;

    // Maintenance, which is that of the child

    void FlushLink(bool) override { Flush(); }
    void Compact() override { get_Owner()->Compact(); }
    void Defragment() override { Compact(); }
    bool Diagnose(smart_ptr<qmx::I_OStream> report, qmx::EVerboseLevel level) override;
    void Repair() override { Refuse("repairing"); }

    // Records

    unsigned get_Count() override;
    bool IsLinked(unsigned const* keys) override;
    unsigned CountLinked(unsigned recId, TableArgument from, TableArgument to, Direction direction) const override;
    smart_ptr<qmx::I_RowSet> FindLinked(unsigned recId, TableArgument from, TableArgument to,
                                        Direction direction) const override;
    smart_ptr<qmx::I_RowSet> FindExclusivelyLinked(unsigned recId, TableArgument from, TableArgument to,
                                                   Direction direction) const override;
    smart_ptr<qmx::I_RowSet> FindAllLinked(TableArgument from, TableArgument to, Direction direction) const override;
    smart_ptr<qmx::I_RowSet> FindLinkedAsBitSet(smart_ptr<qmx::I_RowSet> records, TableArgument from, TableArgument to,
                                                Direction direction) const override;
    bool IsUpdateAllowedFor(TableArgument table, unsigned recId, Direction direction) const override;
    bool IsDeletionAllowedFor(TableArgument table, unsigned recId, Direction direction) const override;

    void LinkRecords(unsigned const* keys) override;
    void UnlinkRecords(unsigned const* keys) override;
    void UnlinkRecords(unsigned recId, smart_ptr<qmx::I_Table> from, Direction direction) override;
    void DeleteLinkedRecords(unsigned recId, TableArgument from, bool onDeletion, Direction direction) override;
    void DeleteAllLinkedRecords(TableArgument from, bool onDeletion, Direction direction) override;
    /// Only checks its arguments: SQLite applies the update rule when the key changes.
    void UpdateLinkedRecords(unsigned recId, smart_ptr<qmx::I_Table> from, bool noCheck, Direction direction) override;

private:
    enum class Side { kParent, kChild };

    engine::Table& TableOn(Side side) const;
    std::vector<smart_ptr<KeyValueStore>> Stores() const;

    /// The side on which a search starts. Fails for a table that the link does not touch.
    Side SideOf(TableArgument const& from, Direction direction) const;
    /// The same, failing also when `to` is not the other side.
    Side SideOf(TableArgument const& from, TableArgument const& to, Direction direction) const;
    static Side Opposite(Side side) { return side == Side::kParent ? Side::kChild : Side::kParent; }

    /// A subquery of all linked pairs of rowids, as the columns "near" and "far".
    std::string Pairs(Side near) const;
    /// The far records of the pairs that meet the condition.
    smart_ptr<qmx::I_RowSet> Find(Side near, std::string const& condition, Row const& parameters) const;
    bool HasChildren(unsigned recId) const;
    // `Modify` calls these two, and gives them the connection.

    /// Gives the children of the pairs that meet the condition NULL keys, or the columns' defaults.
    void ResetChildren(Connection& connection, Side near, std::string const& condition, Row const& parameters,
                       bool toDefaults = false);
    void DeleteFar(Connection& connection, Side near, std::string const& condition, Row const& parameters,
                   bool onDeletion);

    LinkDefinition mDefinition;
};

}  // namespace kestrimor::engine
