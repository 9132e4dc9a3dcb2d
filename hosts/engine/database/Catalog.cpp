#include "hosts/engine/database/Catalog.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <utility>

#include "QMX/publ/Base/xException.h"
#include "hosts/engine/database/HiddenNames.h"
#include "hosts/engine/sqlite/ReadLock.h"
#include "hosts/engine/sqlite/SqlText.h"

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

using Tables = std::span<smart_ptr<Table> const>;

void CopyTables(Tables tables, Connection& target) {
    for (auto const& table : tables) {
        try {
            target.Execute(InSchema(table->Shape().schema, table->Shape().definition));
        } catch (ksql::xKSQLException const&) {
            // The definition needs a function or collation that only the program has that made the table.
        }
    }
}

/// Gives tables their fields.
void ReadFields(Connection& connection, Tables tables) {
    // SQLite would not let a transaction that has read wait for other writers. So one that has yet to read looks at
    // copies; a few at a time, as each new table takes longer than the last.
    constexpr std::size_t kMostCopies = 50;
    std::optional<ReadLock> lock;
    if (!connection.HasYetToRead()) lock.emplace(connection);
    while (!tables.empty()) {
        Tables const some = tables.first(lock ? tables.size() : std::min(tables.size(), kMostCopies));
        tables = tables.subspan(some.size());
        std::optional<Connection> copies;
        if (!lock) CopyTables(some, copies.emplace(""));
        for (auto const& table : some) {
            TableShape shape = table->Shape();
            if (copies) shape.Read(*copies);
            if (shape.columns.empty()) shape.Read(connection);
            table->Reshape(std::move(shape), connection.History());
        }
    }
}

bool LacksFields(Table const& table) { return !table.Shape().isRead; }

}  // namespace

Catalog::Catalog(Database& database) : mDatabase(database) {}

void Catalog::FollowRollbacks(Connection& connection) {
    TransactionHistory& history = connection.History();
    if (std::optional<std::uint64_t> const since = history.SchemaUndoneSince()) {
        tables.Undo(*since);
        for (Table& table : tables.All()) table.UndoFields(*since);
        if (links.Undo(*since, /*keepsSuccessors=*/true)) {
            // Some may go now. The next reading gives the tables theirs.
            for (Table& table : tables.All()) table.SetLinks({});
        }
        stores.Undo(*since, /*keepsSuccessors=*/true);
        types.Undo(*since);
        for (std::uint64_t& moment : mRaised) {
            if (moment >= *since) moment = 0;
        }
        history.ForgetUndoneSchema();
    }
    if (mIsSweepDue && !history.InTransaction()) Sweep(history);
}

bool Catalog::Update(Connection& connection) {
    FollowRollbacks(connection);
    if (IsCurrent(connection)) return false;
    std::uint64_t const generation = connection.History().SchemaGeneration();
    mVersion = connection.Integer("PRAGMA schema_version");
    ReadLock const lock(connection);
    ReadTables(connection);
    if (mShowsLinks) ReadLinks(connection);
    ReadStores(connection);
    ReadTypes(connection);
    Sweep(connection.History());
    mGeneration = generation;
    return true;
}

void Catalog::ShowFields(Connection& connection, Table& table) {
    if (!LacksFields(table)) return;
    // Where this fails, cursors have yet to learn where their fields come from: the next `Update` lets them ask again.
    std::uint64_t const generation = std::exchange(mGeneration, 0);
    ReadFields(connection, std::array{smart_ptr<Table>(&table)});
    mGeneration = generation;
}

void Catalog::ShowAllFields(Connection& connection) {
    if (mShowsAllFields) return;
    ReadFields(connection, tables.Where(LacksFields));
    mShowsAllFields = true;
}

void Catalog::ShowLinks(Connection& connection) {
    if (mShowsLinks) return;
    ReadLinks(connection);
    mShowsLinks = true;
}

void Catalog::NoticeOtherConnections(Connection& connection) {
    // SQLite would not let a transaction that has read wait for other writers.
    if (!connection.HasYetToRead() && !connection.HasSchemaVersion(mVersion)) mGeneration = 0;
}

smart_ptr<KeyValueStore> Catalog::Add(Connection& connection, StoreDefinition definition, bool temporary) {
    smart_ptr<KeyValueStore> store = stores.Make(mDatabase, NewId(temporary), definition.name);
    store->Redefine(std::move(definition));
    std::vector<smart_ptr<KeyValueStore>> listed = stores.Holding();
    // As they are read: the temporary ones come last.
    auto const isTemporary = [](auto const& one) { return one->get_IsTemporary(); };
    listed.insert(temporary ? listed.end() : std::ranges::find_if(listed, isTemporary), store);
    stores.Replace(listed, mDatabase.Moment());
    SkipReading(connection, temporary);
    return store;
}

