#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Values/TypeNames.h"
#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/database/Database.h"
#include "hosts/engine/records/Cursor.h"
#include "hosts/engine/sqlite/Failures.h"
#include "qmx_engine_interfaces/opaque_interfaces.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

template <class Interface, class Object>
Object& OwnMember(MemberList<Interface, Object> const& list, smart_ptr<Interface> const& candidate) {
    Object* const member = list.Own(candidate.get());
    if (!member) Fail("the object does not belong to this database");
    return *member;
}

std::vector<unsigned> TypesNamedIn(String const& list) {
    std::vector<unsigned> types;
    if (list.isEmpty()) return types;
    for (int start = 0, comma = 0; comma >= 0; start = comma + 1) {
        comma = list.find(',', start);
        String name = list.mid(start, comma < 0 ? -1 : comma - start);
        types.push_back(String2Type(name.trim()));
        if (types.back() == kTypeEmpty) Fail("no such type: " + Utf8(name));
    }
    return types;
}

}  // namespace

Catalog& Database::Schema() const {
    if (mIsOpen && mCatalog->Update(*mConnection)) {
        for (auto const& cursor : CursorsWithoutOrigins()) cursor->FindOrigins(*mCatalog, *mConnection);
    }
    return *mCatalog;
}

Catalog* Database::KnownSchema() const {
    return mIsOpen && mCatalog->IsCurrent(*mConnection) ? mCatalog.get() : nullptr;
}

Catalog& Database::LatestSchema() const {
    if (mIsOpen) mCatalog->NoticeOtherConnections(*mConnection);
    return Schema();
}

Catalog& Database::SchemaWithLinks() const {
    Catalog& catalog = LatestSchema();
    if (mIsOpen) catalog.ShowLinks(*mConnection);
    return catalog;
}

void Database::Modify(std::string const& schema, std::function<void(Connection&)> const& work) {
    Access const connection = Use();
    // Work on "temp" leaves "main" unlocked, and so sees no changes there.
    if (schema == "temp") LatestSchema();
    connection->AtomicallyWriting(schema, [&] {
        LatestSchema();
        work(*connection);
    });
}

Lock Database::LockedToList() const {
    Lock lock = Locked();
    if (!mIsOpen && isExists()) Fail("the database is not open");
    return lock;
}

unsigned Database::indexCount() const {
    return static_cast<unsigned>(Number("SELECT count(*) FROM sqlite_schema WHERE type = 'index'"));
}

unsigned Database::keyValueCount() const {
    Lock const lock = LockedToList();
    return LatestSchema().stores.Count();
}

unsigned Database::linkCount() const {
    Lock const lock = LockedToList();
    return SchemaWithLinks().links.Count();
}

unsigned Database::tableCount() const {
    Lock const lock = LockedToList();
    return LatestSchema().tables.Count();
}

unsigned Database::typeCount() const {
    Lock const lock = LockedToList();
    return LatestSchema().types.Count();
}

ArrayOfIndexStyles const* Database::indexStyles() {
    static Eternal<ArrayOfIndexStyles> const none(0);
    return &*none;
}

smart_ptr<I_KeyValue> Database::keyValue(String const& name) {
    Lock const lock = Locked();
    return LatestSchema().stores.Named(Utf8(name));
}

ArrayOfKeyValues const* Database::keyValues() {
    Lock const lock = LockedToList();
    return LatestSchema().stores.Lent();
}

smart_ptr<I_Link> Database::link(String const& name) {
    Lock const lock = Locked();
    return SchemaWithLinks().links.Named(Utf8(name));
}

ArrayOfLinks const* Database::links() {
    Lock const lock = LockedToList();
    return SchemaWithLinks().links.Lent();
}

smart_ptr<I_Table> Database::table(String const& name) {
    Lock const lock = Locked();
    Table* const table = LatestSchema().tables.Named(Utf8(name));
    if (table) mCatalog->ShowFields(*mConnection, *table);
    return table;
}

ArrayOfTables const* Database::tables() {
    Lock const lock = LockedToList();
    Catalog& catalog = LatestSchema();
    if (mIsOpen) catalog.ShowAllFields(*mConnection);
    return catalog.tables.Lent();
}

smart_ptr<I_Type> Database::type(String const& name) {
    Lock const lock = Locked();
    return LatestSchema().types.Named(Utf8(name));
}

ArrayOfTypes const* Database::types() {
    Lock const lock = LockedToList();
    return LatestSchema().types.Lent();
}

smart_ptr<I_KeyValue> Database::createKeyValue(String const& name, unsigned long long options) {
    return KeyValueStore::Make(*this, {.name = Utf8(name), .options = options});
}

smart_ptr<I_KeyValue> Database::createKeyValue(String const& name, smart_ptr<ArrayOfSimples<unsigned>> keyStructure,
                                               unsigned long long options) {
    StoreDefinition definition{.name = Utf8(name), .options = options};
    if (keyStructure) definition.keyStructure.assign(keyStructure->begin(), keyStructure->end());
    return KeyValueStore::Make(*this, definition);
}

smart_ptr<I_KeyValue> Database::createKeyValue(String const& name, String const& keyStructure,
                                               unsigned long long options) {
    return KeyValueStore::Make(*this,
                               {.name = Utf8(name), .options = options, .keyStructure = TypesNamedIn(keyStructure)});
}

void Database::dropKeyValue(smart_ptr<I_KeyValue> store) {
    Lock const lock = Locked();
    OwnMember(LatestSchema().stores, store).ThrowOut();
}

void Database::dropLink(smart_ptr<I_Link> link) {
    Lock const lock = Locked();
    OwnMember(SchemaWithLinks().links, link).ThrowOut();
}

smart_ptr<I_Table> Database::createTable(String const& name, ETableKind kind, EStorageType storage, unsigned) {
    if (kind == kTblSystem) Refuse("creating system tables");
    if (kind < kTblPermanent || kind > kTblResultTable) Fail("no such kind of table: " + std::to_string(kind));
    return Table::Make(*this, Utf8(name), kind != kTblPermanent || (storage == kStorage_RAM && !mInMemory));
}

void Database::dropTable(smart_ptr<I_Table> table) {
    Lock const lock = Locked();
    OwnMember(LatestSchema().tables, table).Drop();
}

smart_ptr<I_Type> Database::createType(String const& name, TYPE_CATEGORY category) {
    return Type::Make(*this, Utf8(name), category);
}

void Database::dropType(smart_ptr<I_Type> type) {
    Lock const lock = Locked();
    OwnMember(LatestSchema().types, type).Drop();
}

}  // namespace kestrimor::engine
