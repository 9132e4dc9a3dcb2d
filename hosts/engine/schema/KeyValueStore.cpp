#include "hosts/engine/schema/KeyValueStore.h"

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "QMX/publ/Values/Containers/I_ValueArray.h"
#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/Containers/Value_Compound.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/database/HiddenNames.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

constexpr char kWhereKey[] = " WHERE key_type = ?1 AND key = ?2";

std::string StoresTable(std::string const& schema) { return schema + '.' + kStoresTable; }

smart_ptr<I_Value> Converted(smart_ptr<I_Value> const& member, unsigned type) {
    if (member->get_Type() == type || member->get_IsNull()) return member;
    try {
        smart_ptr<I_Value> converted = get_Convertor(member->get_Type(), type) ? ConvertValue(*member, type) : nullptr;
        // Two different keys must not become one: a text that is no number would be 0.
        if (converted && CellOf(ConvertValue(*converted, member->get_Type()).get()) == CellOf(member.get()))
            return converted;
    } catch (xValueError const&) {
        // A text that is no date.
    }
    Fail("the key does not fit the store's key structure");
}

/// What a compound or a script's tuple holds, or else the key itself. A store's only part may be an array.
smart_ptr<ArrayOfValues> PartsOf(smart_ptr<I_Value> const& key, bool isOnePart) {
    if (auto const* compound = query<I_ValueCompound>(key)) return compound->get_SubValues();
    auto parts = make_smart<ArrayOfValues>();
    auto const* tuple = isOnePart ? nullptr : query<I_ValueArray>(key);
    if (!tuple) parts->AddItem(key);
    for (unsigned position = 1; tuple && position <= tuple->get_DimSize(); ++position) {
        smart_ptr<I_Value> const item = tuple->get_ValueAt(position);
        auto const* variant = query<I_ValueVariant>(item);
        parts->AddItem(variant && !item->get_IsNull() ? variant->get_VariantValue() : item);
    }
    return parts;
}

smart_ptr<I_Value> Shaped(smart_ptr<I_Value> const& key, std::vector<unsigned> const& structure) {
    if (structure.empty()) return key;
    smart_ptr<ArrayOfValues> const parts = PartsOf(key, structure.size() == 1);
    if (parts->get_Count() != structure.size()) Fail("the key does not fit the store's key structure");

    auto members = make_smart<ArrayOfValues>();
    for (unsigned position = 1; unsigned const type : structure)
        members->AddItem(Converted(parts->ItemAt(position++), type));
    return structure.size() == 1 ? members->ItemAt(1) : MakeFilledCompound(members);
}

/// Whether a part of the key is NULL.
bool HasGap(I_Value const& key) {
    auto const* array = query<I_ValueArray>(&key);
    for (unsigned position = array ? array->get_DimSize() : 0; position > 0; --position)
        if (HasGap(*array->get_ValueAt(position))) return true;
    return key.get_IsNull();
}

}  // namespace

smart_ptr<KeyValueStore> KeyValueStore::Make(Database& database, StoreDefinition const& definition) {
    if (definition.name.empty()) Fail("a key-value store needs a name");
    constexpr unsigned long long kOptions = fKeyValue_Compressed | fKeyValue_Temporary | fKeyValue_RAM;
    if (definition.options & ~kOptions) Fail("a key-value store has no such option");
    StoreOwner const& owner = definition.owner;
    for (unsigned const type : definition.keyStructure) NewValue(type);

    std::string const schema = definition.options & (fKeyValue_Temporary | fKeyValue_RAM) ? "temp" : "main";
    auto const decimal = [](unsigned type) { return std::to_string(type); };
    smart_ptr<KeyValueStore> store;
    database.Modify(schema, [&](Connection& connection) {
        Catalog& catalog = database.Schema();
        if (catalog.stores.Named(definition.name))
            Fail("key-value store " + Quoted(definition.name) + " already exists");
        if ((owner.kind == kKeyValue_ForTable && !catalog.tables.Named(owner.name)) ||
            (owner.kind == kKeyValue_ForLink && !catalog.links.Named(owner.name)))
            Fail(owner.name + " was dropped");
        connection.Execute("CREATE TABLE IF NOT EXISTS " + StoresTable(schema) +
                           " (name TEXT, options INTEGER, key_structure TEXT, owner_kind INTEGER, owner TEXT)");
        connection.KeepingLastInsertedRowid([&] {
            connection.Execute(
                "INSERT INTO " + StoresTable(schema) + " VALUES (?, ?, ?, ?, ?)",
                {definition.name, static_cast<std::int64_t>(definition.options),
                 '[' + Joined(definition.keyStructure, ",", decimal) + ']', std::int64_t{owner.kind}, owner.name});
        });
        connection.Execute(
            "CREATE TABLE " + schema + '.' + Quoted(kPairsTablePrefix + definition.name) +
            " (key_type INTEGER, key, value_type INTEGER, value, PRIMARY KEY (key_type, key)) WITHOUT ROWID");
        store = catalog.Add(connection, definition, schema == "temp");
    });
    return store;
}