void Catalog::RaiseVersion(Connection& connection, bool temporary) {
    connection.History().NoteShownChange();
    // Others see all changes of a transaction at once, so it raises the version once, and again after a ROLLBACK TO.
    if (connection.History().HasBegunBy(mRaised[temporary])) return;
    connection.RaiseSchemaVersion(temporary ? "temp" : "main");
    SkipReading(connection, temporary);
    mRaised[temporary] = mDatabase.Moment();
}

void Catalog::SkipReading(Connection& connection, bool temporary) {
    if (!temporary) mVersion = connection.Integer("PRAGMA schema_version");
    mGeneration = connection.History().SchemaGeneration();
}

void Catalog::Clear() {
    tables.Clear();
    links.Clear();
    stores.Clear();
    types.Clear();
    mGeneration = 0;
    mRaised = {};
    mLastId = 0;
}

void Catalog::Sweep(TransactionHistory const& history) {
    for (Table& table : tables.All()) table.SweepFields(history);
    tables.Sweep(history);
    links.Sweep(history);
    stores.Sweep(history);
    types.Sweep(history);
    mIsSweepDue = history.InTransaction();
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
            bool const showsFields = known.isRead || mShowsAllFields;
            // What could not be read may have been mended since.
            if (table->Name() != name || known.definition != definition || (showsFields && known.columns.empty())) {
                TableShape shape{.schema = schema, .name = std::string(name), .definition = std::string(definition)};
                // A virtual table cannot be copied.
                if (showsFields || shape.IsVirtual()) shape.Read(connection);
                table->Reshape(std::move(shape), connection.History());
            }
            found.push_back(std::move(table));
        });
    }
    // Without links, until those are read.
    tables.Replace(found, mDatabase.Moment());
}

void Catalog::ReadLinks(Connection& connection) {
    ReadFields(connection, tables.Where([](Table const& table) {
        return LacksFields(table) && table.Shape().MayHaveForeignKeys();
    }));
    std::map<std::string, Table*, NameOrder> tablesByName;
    for (Table& table : tables.All()) tablesByName.emplace(table.Shape().Sql(), &table);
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
            Table* const parent = place->second;
            ShowFields(connection, *parent);
            LinkDefinition definition{parent->get_Id(), child.get_Id(), key};
            if (key.parentColumns.empty()) definition.key.parentColumns = parent->Shape().primaryKey;
            if (definition.key.parentColumns.size() != key.columns.size()) continue;

            std::string name = LinkName(shape, key, taken);
            auto const old = known.find(name);
            bool const isKnown = old != known.end() && old->second->get_IsTemporary() == child.get_IsTemporary();
            smart_ptr<Link> link = isKnown ? old->second : nullptr;
            if (!link) link = links.Make(mDatabase, NewId(child.get_IsTemporary()), std::move(name));
            link->Redefine(std::move(definition));
            found.push_back(link);
        }
    }
    links.Replace(found, mDatabase.Moment());

    std::map<int, std::vector<smart_ptr<Link>>> linksOfTables;
    for (auto const& link : found) {
        for (int const table : link->TableIds()) linksOfTables[table].push_back(link);
    }
    for (Table& table : tables.All()) {
        if (auto const own = linksOfTables.find(table.get_Id()); own != linksOfTables.end())
            table.SetLinks(own->second);
    }
}

void Catalog::ReadStores(Connection& connection) {
    std::vector<smart_ptr<KeyValueStore>> found;
    for (std::string const schema : kSchemas) {
        std::map<std::string, KeyValueStore*, NameOrder> known;
        for (KeyValueStore& store : stores.All()) {
            if (store.get_IsTemporary() == (schema == "temp")) known.emplace(store.Name(), &store);
        }
        for (StoreDefinition& definition : KeyValueStore::ReadAll(connection, schema)) {
            auto const old = known.find(definition.name);
            smart_ptr<KeyValueStore> store = old != known.end() ? old->second : nullptr;
            if (!store) store = stores.Make(mDatabase, NewId(schema == "temp"), definition.name);
            // Another store may have taken the place of one whose name differs only in case.
            store->SetName(definition.name);
            store->Redefine(std::move(definition));
            found.push_back(store);
        }
    }
    stores.Replace(found, mDatabase.Moment());
}

void Catalog::ReadTypes(Connection& connection) {
    std::vector<smart_ptr<Type>> found;
    for (TypeDefinition& definition : Type::ReadAll(connection)) {
        smart_ptr<Type> type = types.FindIf([&](Type const& known) { return known.get_Id() == definition.id; });
        if (!type) type = types.Make(mDatabase, definition.id);
        type->Redefine(std::move(definition));
        found.push_back(type);
    }
    types.Replace(found, mDatabase.Moment());
}

}  // namespace kestrimor::engine
