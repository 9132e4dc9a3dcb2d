#include "hosts/engine/database/Catalog.h"

#include <algorithm>

#include "hosts/engine/database/HiddenNames.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

constexpr char const* kSchemas[] = {"main", "temp"};

/// The key's own name, or else one made of its table and columns; numbered where that is taken.
std::string LinkName(TableShape const& child, ForeignKey const& key, std::vector<smart_ptr<Link>> const& named) {
    std::string const wanted =
        key.name.empty() ? child.name + '_' + Joined(key.columns, "_", std::identity()) : key.name;
    std::string name = wanted;
    auto const hasName = [&](smart_ptr<Link> const& link) { return SameName(link->Name(), name); };
    for (int number = 2; std::ranges::any_of(named, hasName); ++number) name = wanted + '_' + std::to_string(number);
    return name;
}

}  // namespace

Catalog::Catalog(Database& database) : mDatabase(database) {}

void Catalog::Update(Connection& connection) {
    std::uint64_t const generation = connection.SchemaGeneration();
    if (generation == mGeneration) return;
    mSchemaVersion = connection.Integer("PRAGMA schema_version");
    ReadTables(connection);
    ReadLinks();
    ReadStores(connection);
    ReadTypes(connection);
    for (Table& table : tables.All()) table.Collect(*this);
    // A rollback could bring dropped tables back.
    if (!connection.HasUncommittedSchema()) Sweep();
    mGeneration = generation;
}

void Catalog::NoticeOtherConnections(Connection& connection) {
    if (connection.Integer("PRAGMA schema_version") != mSchemaVersion) mGeneration = 0;
}

void Catalog::Clear() {
    tables.Replace({});
    links.Replace({});
    stores.Replace({});
    types.Replace({});
    mCommitted.names.clear();
    mCommitted.tables.Assign({});
    Sweep();
    mGeneration = 0;
    mLastId = 0;
}

void Catalog::Sweep() {
    tables.Sweep();
    links.Sweep();
    stores.Sweep();
    types.Sweep();
}

void Catalog::ReadTables(Connection& connection) {
    std::array const schemaVersions{mSchemaVersion, connection.Integer("PRAGMA temp.schema_version")};
    // A rollback brings back the tables that were renamed or dropped since.
    bool const isBack = schemaVersions == mCommitted.schemaVersions;
    std::vector<smart_ptr<Table>> found;
    unsigned next = 1;
    auto const knownAs = [&](std::string const& schema, std::string_view name) -> Table* {
        if (isBack) {
            std::size_t const place = found.size();
            bool const isThere = place < mCommitted.names.size() && mCommitted.names[place] == name;
            return isThere ? mCommitted.tables.At(static_cast<unsigned>(place) + 1) : nullptr;
        }
        // The order seldom changes, so the search starts after the last table found.
        for (unsigned step = 0, count = tables.Count(); step < count; ++step) {
            unsigned const place = (next - 1 + step) % count + 1;
            Table* const table = tables.At(place);
            if (!table->Is(schema, name)) continue;
            next = place + 1;
            return table;
        }
        return nullptr;
    };
    for (std::string const schema : kSchemas) {
        TableShape::List(connection, schema, [&](std::string_view name, std::string_view definition) {
            if (IsHidden(name)) return;
            smart_ptr<Table> table = knownAs(schema, name);
            if (!table) table = tables.Make(mDatabase, NewId(schema == "temp"));
            if (table->Name() != name || table->Shape().definition != definition)
                table->Reshape(TableShape::Read(connection, schema, name, definition));
            found.push_back(std::move(table));
        });
    }
    tables.Replace(found);
    if (connection.HasUncommittedSchema()) return;
    mCommitted.schemaVersions = schemaVersions;
    mCommitted.tables.Assign(found);
    mCommitted.names.clear();
    for (auto const& table : found) mCommitted.names.push_back(table->Name());
}

void Catalog::ReadLinks() {
    std::vector<smart_ptr<Link>> found;
    for (Table const& child : tables.All()) {
        TableShape const& shape = child.Shape();
        for (ForeignKey const& key : shape.foreignKeys) {
            // SQLite takes keys that refer to nothing, and complains only when they are used.
            Table const* parent = tables.FindIf([&](Table const& table) { return table.Is(shape.schema, key.parent); });
            if (!parent) continue;
            LinkDefinition definition{parent->get_Id(), child.get_Id(), key};
            if (key.parentColumns.empty()) definition.key.parentColumns = parent->Shape().primaryKey;
            if (definition.key.parentColumns.size() != key.columns.size()) continue;

            std::string name = LinkName(shape, key, found);
            smart_ptr<Link> link = links.Named(name);
            if (!link) link = links.Make(mDatabase, NewId(child.get_IsTemporary()), std::move(name));
            link->Redefine(std::move(definition));
            found.push_back(link);
        }
    }
    links.Replace(found);
}

void Catalog::ReadStores(Connection& connection) {
    std::vector<smart_ptr<KeyValueStore>> found;
    for (std::string const schema : kSchemas) {
        for (StoreDefinition& definition : KeyValueStore::ReadAll(connection, schema)) {
            smart_ptr<KeyValueStore> store = stores.Named(definition.name);
            if (!store) store = stores.Make(mDatabase, NewId(schema == "temp"), definition.name);
            store->Redefine(std::move(definition));
            found.push_back(store);
        }
    }
    stores.Replace(found);
}

void Catalog::ReadTypes(Connection& connection) {
    std::vector<smart_ptr<Type>> found;
    for (TypeDefinition& definition : Type::ReadAll(connection)) {
        smart_ptr<Type> type = types.FindIf([&](Type const& known) { return known.get_Id() == definition.id; });
        if (!type) type = types.Make(mDatabase, definition.id);
        type->Redefine(std::move(definition));
        found.push_back(type);
    }
    types.Replace(found);
}

}  // namespace kestrimor::engine
