#include "hosts/engine/database/Catalog.h"

#include <algorithm>
#include <map>
#include <set>

#include "hosts/engine/database/HiddenNames.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

constexpr char const* kSchemas[] = {"main", "temp"};

/// The key's own name, or else one made of its table and columns; numbered where that is taken. Takes the name.
std::string LinkName(TableShape const& child, ForeignKey const& key, std::set<std::string, NameOrder>& taken) {
    std::string const wanted =
        key.name.empty() ? child.name + '_' + Joined(key.columns, "_", std::identity()) : key.name;
    std::string name = wanted;
    for (int number = 2; !taken.insert(name).second; ++number) name = wanted + '_' + std::to_string(number);
    return name;
}

}  // namespace

Catalog::Catalog(Database& database) : mDatabase(database) {}

void Catalog::FollowRollbacks(Connection const& connection) {
    if (!mPast) return;
    if (mPast->rollbacks != connection.SchemaRollbackCount()) {
        RestoreTables();
    } else if (!connection.InTransaction()) {
        mPast.reset();
        Sweep();
    }
}

bool Catalog::Update(Connection& connection) {
    FollowRollbacks(connection);
    if (IsCurrent(connection)) return false;
    std::uint64_t const generation = connection.SchemaGeneration();
    SchemaVersions const versions{connection.Integer("PRAGMA schema_version"),
                                  connection.Integer("PRAGMA temp.schema_version")};
    // A rollback to a savepoint.
    if (mPast && mPast->versions == versions) RestoreTables();
    if (connection.HasUncommittedSchema()) RememberTables(connection);
    mVersions = versions;
    ReadTables(connection);
    ReadLinks();
    ReadStores(connection);
    ReadTypes(connection);
    std::map<int, std::vector<smart_ptr<Link>>> linksOfTables;
    for (Link& link : links.All()) {
        for (int const table : link.TableIds()) linksOfTables[table].emplace_back(&link);
    }
    for (Table& table : tables.All()) table.Collect(linksOfTables[table.get_Id()], *this);
    if (!mPast) Sweep();
    mGeneration = generation;
    return true;
}

void Catalog::NoticeOtherConnections(Connection& connection) {
    // SQLite would not let a transaction that has read wait for other writers.
    if (connection.HasYetToRead()) return;
    if (connection.MayHaveLeftSchemaVersion(mVersions[0]) &&
        connection.Integer("PRAGMA schema_version") != mVersions[0])
        mGeneration = 0;
}

smart_ptr<KeyValueStore> Catalog::Add(Connection& connection, StoreDefinition definition, bool temporary) {
    RememberTables(connection);
    smart_ptr<KeyValueStore> store = stores.Make(mDatabase, NewId(temporary), definition.name);
    store->Redefine(std::move(definition));
    std::vector<smart_ptr<KeyValueStore>> listed = stores.Holding();
    // As they are read: the temporary ones come last.
    auto const isTemporary = [](auto const& one) { return one->get_IsTemporary(); };
    listed.insert(temporary ? listed.end() : std::ranges::find_if(listed, isTemporary), store);
    stores.Replace(listed);
    for (Table& table : tables.All()) {
        if (store->BelongsTo(table.AsOwner())) table.CollectStores(*this);
    }
    mVersions[temporary] = connection.Integer(temporary ? "PRAGMA temp.schema_version" : "PRAGMA schema_version");
    mGeneration = connection.SchemaGeneration();
    return store;
}

void Catalog::RememberTables(Connection const& connection) {
    if (mPast) return;
    auto past = std::make_unique<Past>(mVersions, connection.SchemaRollbackCount());
    for (Table const& table : tables.All()) past->names.push_back(table.Name());
    past->tables.Assign(tables.Holding());
    mPast = std::move(past);
}

void Catalog::RestoreTables() {
    for (unsigned place = 0; Table & table : mPast->tables.All()) {
        table.SetName(mPast->names[place++]);
        table.RestoreFields();
    }
    tables.Replace(mPast->tables.Holding());
    mVersions = mPast->versions;
    mPast.reset();
    mGeneration = 0;
}

void Catalog::Clear() {
    tables.Replace({});
    links.Replace({});
    stores.Replace({});
    types.Replace({});
    mPast.reset();
    Sweep();
    mGeneration = 0;
    mLastId = 0;
}

void Catalog::Sweep() {
    for (Table& table : tables.All()) table.SweepFields();
    tables.Sweep();
    links.Sweep();
    stores.Sweep();
    types.Sweep();
}

void Catalog::ReadTables(Connection& connection) {
    std::vector<smart_ptr<Table>> found;
    unsigned next = 1;
    auto const knownAs = [&](std::string const& schema, std::string_view name) -> Table* {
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
            TableShape const& known = table->Shape();
            // What could not be read may have been mended since.
            if (table->Name() != name || known.definition != definition || known.columns.empty()) {
                if (mPast) table->RememberFields();
                table->Reshape(TableShape::Read(connection, schema, name, definition));
            }
            found.push_back(std::move(table));
        });
    }
    tables.Replace(found);
}

void Catalog::ReadLinks() {
    std::map<std::string, Table const*, NameOrder> tablesByName;
    for (Table const& table : tables.All()) tablesByName.emplace(table.Shape().Sql(), &table);
    std::map<std::string_view, Link*, NameOrder> known;
    for (Link& link : links.All()) known.emplace(link.Name(), &link);

    std::set<std::string, NameOrder> taken;
    std::vector<smart_ptr<Link>> found;
    for (Table const& child : tables.All()) {
        TableShape const& shape = child.Shape();
        for (ForeignKey const& key : shape.foreignKeys) {
            // SQLite takes keys that refer to nothing, and complains only when they are used.
            auto const place = tablesByName.find(shape.schema + '.' + Quoted(key.parent));
            if (place == tablesByName.end()) continue;
            Table const* const parent = place->second;
            LinkDefinition definition{parent->get_Id(), child.get_Id(), key};
            if (key.parentColumns.empty()) definition.key.parentColumns = parent->Shape().primaryKey;
            if (definition.key.parentColumns.size() != key.columns.size()) continue;

            std::string name = LinkName(shape, key, taken);
            auto const old = known.find(name);
            smart_ptr<Link> link = old != known.end() ? old->second : nullptr;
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
