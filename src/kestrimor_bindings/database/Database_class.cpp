#include "kestrimor_bindings/database/Database_class.h"

#include "kestrimor_bindings/database/Location.h"
#include "kestrimor_bindings/database/Type.h"
#include "kestrimor_bindings/frame/diagnose.h"
#include "kestrimor_bindings/frame/dump.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "kestrimor_bindings/schema/Link.h"
#include "kestrimor_bindings/schema/Table.h"
#include "kestrimor_bindings/sql/QueryResult.h"
#include "kestrimor_bindings/sql/SqlStatement.h"
#include "kestrimor_bindings/sql/parameters.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using namespace database_class;
using internal::class_builder;
using internal::class_registration;
using qmx::I_Database;
using qmx::ksql::I_SqlDatabase;
using Bindings = Option<I_Iterable<Any>>;

qmx::smart_ptr<qmx::ArrayOfValues> parameters_of(Bindings const& bindings) {
    return bindings.is(internal::object_kind::none) ? nullptr : to_parameters(bindings.unwrap());
}

struct Database_Impl {
    static Database init(qmx::EStorageType type, bool ownCache) { return Database(type, ownCache); }

    /// `Target` is a `Database` or a `Location`.
    template <class Target>
    static void cloneDB(Database const& self, Target const& target, Given<Boolean> const& loadRecords) {
        auto const database = self.getLocalDatabasePtr();
        database->cloneDB(target.pointer(), loadRecords.value());
    }

    static KeyValue createKeyValue(Database const& self, qmx::String const& name, uint64_t options) {
        return KeyValue(self.pointer()->createKeyValue(name, options));
    }

    static KeyValue createKeyValueWithText(Database const& self, qmx::String const& name,
                                           qmx::String const& keyStructure, uint64_t options) {
        return KeyValue(self.pointer()->createKeyValue(name, keyStructure, options));
    }

    static KeyValue createKeyValueWithTypes(Database const& self, qmx::String const& name,
                                            I_Iterable<FIELD_TYPE> const& keyStructure, uint64_t options) {
        // A text is iterable too, so this overload is the one chosen for it.
        if (String const text = String::cast(keyStructure))
            return createKeyValueWithText(self, name, text.toEngineString(), options);

        auto const types = qmx::make_smart<qmx::ArrayOfSimples<unsigned>>();
        for (FIELD_TYPE const& type : keyStructure) types->AddItem(static_cast<unsigned>(type.value()));
        return KeyValue(self.pointer()->createKeyValue(name, types, options));
    }

    static Cursor cursor(Database const& self, uint32_t index) {
        return Cursor(qmx::smart_ptr<qmx::ksql::I_Cursor>(self.getSqlDatabasePtr()->cursor(index)));
    }

    static void loadDump(Database const& self, Location const& dump, Location const& newDatabase, qmx::EDumpType type,
                         String const& encoding) {
        self.pointer()->loadDump(dump.pointer(), newDatabase.pointer(), type, encoding.toStdString().c_str());
    }

    static auto createStatement(Database const& self, Given<String> const& query) {
        return self.getSqlDatabasePtr()->createStatement(query.toEngineString());
    }

    static uint32_t sqlExecute(Database const& self, Given<String> const& query, Bindings const& bindings) {
        auto parameters = parameters_of(bindings);
        return self.getSqlDatabasePtr()->sqlExecute(query.toEngineString(), std::move(parameters));
    }

    /// `sqlQuery` or `sqlSelect`.
    template <auto Run>
    static auto run(Database const& self, Given<String> const& query, qmx::ksql::ECursorLocation location,
                    qmx::ksql::ELockType lockType, qmx::ksql::ECursorDirection direction, Bindings const& bindings) {
        auto parameters = parameters_of(bindings);
        return (self.getSqlDatabasePtr().get()->*Run)(query.toEngineString(), location, lockType, direction,
                                                      std::move(parameters));
    }
};

using Impl = Database_Impl;

