#include "hosts/engine/records/Table.h"

#include <algorithm>

#include "QMX/publ/Properties/I_Property.h"
#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "QMX/publ/Values/TypeNames.h"
#include "hosts/engine/database/AlterTable.h"
#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/database/Dump.h"
#include "hosts/engine/database/HiddenNames.h"
#include "hosts/engine/records/TableField.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

struct ColumnType {
    char const* declared;
    /// What the records that are there already get in a new column that takes no NULL.
    char const* blank;
};

ColumnType ColumnTypeFor(unsigned type) {
    if (type >= kTypeBoolean && type <= kTypeULLong) return {"INTEGER", "0"};
    switch (type) {
        case kTypeRecID:
        case kTypeOID: return {"INTEGER", "0"};
        case kTypeFloat:
        case kTypeDouble:
        case kTypeMoney: return {"REAL", "0.0"};
        case kTypeDate:
        case kTypeTime:
        case kTypeDateTime:
        case kTypeString:
        case kTypeVarChar:
        case kTypeText:
        case kTypeJSON: return {"TEXT", "''"};
        case kTypeFixedBinary:
        case kTypeVarBinary:
        case kTypeBLOB:
        case kTypePicture:
        case kTypeSound:
        case kTypeMovie:
        case kTypeJSONB: return {"BLOB", "X''"};
        case kTypeVariant: return {"", "0"};
        default: Refuse("fields of type " + Utf8(TypeCode2String(type)));
    }
}

std::string ColumnDefinition(std::string const& name, unsigned type, unsigned short flags,
                             I_PropertyContainer const* properties) {
    auto const [declared, blank] = ColumnTypeFor(type);
    std::string const definition = Quoted(name) + ' ' + declared;
    if (auto const method = properties ? properties->get_Property("METHOD_TEXT"_u) : nullptr)
        return definition + " AS (" + Utf8(method->get_String()) + ")";
    return flags & kField_Nullable ? definition : definition + " NOT NULL DEFAULT " + blank;
}

}  // namespace

smart_ptr<Table> Table::Make(Database& database, std::string const& name, bool temporary) {
    std::string const schema = temporary ? "temp" : "main";
    smart_ptr<Table> table;
    database.Modify(schema, [&](Connection& connection) {
        if (database.Schema().tables.Named(name)) Fail("table " + Quoted(name) + " already exists");
        connection.Execute("CREATE TABLE " + schema + '.' + Quoted(CheckedName(name)) + " (" + kPlaceholderColumn +
                           ")");
        Catalog& catalog = database.Schema();
        table = catalog.tables.Named(name);
        catalog.ShowFields(connection, *table);
    });
    return table;
}

std::string Table::CheckedName(std::string name) {
    if (name.empty() || IsHidden(name)) Fail("the name " + Quoted(name) + " cannot be used");
    return name;
}

Table::Table(Database& database, int id) : Records(database, id) {}

Lock Table::LockedWithLinks() const {
    Lock lock = mDatabase.Locked();
    mDatabase.SchemaWithLinks();
    return lock;
}

Lock Table::LockedAndCurrent() const {
    Lock lock = mDatabase.Locked();
    mDatabase.LatestSchema();
    return lock;
}

bool Table::Is(std::string_view schema, std::string_view name) const {
    return mShape.schema == schema && SameName(Name(), name);
}

