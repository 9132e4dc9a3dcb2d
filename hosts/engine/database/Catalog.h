#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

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

    /// Takes back what a transaction changed that was rolled back since, without a look at the file.
    void FollowRollbacks(Connection const& connection);
    /// The same after a ROLLBACK TO. Returns false if that takes an `Update`, which looks at the file.
    bool FollowUndoneStep(Connection& connection);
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
    /// Keeps an object's name for a rollback. Call it before the object takes the new name that its table or column has
    /// got in the file. `restore` gives it the old one.
    void RememberName(Connection const& connection, std::function<void()> restore);
    /// Gives the objects back that were dropped from this moment on, and the names that they had.
    void UndoChanges(std::uint64_t since);
    /// Drops every object.
    void Clear();

    MemberList<qmx::I_Table, Table> tables;
    MemberList<qmx::I_Link, Link> links;
    MemberList<qmx::I_KeyValue, KeyValueStore> stores;
    MemberList<qmx::I_Type, Type> types;

private:
    /// Those of "main" and "temp".
    using SchemaVersions = std::array<std::int64_t, 2>;

    /// The tables as they were before the transaction that has changed the schema. Their objects may have been renamed
    /// or dropped since, which a rollback takes back. The other lists remember theirs.
    struct Past {
        SchemaVersions versions;
        std::uint64_t rollbacks;
        /// What `RaiseVersion` has made of them in the transaction.
        SchemaVersions raised{};
        /// With their names.
        std::vector<std::pair<Table*, std::string>> tables{};
        /// What takes back each renaming and each drop, with its moment.
        std::vector<std::pair<std::uint64_t, std::function<void()>>> undo{};
    };

    /// Takes the schema for current, as the objects show already what the connection has changed in "main" or "temp".
    void SkipReading(Connection& connection, bool temporary);
    /// Keeps the objects, and the names of tables, for a rollback.
    void RememberObjects(Connection const& connection);
    /// The part of `RememberObjects` that the lists other than `tables` do.
    void RememberMembers();
    void RestoreObjects();
    /// Deletes what was dropped, unless somebody holds it.
    void Sweep();
    /// Lists what the file has.
    template <class List>
    void Replace(Connection const& connection, List& list, typename List::Holders const& found);
    void ReadTables(Connection& connection);
    void ReadLinks(Connection& connection);
    void ReadStores(Connection& connection);
    void ReadTypes(Connection& connection);
    /// Temporary objects get negative numbers.
    int NewId(bool temporary) { return temporary ? -++mLastId : ++mLastId; }

    Database& mDatabase;
    /// 0 before the first reading.
    std::uint64_t mGeneration = 0;
    SchemaVersions mVersions{};
    int mLastId = 0;
    bool mShowsAllFields = false;
    bool mShowsLinks = false;
    std::optional<Past> mPast;
};

}  // namespace kestrimor::engine