void define_methods(class_builder& c) {
    constexpr auto& kCloneDoc = "Clone this db to the new one.";
    constexpr auto& kWithKey = "self, name, keyStructure, options";
    constexpr auto& kQuery = "self, query, location, lock_type, direction, bindings";
    auto const creates_store = [](internal::method_builder& method) {
        method.defaults(KEYVALUE_ATTRIBUTES(qmx::fKeyValue_None)).doc("Creates a new KeyValue in the Database");
    };

    c.method<&Impl::init>(Any::$__init__, "type, ownCache")
        .independent()
        .defaults(Integer(STORAGE_TYPE::Disk), false)
        .doc("Set its location, unless it is in memory, and then call create() or open().");
    c.method<engine<&I_Database::checkRollback>>("checkRollback")
        .doc("Returns TRUE if a closed db will be rolled back on the db.open() call.");
    c.method<local_only_decorator<&I_Database::close>>("close").doc("Closes files of this object.");
    c.method<&Impl::cloneDB<Database>>("cloneDB", "self, target, load_records").doc(kCloneDoc);
    c.method<&Impl::cloneDB<Location>>("cloneDB", "self, location, load_records").doc(kCloneDoc);
    with_example(c.method<engine<&I_Database::compact>>("compact").doc("Compact the database."));
    c.method<local_only_decorator<&I_Database::create>>("create").doc("Creates files of this object on Device.");
    creates_store(c.method<&Impl::createKeyValue>("createKeyValue", "self, name, options"));
    creates_store(c.method<&Impl::createKeyValueWithTypes>("createKeyValueWithKey", kWithKey));
    creates_store(c.method<&Impl::createKeyValueWithText>("createKeyValueWithKey", kWithKey));
    c.method<&Impl::createStatement>("createStatement", "self, query")
        .doc("Prepares an SQL command, which can run many times with different values.");
    c.method<engine<&I_Database::createTable>>("createTable", "self, name, tableKind, storage, tableStructure")
        .defaults(TABLE_KIND(qmx::kTblPermanent), STORAGE_TYPE(STORAGE_TYPE::Default), qmx::kTable_Separate)
        .doc("Creates a new Table in the Database.");
    c.method<engine<&I_Database::createType>>("createType", "self, name, category")
        .doc("Creates a new Type in the Database.");
    c.method<&Impl::cursor>("cursor", "self, index").doc("Returns an open cursor, counted from 1.");
    with_example(c.method<engine<&I_Database::defragment>>("defragment").doc("Defragment the database."));
    declare_diagnose<Database, &I_Database::diagnose>(c).doc("Performs diagnose of the Database.");
    c.method<engine<&I_Database::dropKeyValue>>("dropKeyValue", "self, keyvalue")
        .doc("Removes KeyValue from database.");
    c.method<engine<&I_Database::dropLink>>("dropLink", "self, link").doc("Removes link from database.");
    c.method<engine<&I_Database::dropTable>>("dropTable", "self, table").doc("Removes table from database.");
    c.method<engine<&I_Database::dropType>>("dropType", "self, type").doc("Removes type from database.");
    declare_dump<engine<&I_Database::dump>>(c).doc(
        "Dumps the database to the specified disk location. The type is DUMP_TYPE.SQL or DUMP_TYPE.XML.");
    c.method<engine<&I_Database::flush>>("flush").doc("Flushes files of object from Cache to Device if needed.");
    c.method<engine<&I_Database::keyValue>>("keyValue", "self, name").doc(kEmptyIfMissingDoc);
    c.method<engine<&I_Database::link>>("link", "self, name").doc(kEmptyIfMissingDoc);
    c.method<&Impl::loadDump>("loadDump", "self, dump_location, new_db_location, dump_type, encoding")
        .defaults(kDumpEncoding)
        .doc("Loads the specified dump file into a new fresh database.");
    c.method<local_only_decorator<&I_Database::open>>("open").doc("Opens files of this object on Device.");
    with_example(c.method<engine<&I_Database::reindex>>("reindex").doc("Reindex the database."));
    with_example(c.method<engine<&I_Database::repair>>("repair").doc("Repair the database."));
    c.method<&Impl::sqlExecute>("sqlExecute", "self, query, bindings").defaults(None()).doc(kSqlExecuteDoc);
    with_cursor_defaults(c.method<&Impl::run<&I_SqlDatabase::sqlQuery>>("sqlQuery", kQuery), None())
        .doc(
            "Executes any SQL command. Returns the object contained cursor or affected records' count depends on "
            "query matter.");
    with_cursor_defaults(c.method<&Impl::run<&I_SqlDatabase::sqlSelect>>("sqlSelect", kQuery), None())
        .doc(kSqlSelectDoc);
    c.method<engine<&I_Database::table>>("table", "self, name").doc(kEmptyIfMissingDoc);
    c.method<engine<&I_Database::throwOut>>("throwOut").doc("Removes files of this object from Device.");
    c.method<engine<&I_Database::type>>("type", "self, name").doc(kEmptyIfMissingDoc);
}

void define_class(class_builder& c) {
    c.parent_module(kModule).extends<I_HasName, I_RuntimeOnly>();
    c.doc("Interface that defines specific API to work with a database.");
    c.example_cpp("const Database db(STORAGE_TYPE::RAM);").example_js_py(kExample);
    c.field(Database::$_db).doc("Wrapped QMX:I_Database_Ptr, must be not NULL.");

    define_methods(c);
    define_properties(c);
}

class_registration const registrations[] = {
    class_registration(CURSOR_DIRECTION::definition), class_registration(CURSOR_LOCATION::definition),
    class_registration(DATE_FORMAT::definition),      class_registration(DB_MODE::definition),
    class_registration(DUMP_DATA::definition),        class_registration(DUMP_TYPE::definition),
    class_registration(LOCK_TYPE::definition),        class_registration(OS_TYPE::definition),
    class_registration(STORAGE_TYPE::definition),     class_registration(VERBOSE_LEVEL::definition),
    class_registration(Database::definition)};

}  // namespace

constinit internal::native_class Database::definition{kCast, {.name = "Database", .define = define_class}};

}  // namespace quor::kestrimor
