#include "kestrimor_bindings/database/Database.h"

#include <filesystem>

#include "kestrimor_bindings/database/Location.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "quor/builtins/scalars/Undefined.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/ScopedHook.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/script_database.h"

namespace quor::test {
namespace {

using kestrimor::Database;
using qmx::test::TempFolder;

constexpr char kNotes[] = "CREATE TABLE notes(a, b, c); INSERT INTO notes VALUES (1, 2, 3)";

/// Neither created nor opened.
Any database_at(std::string const& path) {
    Any database = call_kestrimor("Database");
    EXPECT_FALSE(database.setPropertyValue("location", path.c_str()));
    return database;
}

std::string names_of(Any const& objects) {
    std::string text;
    for (Any const& object : I_Iterable_Generic::cast(objects)) text += ',' + text_of(object.propertyValue("name"));
    return text.erase(0, 1);
}

TEST(Database, AFileIsCreatedFilledReopenedAndThrownOut) {
    TempFolder const folder;
    std::string const path = folder / "notes.kmb";
    Any const db = database_at(path);
    EXPECT_EQ(db.propertyValue("isExists").get(), Any(false).get());
    ASSERT_FALSE(call(db, "create"));
    call(db, "sqlExecute", "CREATE TABLE notes(a, b, c)"_string);
    EXPECT_EQ(shown(call(db, "sqlExecute", "INSERT INTO notes VALUES (?, ?, ?)"_string, list({1, None(), "a'b"}))),
              "1");
    EXPECT_FALSE(call(db, "flush"));
    EXPECT_FALSE(call(db, "close"));
    EXPECT_EQ(db.propertyValue("isOpen").get(), Any(false).get());
    EXPECT_EQ(call(db, "checkRollback").get(), Any(false).get());

    constexpr char kPeer[] = "import sqlite3, sys; print(*sqlite3.connect(sys.argv[1]).execute('SELECT * FROM notes'))";
    EXPECT_EQ(qmx::test::OutputOf(qmx::test::Python(kPeer, {path})), "(1, None, \"a'b\")\n");

    ASSERT_FALSE(call(db, "open"));
    EXPECT_EQ(selected(db, "SELECT * FROM notes"), "1,NULL,a'b");
    EXPECT_EQ(text_of(db.propertyValue("location").propertyValue("path")), path);
    call(db, "close");
    EXPECT_FALSE(call(db, "throwOut"));
    EXPECT_FALSE(std::filesystem::exists(path));
}

TEST(Database, TheConstructorPassesItsArgumentsOnAndAcceptsNoAnswer) {
    static std::vector<std::pair<int, bool>> requests;
    requests.clear();
    qmx::test::ScopedHook const creator(qmx::ksql::gpCreateSqlDatabase, [](qmx::EStorageType storage, bool ownCache) {
        requests.emplace_back(storage, ownCache);
        return qmx::smart_ptr<qmx::ksql::I_SqlDatabase>();
    });
    Any const empty = call_kestrimor("Database");
    call_kestrimor("Database", constant("STORAGE_TYPE", "RAM"), true);
    EXPECT_THAT(requests, testing::ElementsAre(std::pair(1, false), std::pair(2, true)));

    EXPECT_EQ(error_of(call(empty, "open")), "Empty pointer.");
    for (char const* name : {"name", "tables", "cursorCount", "dateSep"})
        EXPECT_EQ(error_of(empty.propertyValue(name)), "Empty pointer.") << name;
}

TEST(Database, IsClonedIntoADatabaseOrToALocation) {
    TempFolder const folder;
    Database const db = memory_database(kNotes), target = memory_database();
    EXPECT_FALSE(call(db, "cloneDB", target, true));
    EXPECT_EQ(selected(target, "SELECT * FROM notes"), "1,2,3");

    String const path((folder / "full.kmb").c_str()), other((folder / "bare.kmb").c_str());
    EXPECT_FALSE(call(db, "cloneDB", kestrimor::Location(path), true));
    EXPECT_FALSE(call(db, "cloneDB", other, false));
    for (auto const& [file, count] : {std::pair(path, "1"), std::pair(other, "0")}) {
        Any const copy = database_at(file.c_str());
        call(copy, "open");
        EXPECT_EQ(selected(copy, "SELECT count(*) FROM notes"), count) << file;
    }

    EXPECT_EQ(error_of(call(db, "cloneDB", Database(qmx::smart_ptr<qmx::I_Database>()), true)), "Empty pointer.");
    for (Any const& stranger : {list({}), Any(2)})
        EXPECT_THAT(error_of(call(db, "cloneDB", stranger, true)), testing::HasSubstr("overload")) << stranger;
    // A misspelt name would give a copy without records.
    EXPECT_TRUE(Error::cast(call(db, "cloneDB", memory_database(), None())));
}

TEST(Database, IsDumpedLoadedAndDiagnosed) {
    TempFolder const folder;
    Database const db = memory_database(kNotes);
    String const dump((folder / "dump.sql").c_str()), loaded((folder / "loaded.kmb").c_str());
    Any const sql = constant("DUMP_TYPE", "SQL");
    EXPECT_FALSE(call(db, "dump", dump, sql));
    EXPECT_THAT(folder.Read("dump.sql"), testing::HasSubstr(std::string("n\0o\0t\0e\0s", 9)));
    EXPECT_FALSE(call(db, "loadDump", dump, loaded, sql));
    Any const copy = database_at(loaded.c_str());
    call(copy, "open");
    EXPECT_EQ(selected(copy, "SELECT * FROM notes"), "1,2,3");

    EXPECT_FALSE(call(db, "dump", dump, 1, constant("DUMP_DATA", "StructureOnly"), true, 0, "UTF-8"_string));
    EXPECT_THAT(folder.Read("dump.sql"), AllOf(testing::HasSubstr("CREATE TABLE"), Not(testing::HasSubstr("INSERT"))));
    EXPECT_TRUE(BadArgument::cast(call(db, "dump", dump, 300)));

    for (char const* method : {"compact", "defragment", "reindex"}) EXPECT_FALSE(call(db, method)) << method;
    Any const diagnosis = call(db, "diagnose");
    EXPECT_EQ(call(diagnosis, "at", 0).get(), Any(true).get());
    EXPECT_TRUE(String::cast(call(diagnosis, "at", 1)));
}

TEST(Database, SchemaObjectsAreCreatedListedFoundAndDropped) {
    Database const db = memory_database(
        "CREATE TABLE parent(id INTEGER PRIMARY KEY);"
        "CREATE TABLE child(owner INTEGER, CONSTRAINT owns FOREIGN KEY (owner) REFERENCES parent(id))");
    call(db, "createTable", "extra"_string);
    call(db, "createType", "colour"_string, constant("TYPE_CATEGORY", "Enumerated"));
    call(db, "createKeyValue", "cache"_string);

    struct Row {
        char const *lookup, *list, *count, *drop, *name;
    };
    for (auto const [lookup, all, count, drop, name] :
         {Row{"link", "links", "linkCount", "dropLink", "owns"},
          Row{"table", "tables", "tableCount", "dropTable", "extra"},
          Row{"type", "types", "typeCount", "dropType", "colour"},
          Row{"keyValue", "keyValues", "keyValueCount", "dropKeyValue", "cache"}}) {
        EXPECT_THAT(names_of(db.propertyValue(all)), testing::HasSubstr(name));
        int64_t const before = Integer::cast(db.propertyValue(count)).value();
        EXPECT_FALSE(call(db, drop, call(db, lookup, String(name)))) << drop;
        EXPECT_EQ(Integer::cast(db.propertyValue(count)).value(), before - 1) << count;

        Any const missing = call(db, lookup, String(name));
        EXPECT_FALSE(missing.is(internal::object_kind::none) || Error::cast(missing)) << lookup;
        EXPECT_EQ(error_of(call(db, drop, missing)), "Empty pointer.") << drop;
    }
}

TEST(Database, AKeyStructureIsAnyIterableOfFieldTypesOrAText) {
    Database const db = memory_database();
    Any const llong = constant("FIELD_TYPE", "LLong"), real = constant("FIELD_TYPE", "Double");
    Any const compressed = constant("KEYVALUE_ATTRIBUTES", "Compressed");
    int number = 0;
    for (Any const& structure :
         {list({llong, real}), tuple({10, 13}), call(list({llong, real}), "iter"), Any("LLong, Double")}) {
        Any const store = call(db, "createKeyValueWithKey", "s{}"_string.arg(++number), structure, compressed);
        ASSERT_TRUE(kestrimor::KeyValue::cast(store)) << structure << ": " << store;
        EXPECT_EQ(store.propertyValue("compressed").get(), Any(true).get());
        EXPECT_EQ(items_of(store.propertyValue("keyStructure")), items_of(list({llong, real}))) << structure;
    }
    EXPECT_TRUE(kestrimor::KeyValue::cast(call(db, "createKeyValueWithKey", "text"_string, "LLong"_string)));
    EXPECT_TRUE(Error::cast(call(db, "createKeyValueWithKey", "bad"_string, list({llong, list({})}))));
    EXPECT_EQ(shown(db.propertyValue("keyValueCount")), "5");
}

TEST(Database, SettingsReachTheEngineAndAreReadBack) {
    Database const db = memory_database();
    std::pair<char const*, Any> const settings[] = {{"century1", 1800},
                                                    {"century2", 2100},
                                                    {"centuryBound", 42},
                                                    {"dateSep", "-"},
                                                    {"timeSep", "."},
                                                    {"keyDelimiter", "|"},
                                                    {"isMonitored", true},
                                                    {"journaled", false},
                                                    {"schemaVersion", 65535},
                                                    {"segmentSize", 8192},
                                                    {"dateFormat", constant("DATE_FORMAT", "YDM")},
                                                    {"mode", constant("DB_MODE", "DscDat_Blb_Ind")},
                                                    {"isReadOnly", true}};
    for (auto const& [name, value] : settings) EXPECT_FALSE(db.setPropertyValue(name, value)) << name;
    for (auto const& [name, value] : settings) EXPECT_EQ(shown(db.propertyValue(name)), shown(value)) << name;

    for (Any const& version : {Any(65536), Any(-1)})
        EXPECT_TRUE(BadArgument::cast(db.setPropertyValue("schemaVersion", version))) << version;
    EXPECT_TRUE(BadArgument::cast(db.setPropertyValue("location", 5)));
    for (char const* protection : {"isReadOnly", "journaled"})
        for (Any const& missing : {Any(None()), Any(Undefined())}) {
            db.setPropertyValue(protection, true);
            EXPECT_TRUE(BadArgument::cast(db.setPropertyValue(protection, missing))) << protection;
            db.setPropertyValue(protection, false);
            EXPECT_FALSE(db.setPropertyValue(protection, missing)) << protection;
        }
    EXPECT_TRUE(Error::cast(db.setPropertyValue("tableCount", 1)));
}

TEST(Database, ASeparatorIsExactlyOneCodeUnit) {
    Database const db = memory_database();
    db.setPropertyValue("dateSep", "-.");
    EXPECT_EQ(text_of(db.propertyValue("dateSep")), "-");
    db.setPropertyValue("dateSep", "");
    EXPECT_EQ(String::cast(db.propertyValue("dateSep")).view(), std::u16string_view(u"", 1));
}

TEST(Database, AnEnumerationIsGivenByNumberAndAnUnlistedOneComesBackUnnamed) {
    Database const db = memory_database();
    for (Any const& two : {Any(2), constant("CURSOR_LOCATION", "Server")}) {
        db.pointer()->setDateFormat(qmx::kMDY);
        EXPECT_FALSE(db.setPropertyValue("dateFormat", two)) << two;
        EXPECT_EQ(db.pointer()->dateFormat(), qmx::kYMD) << two;
    }
    db.pointer()->setMode(static_cast<qmx::DbMode>(9));
    EXPECT_EQ(kestrimor::DB_MODE::cast(db.propertyValue("mode")).value(), 9);
}

TEST(Type, ShowsAndChangesACustomTypeAndItsHierarchy) {
    Database const db = memory_database();
    Any const money = constant("TYPE_CATEGORY", "Money");
    Any const base = call(db, "createType", "amount"_string, money), derived = call(db, "createType", "fee"_string, 12);
    EXPECT_EQ(derived.propertyValue("category").get(), money.get());
    EXPECT_EQ(Database::cast(base.propertyValue("database")).pointer(), db.pointer());
    EXPECT_EQ(error_of(derived.propertyValue("baseType").propertyValue("name")), "Empty pointer.");

    EXPECT_FALSE(call(derived, "registerBaseType", base));
    EXPECT_FALSE(call(base, "registerDerivedType", derived));
    EXPECT_EQ(text_of(derived.propertyValue("baseType").propertyValue("name")), "amount");
    EXPECT_EQ(names_of(base.propertyValue("derivedTypes")), "fee");
    EXPECT_FALSE(call(base, "unregisterDerivedType", derived));
    EXPECT_EQ(names_of(base.propertyValue("derivedTypes")), "");
    for (Any const& stranger : {Any(5), Any(None())})
        EXPECT_TRUE(BadArgument::cast(call(base, "registerBaseType", stranger))) << stranger;

    std::pair<char const*, Any> const settings[] = {
        {"name", "price"}, {"defaultValue", "1.50"}, {"isFinal", true}, {"isInstantiable", false}};
    for (auto const& [name, value] : settings) EXPECT_FALSE(base.setPropertyValue(name, value)) << name;
    for (auto const& [name, value] : settings) EXPECT_EQ(shown(base.propertyValue(name)), shown(value)) << name;
}

TEST(Database, AMembersExampleUsesItOnADatabaseInMemory) {
    EXPECT_THAT(shown(Database::getClass().definedMethod("compact").propertyValue("annotations")),
                testing::HasSubstr("kestrimor.Database(kestrimor.STORAGE_TYPE.RAM).compact()"));
}

TEST(Database, ItsMembersAreListedByNameAfterTheConstructorAndTheName) {
    auto const names = [](char const* members) {
        return items_of(Database::getClass().propertyValue(members).propertyValue("keys"));
    };
    EXPECT_THAT(names("definedMethods"), testing::StartsWith("'__init__','checkRollback','close','cloneDB','compact'"));
    EXPECT_THAT(names("definedProperties"), testing::StartsWith("'name','century1','century2','centuryBound'"));
}

TEST(Module, TypesAndStatementsCannotBeConstructed) {
    for (char const* name : {"Type", "SqlStatement"})
        EXPECT_THAT(error_of(call_kestrimor(name)), testing::HasSubstr("abstract")) << name;
}

TEST(Module, ThrowExceptionGivesAnErrorCausedByTheUserError) {
    Any const result = call_kestrimor("throwException", 7, "No way."_string);
    ASSERT_EQ(error_of(result), "Unhandled exception.");
    try {
        std::rethrow_exception(Error::cast(result).cause());
    } catch (qmx::ksql::xUserError const& cause) {
        EXPECT_EQ(cause.get_ErrorCode(), 7U);
        EXPECT_EQ(qmx::test::Utf8(cause.get_Param(1)), "No way.");
    }
}

TEST(Module, InitHandsItsArgumentsToTheEnginesHook) {
    EXPECT_EQ(shown(call_kestrimor("init")), "0");

    static std::string seen;
    qmx::test::ScopedHook const hook(qmx::gKestrimorInitPtr,
                                     [](unsigned n, char const* a, char const* b, char const* c) {
                                         seen = std::to_string(n) + '|' + a + '|' + b + '|' + c;
                                         return 4294967295U;
                                     });
    EXPECT_EQ(shown(call_kestrimor("init")), "4294967295");
    EXPECT_EQ(seen, "9437184|||");
    call_kestrimor("init", 1, "é"_string, "b"_string, "c"_string);
    EXPECT_EQ(seen, "1|é|b|c");
}

}  // namespace
}  // namespace quor::test
