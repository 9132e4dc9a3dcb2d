/*
 * Keeps custom types and their enumerators as rows of two hidden tables, with a copy in memory for
 * the getters. `ReadAll` turns the rows into definitions, and `Redefine` puts such a definition
 * into a type. A change of one column goes through `Change`, which raises the schema version and
 * has the schema read again; `AddValue` updates the copy in memory by hand instead. Inheritance is
 * stored as the id of the base type, so base and derived types are found by searching the schema.
 */
#include "hosts/engine/schema/Type.h"

#include <algorithm>

#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/database/HiddenNames.h"

namespace kestrimor::engine {

using namespace qmx;
using namespace std::string_literals;

smart_ptr<Type> Type::Make(Database& database, std::string const& name, TYPE_CATEGORY category) {
    smart_ptr<Type> type;
    database.Modify("main", [&](Connection& connection) {
        // The name column ignores the case of ASCII letters, so Colour and colour cannot both
        // exist, and an empty name breaks the CHECK. Columns that the insertion below omits take
        // these defaults: a new type has no base, and room for 255 values.
        connection.Execute("CREATE TABLE IF NOT EXISTS "s + kTypesTable + R"( (
            id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT COLLATE NOCASE UNIQUE CHECK (name <> ''), category INTEGER,
            base INTEGER DEFAULT 0, instantiable INTEGER DEFAULT 1, final INTEGER DEFAULT 0,
            timestamp INTEGER DEFAULT 1, max_value INTEGER DEFAULT 255, default_value TEXT DEFAULT ''))");
        connection.Execute("CREATE TABLE IF NOT EXISTS "s + kEnumeratorsTable +
                           " (type INTEGER, value INTEGER, name TEXT, PRIMARY KEY (type, value)) WITHOUT ROWID");
        // A plain INSERT here would change what SQLite's last_insert_rowid() reports. `AddValue`
        // does without this, as its table is WITHOUT ROWID.
        connection.KeepingLastInsertedRowid([&] {
            connection.Execute("INSERT INTO "s + kTypesTable + " (name, category) VALUES (?, ?)",
                               {name, std::int64_t{category}});
        });
        // Without a new version the lookup below could miss the row just inserted.
        connection.RaiseSchemaVersion("main");
        type = database.Schema().types.Named(name);
    });
    return type;
}

std::vector<TypeDefinition> Type::ReadAll(Connection& connection) {
    std::vector<TypeDefinition> definitions;
    if (!HasTable(connection, "main", kTypesTable)) return definitions;
    for (Row const& row : connection.Rows(
             "SELECT id, name, category, base, instantiable, final, timestamp, max_value, default_value FROM "s +
             kTypesTable)) {
        TypeDefinition definition{.id = static_cast<int>(IntegerOf(row[0])),
                                  .name = TextOf(row[1]),
                                  .category = static_cast<TYPE_CATEGORY>(IntegerOf(row[2])),
                                  .baseId = static_cast<int>(IntegerOf(row[3])),
                                  .isInstantiable = IntegerOf(row[4]) != 0,
                                  .isFinal = IntegerOf(row[5]) != 0,
                                  .timestamp = static_cast<unsigned>(IntegerOf(row[6])),
                                  .maxValue = static_cast<unsigned short>(IntegerOf(row[7])),
                                  .defaultValue = TextOf(row[8]),
                                  .enumerators = {}};
        // The position in the list stands for the value, so the order matters: value 1 must be at
        // index 0.
        for (Row const& name :
             connection.Rows("SELECT name FROM "s + kEnumeratorsTable + " WHERE type = ? ORDER BY value", {row[0]}))
            definition.enumerators.push_back(TextOf(name[0]));
        definitions.push_back(std::move(definition));
    }
    return definitions;
}

void Type::Redefine(TypeDefinition definition) {
    SetName(definition.name);
    // Getters lend references to these strings, so they are replaced only when the text differs.
    // The comparisons need the old definition, which is why it is overwritten last.
    if (definition.defaultValue != mDefinition.defaultValue) mDefaultValue.Replace(FromUtf8(definition.defaultValue));
    if (definition.enumerators != mDefinition.enumerators) {
        mValueNames.clear();
        for (std::string const& name : definition.enumerators) mValueNames.push_back(FromUtf8(name));
    }
    mDefinition = std::move(definition);
}

void Type::Drop() {
    Modify([&](Connection& connection) {
        // Derived types would be left with the id of a base that is gone.
        if (!DerivedTypes().empty()) Fail("other types derive from " + Name());
        Row const id{std::int64_t{get_Id()}};
        connection.Execute("DELETE FROM "s + kEnumeratorsTable + " WHERE type = ?", id);
        connection.Execute("DELETE FROM "s + kTypesTable + " WHERE id = ?", id);
        connection.RaiseSchemaVersion("main");
    });
}

void Type::Change(char const* column, Cell value) {
    Modify([&](Connection& connection) {
        // The column becomes part of the SQL text, so it must be a fixed name, never a caller's
        // input. The timestamp grows in the same statement, from 1 to 2 at a new type's first
        // change.
        connection.Execute("UPDATE "s + kTypesTable + " SET " + column + " = ?, timestamp = timestamp + 1 WHERE id = ?",
                           {std::move(value), std::int64_t{get_Id()}});
        connection.RaiseSchemaVersion("main");
        // Called for its effect: the new version is read now, so that the getters see the change.
        mDatabase.Schema();
    });
}

