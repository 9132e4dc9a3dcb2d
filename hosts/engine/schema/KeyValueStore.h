#pragma once

#include <vector>

#include "hosts/engine/database/SchemaObject.h"
#include "hosts/engine/values/TypedCell.h"
#include "qmx_engine_interfaces/I_KeyValue.h"

namespace kestrimor::engine {

/// The table or link that a store belongs to.
struct StoreOwner {
    /// `kKeyValue_Default` for a store of the database itself.
    qmx::EKeyValueKind kind = qmx::kKeyValue_Default;
    std::string name{};
};

struct StoreDefinition {
    std::string name;
    unsigned long long options = 0;
    std::vector<unsigned> keyStructure{};
    StoreOwner owner{};
};

/// A key-value store in a hidden table of its own. Its name is unique in the database, whoever owns it.
/// A text key is the same key as a text value; with a key structure, keys are converted to it.
class KeyValueStore final : public SchemaStorage<qmx::I_KeyValue> {
public:
    static smart_ptr<KeyValueStore> Make(Database& database, StoreDefinition const& definition);
    static std::vector<StoreDefinition> ReadAll(Connection& connection, std::string const& schema);
    /// Lets the stores of a table stay with it when it gets another name.
    static void FollowTable(Connection& connection, TableName const& table, std::string const& newName);

    KeyValueStore(Database& database, int id, std::string name) : SchemaStorage(database, id, std::move(name)) {}

    // For the engine's other objects, which hold the lock

    void Redefine(StoreDefinition definition) { mDefinition = std::move(definition); }
    bool BelongsTo(qmx::EKeyValueKind ownerKind, std::string_view owner) const;

    // I_Storage and I_KeyValue

    std::uint64_t get_Size() const override;
    void ThrowOut() override;

    qmx::EKeyValueKind get_Kind() const override;
    bool get_IsTemporary() const override { return get_Id() < 0; }
    /// The flag is kept, but nothing is compressed.
    bool get_Compressed() const override;
    void put_Compressed(bool compressed) override;
    unsigned long long get_PairCount() const override;
    smart_ptr<qmx::ArrayOfSimples<unsigned>> get_KeyStructure() const override;
    /// A compound, or a plain value for a structure of one member; a text without a structure.
    smart_ptr<I_Value> MakeNewKeyByStructure() const override;

    smart_ptr<I_Value> Get(smart_ptr<I_Value> key) override;
    smart_ptr<I_Value> Get(String const& key) override { return Get(TextKey(key)); }
    void Insert(smart_ptr<I_Value> key, smart_ptr<I_Value> value) override;
    void Insert(String const& key, smart_ptr<I_Value> value) override { Insert(TextKey(key), value); }
    /// Fails for an absent key.
    void Update(smart_ptr<I_Value> key, smart_ptr<I_Value> value) override;
    void Update(String const& key, smart_ptr<I_Value> value) override { Update(TextKey(key), value); }
    void Upsert(smart_ptr<I_Value> key, smart_ptr<I_Value> value) override;
    void Upsert(String const& key, smart_ptr<I_Value> value) override { Upsert(TextKey(key), value); }
    bool Delete(smart_ptr<I_Value> key) override;
    bool Delete(String const& key) override { return Delete(TextKey(key)); }

    bool Diagnose(smart_ptr<qmx::I_OStream> report, qmx::EVerboseLevel level) override;

private:
    static smart_ptr<I_Value> TextKey(String const& text);

    std::string Schema() const { return get_IsTemporary() ? "temp" : "main"; }
    std::string PairsTable() const;
    /// The parameters ?1 and ?2 of a command: the key's type and cell.
    Row KeyCells(smart_ptr<I_Value> const& key) const;
    /// Runs a command whose ?3 and ?4 are the value's type and cell, and tells whether it changed a pair.
    bool Write(std::string const& head, char const* tail, smart_ptr<I_Value> const& key,
               smart_ptr<I_Value> const& value);

    StoreDefinition mDefinition;
};

}  // namespace kestrimor::engine
