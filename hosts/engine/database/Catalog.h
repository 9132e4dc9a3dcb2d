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

    /// Reads the schema again if the connection may have changed it.
    void Update(Connection& connection);
    /// Makes the next `Update` read the schema if somebody else has changed it.
    void NoticeOtherConnections(Connection& connection);
    /// Drops every object.
    void Clear();

    MemberList<qmx::I_Table, Table> tables;
    MemberList<qmx::I_Link, Link> links;
    MemberList<qmx::I_KeyValue, KeyValueStore> stores;
    MemberList<qmx::I_Type, Type> types;

private:
    /// The tables as they were at the last reading that no rollback could take back.
    struct Committed {
        /// Those of "main" and "temp".
        std::array<std::int64_t, 2> schemaVersions{};
        MemberView<qmx::I_Table, Table> tables;
        std::vector<std::string> names;
    };

    /// Deletes what was dropped, unless somebody holds it.
    void Sweep();
    void ReadTables(Connection& connection);
    void ReadLinks();
    void ReadStores(Connection& connection);
    void ReadTypes(Connection& connection);
    /// Temporary objects get negative numbers.
    int NewId(bool temporary) { return temporary ? -++mLastId : ++mLastId; }

    Database& mDatabase;
    /// 0 before the first reading.
    std::uint64_t mGeneration = 0;
    std::int64_t mSchemaVersion = 0;
    int mLastId = 0;
    Committed mCommitted;
};

}  // namespace kestrimor::engine
