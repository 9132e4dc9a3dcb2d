/*
 * Answers what a link is and takes it apart, from a foreign key held as two table ids and the
 * key's definition. Both tables are looked up by id in the database's schema whenever they are
 * needed, so no table pointer is kept. Removing a link drops its key-value stores and then
 * rewrites the child's definition without the key. The stores are matched to their link by kind
 * and name.
 */
#include "hosts/engine/schema/Link.h"

#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "hosts/engine/database/AlterTable.h"
#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/sqlite/TableText.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

/// Deletion and update rules have the same numbers. SQL's NO ACTION restricts too, only later.
EOnDeletion RuleOf(std::string const& action) {
    if (action == "SET NULL") return kOnDelete_SetNull;
    if (action == "SET DEFAULT") return kOnDelete_Default;
    return action == "CASCADE" ? kOnDelete_Cascade : kOnDelete_Restrict;
}

}  // namespace

Table& Link::TableOn(Side side) const {
    int const id = side == Side::kParent ? mDefinition.parentId : mDefinition.childId;
    auto* const table = mDatabase.Schema().tables.FindIf([id](I_Table const& known) { return known.get_Id() == id; });
    if (!table) Fail("a table of the link " + Name() + " is gone");
    return *table;
}

// A branch other than 1 and 2 gives null, whereas a table that is gone from the schema makes
// `TableOn` fail.
smart_ptr<I_Table> Link::Table(unsigned branch) const {
    Access const connection = UseLatest();
    if (branch != 1 && branch != 2) return nullptr;
    return &TableOn(branch == 1 ? Side::kParent : Side::kChild);
}

// The order of the two does not matter. For a table that refers to itself, both arguments must be
// that table.
bool Link::IsBetween(TableArgument one, TableArgument other) const {
    smart_ptr<I_Table> const parent = Table(1);
    smart_ptr<I_Table> const child = Table(2);
    return (one == parent && other == child) || (one == child && other == parent);
}

EOnDeletion Link::get_OnDelete() const {
    Lock const lock = mDatabase.Locked();
    return RuleOf(mDefinition.key.onDelete);
}

EOnUpdate Link::get_OnUpdate() const {
    Lock const lock = mDatabase.Locked();
    return static_cast<EOnUpdate>(RuleOf(mDefinition.key.onUpdate));
}

void Link::ThrowOut() {
    Modify([&](Connection& connection) {
        DropStores();
        TableShape const& child = TableOn(Side::kChild).Shape();
        RewriteDefinition(connection, {child.schema, child.name},
                          TableText(child.definition).WithoutForeignKey(mDefinition.key.place));
    });
}

std::vector<smart_ptr<KeyValueStore>> Link::Stores() const {
    return mDatabase.Schema().stores.Where(
        [this](KeyValueStore const& store) { return store.BelongsTo(kKeyValue_ForLink, Name()); });
}

void Link::DropStores() {
    for (auto const& store : Stores()) store->ThrowOut();
}

unsigned Link::get_KeyValueCount() const {
    Access const connection = UseLatest();
    return static_cast<unsigned>(Stores().size());
}

smart_ptr<I_KeyValue> Link::KeyValue(String const& name) {
    Access const connection = UseLatest();
    KeyValueStore* const store = mDatabase.Schema().stores.Named(Utf8(name));
    // Store names are unique in the whole database, so the one found may be another owner's; it
    // then counts as absent.
    return store && store->BelongsTo(kKeyValue_ForLink, Name()) ? store : nullptr;
}

smart_ptr<I_KeyValue> Link::CreateKeyValue(String const& name, unsigned long long options) {
    Access const connection = UseLatest();
    // Stores made here for a temporary link are temporary too, whatever the caller's options say.
    if (get_IsTemporary()) options |= fKeyValue_Temporary;
    return KeyValueStore::Make(mDatabase,
                               {.name = Utf8(name), .options = options, .owner = {kKeyValue_ForLink, Name()}});
}

void Link::DropKeyValue(smart_ptr<I_KeyValue> store) {
    mDatabase.Modify(store && store->get_IsTemporary() ? "temp" : "main", [&](Connection&) {
        // Looking the name up again and comparing the objects turns away a store of another link.
        // A null store fails here too, so the choice of schema above has to allow for it.
        if (!store || KeyValue(store->get_Name()) != store) Fail("the key-value store does not belong to " + Name());
        store->ThrowOut();
    });
}

bool Link::Diagnose(smart_ptr<I_OStream> report, EVerboseLevel level) { return get_Owner()->Diagnose(report, level); }

}  // namespace kestrimor::engine