void* Type::QueryInterface(unsigned id) const {
    if (id == kIID_Type_Enumerated && get_Category() != vcEnumeratedType) return nullptr;
    return SchemaObject::QueryInterface(id);
}

unsigned Type::get_MaxChars() const {
    Lock const lock = mDatabase.Locked();
    int longest = 0;
    for (String const& name : mValueNames) longest = std::max(longest, name.length());
    return static_cast<unsigned>(longest);
}

Type& Type::Sibling(smart_ptr<I_Type> const& type) const {
    Type* const sibling = mDatabase.Schema().types.Own(type.get());
    if (!sibling) Fail("the type does not belong to this database");
    return *sibling;
}

Type* Type::Base() const {
    // Base id 0 gives null, as SQLite numbers the rows of the table from 1.
    return mDatabase.Schema().types.FindIf([&](Type const& type) { return type.get_Id() == mDefinition.baseId; });
}

std::vector<smart_ptr<Type>> Type::DerivedTypes() const {
    Lock const lock = mDatabase.Locked();
    return mDatabase.Schema().types.Where([&](Type const& type) { return type.mDefinition.baseId == get_Id(); });
}

void Type::registerBaseType(smart_ptr<I_Type> base) {
    Modify([&](Connection&) {
        Type const& newBase = Sibling(base);
        if (newBase.get_IsFinal()) Fail(newBase.Name() + " is final");
        // Counted, because a damaged file may hold a circle already.
        unsigned steps = mDatabase.Schema().types.Count();
        // The walk starts at the new base. If C derives from B and B from A, giving A the base C
        // visits C, B and then A, where it fails. Among three types a sound chain has at most
        // three steps, so a fourth visit finds `steps` at 0 and fails too.
        for (Type const* ancestor = &newBase; ancestor; ancestor = ancestor->Base()) {
            if (ancestor == this || steps-- == 0) Fail("a type cannot derive from itself");
        }
        Change("base", std::int64_t{newBase.get_Id()});
    });
}

smart_ptr<I_Type> Type::get_BaseType() const {
    Lock const lock = mDatabase.Locked();
    return Base();
}

void Type::registerDerivedType(smart_ptr<I_Type> derived) {
    Access const connection = Use();
    // Left to the derived type, so the checks for a final base and a circle hold here too.
    Sibling(derived).registerBaseType(this);
}

void Type::unregisterDerivedType(smart_ptr<I_Type> derived) {
    Modify([&](Connection&) {
        Type& type = Sibling(derived);
        if (type.Base() != this) Fail(type.Name() + " does not derive from " + Name());
        type.Change("base", std::int64_t{0});
    });
}

unsigned short Type::get_DerivedTypeCount() const { return static_cast<unsigned short>(DerivedTypes().size()); }

smart_ptr<I_Type> Type::get_DerivedType(unsigned short index) const {
    auto const derived = DerivedTypes();
    return index < derived.size() ? derived[index] : nullptr;
}

void Type::put_MaxValue(unsigned short largest) {
    Modify([&](Connection&) {
        // With three names, 2 is refused and 3 accepted, which leaves no room for a fourth.
        if (largest < mValueNames.size()) Fail(Name() + " has more values than that");
        Change("max_value", std::int64_t{largest});
    });
}

void Type::AddValue(String const& name) {
    Modify([&](Connection& connection) {
        // Values start at 1, so 0 from `get_ValueByName` means that the name is still free.
        if (name.isEmpty() || get_ValueByName(name) != 0) Fail("an enumerator needs a name of its own");
        if (mValueNames.size() >= mDefinition.maxValue) Fail(Name() + " has no room for another value");

        std::string text = Utf8(name);
        std::int64_t const id = get_Id();
        connection.Execute("INSERT INTO "s + kEnumeratorsTable + " VALUES (?, ?, ?)",
                           {id, std::int64_t{std::ssize(mValueNames) + 1}, text});
        connection.Execute("UPDATE "s + kTypesTable + " SET timestamp = timestamp + 1 WHERE id = ?", {id});
        // Reading the schema again for each of many thousand names would take long.
        mDatabase.Schema().RaiseVersion(connection, false);
        // As the schema is not read again, these must match what was stored above. Otherwise a
        // later `Redefine` would find different enumerators and rebuild the names, ending the
        // references lent out.
        mDefinition.enumerators.push_back(std::move(text));
        mValueNames.push_back(name);
        ++mDefinition.timestamp;
    });
}

String const& Type::get_ValueName(unsigned short value) const {
    Lock const lock = mDatabase.Locked();
    // Value 3 is at index 2. Both 0 and a value beyond the last name give the shared empty string.
    return value >= 1 && value <= mValueNames.size() ? mValueNames[value - 1] : String::sEmpty();
}

unsigned short Type::get_ValueByName(String const& name) const {
    Lock const lock = mDatabase.Locked();
    auto const found = std::ranges::find(mValueNames, name);
    return found == mValueNames.end() ? 0 : static_cast<unsigned short>(found - mValueNames.begin() + 1);
}

}  // namespace kestrimor::engine
