#pragma once

#include <array>
#include <cstdint>

#include "hosts/engine/records/Table.h"
#include "hosts/engine/schema/KeyValueStore.h"
#include "hosts/engine/schema/Link.h"
#include "hosts/engine/schema/Type.h"

namespace kestrimor::engine {

/// The objects that stand for a database's schema. SQL can change the schema at any time, so the lists
/// are read again after every command that may have; an object whose name is still there stays the same object.
class Catalog {
public:
    explicit Catalog(Database& database);

    /// Lets the objects follow the rollbacks since the last call, without a look at the file.
    void FollowRollbacks(Connection& connection);
    /// Whether the connection has changed nothing in the schema since it was read.
    bool IsCurrent(Connection const& connection) const {
        return mGeneration == connection.History().SchemaGeneration();
    }
    /// Reads the schema again unless it is current, and tells whether it has.
    bool Update(Connection& connection);

    // There may be many tables. So fields and links exist only where somebody has asked for them; from then on each
    // `Update` keeps them up to date.

    void ShowFields(Connection& connection, Table& table);
    /// Also those of the tables that are yet to come.
    void ShowAllFields(Connection& connection);
    void ShowLinks(Connection& connection);

    /// Makes the next `Update` read the schema if somebody else has changed it. A transaction sees the schema as it was
    /// at its beginning until it has read or written something.
    void NoticeOtherConnections(Connection& connection);
    /// Lists a store that the connection has just created, in place of another reading of the whole schema, which was
    /// current before.
    smart_ptr<KeyValueStore> Add(Connection& connection, StoreDefinition definition, bool temporary);
    /// Tells other connections of a change that leaves SQLite's schema as it is. The caller changes the objects too, so
    /// that the schema need not be read again.
    void RaiseVersion(Connection& connection, bool temporary);
    /// Drops every object.
    void Clear();

    MemberList<qmx::I_Table, Table> tables;
    MemberList<qmx::I_Link, Link> links;
    MemberList<qmx::I_KeyValue, KeyValueStore> stores;
    MemberList<qmx::I_Type, Type> types;

private:
    /// Takes the schema for current, as the objects show already what the connection has changed in "main" or "temp".
    void SkipReading(Connection& connection, bool temporary);
    /// Deletes what was dropped, unless somebody holds it or a rollback can bring it back.
    void Sweep(TransactionHistory const& history);
    void ReadTables(Connection& connection);
    void ReadLinks(Connection& connection);
    void ReadStores(Connection& connection);
    void ReadTypes(Connection& connection);
    /// Temporary objects get negative numbers.
    int NewId(bool temporary) { return temporary ? -++mLastId : ++mLastId; }

    Database& mDatabase;
    /// 0 before the first reading.
    std::uint64_t mGeneration = 0;
    /// That of "main" then.
    std::int64_t mVersion = 0;
    /// The moments of the latest `RaiseVersion` for "main" and "temp"; 0 where that was rolled back.
    std::array<std::uint64_t, 2> mRaised{};
    int mLastId = 0;
    bool mShowsAllFields = false;
    bool mShowsLinks = false;
    /// Whether a transaction was open at the last `Sweep`.
    bool mIsSweepDue = false;
};

}  // namespace kestrimor::engine