std::vector<StoreDefinition> KeyValueStore::ReadAll(Connection& connection, std::string const& schema) {
    std::vector<StoreDefinition> definitions;
    if (!HasTable(connection, schema, kStoresTable)) return definitions;
    for (Row const& row :
         connection.Rows("SELECT name, options, key_structure, owner_kind, owner FROM " + StoresTable(schema))) {
        StoreDefinition definition{.name = TextOf(row[0]),
                                   .options = static_cast<unsigned long long>(IntegerOf(row[1])),
                                   .owner = {static_cast<EKeyValueKind>(IntegerOf(row[3])), TextOf(row[4])}};
        for (Row const& type : connection.Rows("SELECT value FROM json_each(?)", {row[2]}))
            definition.keyStructure.push_back(static_cast<unsigned>(IntegerOf(type[0])));
        definitions.push_back(std::move(definition));
    }
    return definitions;
}

bool KeyValueStore::BelongsTo(EKeyValueKind ownerKind, std::string_view owner) const {
    return mDefinition.owner.kind == ownerKind && SameName(mDefinition.owner.name, owner);
}

void KeyValueStore::FollowTable(Connection& connection, TableName const& table, std::string const& newName) {
    std::vector<std::string> schemas{table.schema};
    // A table of "main" can have temporary stores too.
    if (table.schema == "main") schemas.emplace_back("temp");
    for (std::string const& schema : schemas) {
        if (!HasTable(connection, schema, kStoresTable)) continue;
        connection.Execute(
            "UPDATE " + StoresTable(schema) + " SET owner = ? WHERE owner_kind = ? AND owner = ? COLLATE NOCASE",
            {newName, std::int64_t{kKeyValue_ForTable}, table.name});
    }
}

std::string KeyValueStore::PairsTable() const { return Schema() + '.' + Quoted(kPairsTablePrefix + Name()); }

std::uint64_t KeyValueStore::get_Size() const {
    return SizeOfTable(*UseLatest(), Schema(), kPairsTablePrefix + Name());
}

void KeyValueStore::ThrowOut() {
    Modify([&](Connection& connection) {
        connection.Execute("DELETE FROM " + StoresTable(Schema()) + " WHERE name = ?", {Name()});
        connection.Execute("DROP TABLE " + PairsTable());
    });
}

EKeyValueKind KeyValueStore::get_Kind() const {
    Lock const lock = mDatabase.Locked();
    return mDefinition.keyStructure.empty() ? mDefinition.owner.kind : kKeyValue_WithKey;
}

bool KeyValueStore::get_Compressed() const {
    Lock const lock = mDatabase.Locked();
    return mDefinition.options & fKeyValue_Compressed;
}

void KeyValueStore::put_Compressed(bool compressed) {
    Modify([&](Connection& connection) {
        unsigned long long const bit = fKeyValue_Compressed;
        unsigned long long const options = compressed ? mDefinition.options | bit : mDefinition.options & ~bit;
        connection.Execute("UPDATE " + StoresTable(Schema()) + " SET options = ? WHERE name = ?",
                           {static_cast<std::int64_t>(options), Name()});
        mDatabase.Schema().RaiseVersion(connection, get_IsTemporary());
        mDefinition.options = options;
    });
}