void Table::Reshape(TableShape shape, TransactionHistory const& history) {
    // Where this fails half-way, some fields have changed already: the next reading then does it again.
    if (mShape.isRead) mShape.definition.clear();
    std::vector<smart_ptr<engine::Field>> fields;
    for (Column const& column : shape.columns) {
        if (column.name == kPlaceholderColumn) continue;
        smart_ptr<engine::Field> field = mFields.Named(column.name);
        if (!field && history.HasUncommittedSchema()) {
            // A transaction may replace a column in several commands. Whoever holds its field goes on with the new one.
            auto const isReplaced = [&](engine::Field const& known) {
                if (!SameName(known.Name(), column.name) && !known.HasLost(column.name)) return false;
                if (known.IsListed()) return !shape.FindColumn(known.Name());
                return std::count(fields.begin(), fields.end(), &known) == 0;
            };
            field = mFields.FindIf(isReplaced);
            if (!field) field = mFields.FindFormer(isReplaced);
            if (field) field->SetName(column.name);
        }
        if (field)
            field->Redefine(column);
        else
            field = mFields.Make<TableField>(mDatabase, *this, ++mLastFieldId, column);
        fields.push_back(field);
    }
    // Before they are read, it is unknown which there are.
    mFields.Replace(fields, shape.isRead ? history.Moment() : 0);
    mKnownCommands = {};
    SetName(shape.name);
    mShape = std::move(shape);
}

void Table::UndoFields(std::uint64_t since) {
    // The next reading then compares them with the file.
    if (mFields.Undo(since)) mShape.definition.clear();
}

void Table::SweepFields(TransactionHistory const& history) {
    // An edit of a field that is gone has to be reported first.
    if (std::ranges::none_of(mFields.Former(), &engine::Field::get_IsDirty)) mFields.Sweep(history);
}

void Table::SetListed(bool listed) {
    Records::SetListed(listed);
    if (!listed) mLinks.Assign({});
}

bool Table::Owns(KeyValueStore const& store) const {
    // A temporary table may hide a stored one of its name, and has only temporary stores.
    return IsListed() && store.BelongsTo(kKeyValue_ForTable, Name()) && (store.get_IsTemporary() || !get_IsTemporary());
}

void Table::DropStores() {
    auto const& stores = mDatabase.Schema().stores;
    if (stores.Count() == 0) return;
    auto const isOwn = [this](KeyValueStore const& store) { return Owns(store); };
    for (auto const& store : stores.Where(isOwn)) store->ThrowOut();
    Lock const lock = LockedWithLinks();
    for (auto const& link : mLinks.Holding()) {
        if (link->get_Owner() == this) link->DropStores();
    }
}

void Table::Drop() {
    Modify([&](Connection& connection) {
        DropStores();
        connection.Execute("DROP TABLE " + mShape.Sql());
    });
}

void Table::put_Name(String const& name) {
    std::string const newName = CheckedName(Utf8(name));
    Modify([&](Connection& connection) {
        if (newName == Name()) return;
        KeyValueStore::FollowTable(connection, {mShape.schema, mShape.name}, newName);
        connection.Execute("ALTER TABLE " + mShape.Sql() + " RENAME TO " + Quoted(newName));
        SetName(newName);
    });
}

unsigned long long Table::get_Size() const {
    Access const connection = Use();
    return SizeOfTable(*connection, mShape.schema, mShape.name);
}

smart_ptr<I_Field> Table::CreateField(String const& name, unsigned type, unsigned short flags,
                                      smart_ptr<I_PropertyContainer> properties) {
    std::string const columnName = CheckedName(Utf8(name));
    smart_ptr<engine::Field> field;
    Modify([&](Connection& connection) {
        AlterTable(connection, {mShape.schema, mShape.name},
                   "ALTER TABLE " + mShape.Sql() + " ADD COLUMN " +
                       ColumnDefinition(columnName, type, flags, properties.get()));
        mDatabase.Schema();
        field = mFields.Named(columnName);
    });
    return field;
}

void Table::DropField(smart_ptr<I_Field> field) {
    Modify([&](Connection& connection) {
        auto* const own = static_cast<TableField*>(mFields.Own(field.get()));
        if (!own) Fail("the field does not belong to " + Name());

        std::string const alter = "ALTER TABLE " + mShape.Sql();
        auto const isOtherStored = [&](Column const& column) {
            return !column.isGenerated && column.name != own->Name();
        };
        bool const needsPlaceholder = std::ranges::none_of(mShape.columns, isOtherStored);
        own->DropIndexes(false);
        // A STRICT table takes no column without a type.
        if (needsPlaceholder) connection.Execute(alter + " ADD COLUMN " + kPlaceholderColumn + " INT");
        AlterTable(connection, {mShape.schema, mShape.name}, alter + " DROP COLUMN " + Quoted(own->Name()));
    });
}