unsigned long long KeyValueStore::get_PairCount() const {
    return UseLatest()->Integer("SELECT count(*) FROM " + PairsTable());
}

smart_ptr<ArrayOfSimples<unsigned>> KeyValueStore::get_KeyStructure() const {
    Lock const lock = mDatabase.Locked();
    auto structure = make_smart<ArrayOfSimples<unsigned>>();
    for (unsigned const type : mDefinition.keyStructure) structure->AddItem(type);
    return structure;
}

smart_ptr<I_Value> KeyValueStore::MakeNewKeyByStructure() const {
    auto members = make_smart<ArrayOfValues>();
    // A String has a fixed room, and would cut a long key.
    for (auto const structure = get_KeyStructure(); unsigned const type : *structure)
        members->AddItem(NewValue(type == kTypeString || type == kTypeVarChar ? kTypeText : type));
    if (members->IsEmpty()) return NewValue(kTypeText);
    return members->get_Count() == 1 ? members->ItemAt(1) : CreateValueCompound(members);
}

smart_ptr<I_Value> KeyValueStore::TextKey(String const& text) {
    smart_ptr<I_Value> key = NewValue(kTypeText);
    key->put_String(text.begin(), text.end());
    return key;
}

Row KeyValueStore::KeyCells(smart_ptr<I_Value> const& key) const {
    if (!key) Fail("a key cannot be NULL");
    auto [type, cell] = PackKey(*Shaped(key, mDefinition.keyStructure));
    return {std::int64_t{type}, std::move(cell)};
}

smart_ptr<I_Value> KeyValueStore::Get(smart_ptr<I_Value> key) {
    Access const connection = UseLatest();
    Row pair = connection->FirstRow("SELECT value_type, value FROM " + PairsTable() + kWhereKey, KeyCells(key));
    return pair.empty() ? nullptr : Unpack({static_cast<unsigned>(IntegerOf(pair[0])), std::move(pair[1])});
}

bool KeyValueStore::Write(std::string const& head, char const* tail, smart_ptr<I_Value> const& key,
                          smart_ptr<I_Value> const& value) {
    Access const connection = UseLatest();
    Row cells = KeyCells(key);
    // A file may hold pairs with such keys, so these can still be read and deleted.
    if (!mDefinition.keyStructure.empty() && HasGap(*key)) Fail("a part of a key cannot be NULL");
    TypedCell packed = value ? Pack(*value) : TypedCell{kTypeBoolean, Null()};
    cells.emplace_back(std::int64_t{packed.type});
    cells.push_back(std::move(packed.cell));
    return connection->Execute(head + PairsTable() + tail, cells) != 0;
}

void KeyValueStore::Insert(smart_ptr<I_Value> key, smart_ptr<I_Value> value) {
    if (!Write("INSERT OR IGNORE INTO ", " VALUES (?, ?, ?, ?)", key, value)) Fail(Name() + " has this key already");
}

void KeyValueStore::Update(smart_ptr<I_Value> key, smart_ptr<I_Value> value) {
    if (!Write("UPDATE ", " SET value_type = ?3, value = ?4 WHERE key_type = ?1 AND key = ?2", key, value))
        Fail(Name() + " has no such key");
}

void KeyValueStore::Upsert(smart_ptr<I_Value> key, smart_ptr<I_Value> value) {
    Write("INSERT OR REPLACE INTO ", " VALUES (?, ?, ?, ?)", key, value);
}

bool KeyValueStore::Delete(smart_ptr<I_Value> key) {
    Access const connection = UseLatest();
    return connection->Execute("DELETE FROM " + PairsTable() + kWhereKey, KeyCells(key)) != 0;
}

bool KeyValueStore::Diagnose(smart_ptr<I_OStream> report, EVerboseLevel level) {
    return mDatabase.Check(UseLatest(), kPairsTablePrefix + Name(), report.get(), level);
}

}  // namespace kestrimor::engine