unsigned short Table::get_LinkCount() const {
    Lock const lock = LockedWithLinks();
    return static_cast<unsigned short>(mLinks.Count());
}

smart_ptr<I_Link> Table::Link(unsigned short position) {
    Lock const lock = LockedWithLinks();
    return mLinks.At(position);
}

smart_ptr<I_Link> Table::Link(String const& name) {
    Lock const lock = LockedWithLinks();
    return mLinks.Named(Utf8(name));
}

ArrayOfLinks const* Table::get_Links() {
    Lock const lock = LockedWithLinks();
    return mLinks.Lent();
}

unsigned Table::get_KeyValueCount() const {
    Lock const lock = LockedAndCurrent();
    auto const isOwn = [this](KeyValueStore const& store) { return Owns(store); };
    return static_cast<unsigned>(std::ranges::count_if(mDatabase.Schema().stores.All(), isOwn));
}

smart_ptr<I_KeyValue> Table::KeyValue(unsigned position) {
    Lock const lock = LockedAndCurrent();
    return mDatabase.Schema().stores.FindIf([&](KeyValueStore const& store) { return Owns(store) && --position == 0; });
}

smart_ptr<I_KeyValue> Table::KeyValue(String const& name) {
    Lock const lock = LockedAndCurrent();
    return mDatabase.Schema().stores.FindIf(
        [&, wanted = Utf8(name)](KeyValueStore const& store) { return SameName(store.Name(), wanted) && Owns(store); });
}

smart_ptr<I_KeyValue> Table::KeyValueByID(int id) {
    Lock const lock = LockedAndCurrent();
    return mDatabase.Schema().stores.FindIf(
        [&](KeyValueStore const& store) { return store.get_Id() == id && Owns(store); });
}

smart_ptr<I_KeyValue> Table::CreateKeyValue(String const& name, unsigned long long options) {
    Access const connection = Use();
    if (get_IsTemporary()) options |= fKeyValue_Temporary;
    return KeyValueStore::Make(mDatabase,
                               {.name = Utf8(name), .options = options, .owner = {kKeyValue_ForTable, Name()}});
}

void Table::DropKeyValue(smart_ptr<I_KeyValue> store) {
    mDatabase.Modify(store && store->get_IsTemporary() ? "temp" : "main", [&](Connection&) {
        KeyValueStore const* const own = mDatabase.Schema().stores.Own(store.get());
        if (!own || !Owns(*own)) Fail("the key-value store does not belong to " + Name());
        store->ThrowOut();
    });
}

void Table::Compact() {
    Access const connection = Use();
    // SQLite does not compact what is temporary.
    if (!get_IsTemporary()) mDatabase.compact();
}

bool Table::Diagnose(smart_ptr<I_OStream> report, EVerboseLevel level) {
    return mDatabase.Check(Use(), Name(), report.get(), level);
}

void Table::Reindex() {
    Access const connection = Use();
    connection->Execute("REINDEX " + mShape.Sql());
}

void Table::Dump(smart_ptr<I_Location> location, unsigned char type, EDumpData data, bool, OS_Type osType,
                 char const* encoding) {
    Access const connection = Use();
    WriteDumpFile({mDatabase.PathForDump(location.get()), type, encoding, Name()}, osType,
                  [&](CommandSink const& sink) {
                      Reading const reading(*this);
                      DumpTable(*reading, mShape, data, sink);
                  });
}

void Table::LoadDump(smart_ptr<I_Location> dumpLocation, unsigned char type, char const* encoding) {
    Modify([&](Connection& connection) {
        DumpFile const file{PathOf(dumpLocation.get()), type, encoding, Name()};
        LoadTable(connection, mShape, [&](CommandSink const& sink) { ReadDumpFile(file, sink); });
    });
}

}  // namespace kestrimor::engine
