// Makes, fills, reopens, prints and deletes a database file, through the members that scripts use.
//
//     database_example FILE

#include <iostream>

#include "hosts/engine/kestrimor_engine.h"
#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "kestrimor_bindings/sql/parameters.h"
#include "kestrimor_bindings/values/Value.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "qmx_engine_interfaces/ksql/I_Cursor.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/module/quor_init.h"

using namespace quor;
using kestrimor::Cursor;
using kestrimor::Database;
using kestrimor::KeyValue;
using kestrimor::STORAGE_TYPE;
using kestrimor::Value;

namespace {

/// What a method gives. As a condition it would hold for 0 and FALSE too.
template <class T>
struct Answer : T {
    explicit operator bool() const = delete;  // Compare it, as by `call(row, "get", "done") == 1`.
};

/// Calls a method by name. A failure is thrown as an `Error`.
template <class T = Any, class... Args>
Answer<T> call(Any const& self, char const* method, Args const&... arguments) {
    return {Result<T>::from(meta_method<Any>(method)(self, Any(arguments)...)).unwrap()};
}

/// Sets a property. A refusal is thrown too: a table that refuses a `recID` stays on the record before.
void set(Any const& self, char const* property, Any const& value) {
    Result<Any>::from(self.setPropertyValue(property, value)).unwrap();
}

void create(Database const& db) {
    call(db, "create");
    call(db, "sqlExecute",
         "CREATE TABLE books(id INTEGER PRIMARY KEY AUTOINCREMENT, title TEXT UNIQUE, year INTEGER) STRICT");
    call(call<KeyValue>(db, "createKeyValue", "settings"), "insert", "owner", "Ada");
}

void fill(Database const& db) {
    Any const insert = call(db, "createStatement", "INSERT INTO books(title, year) VALUES (?, ?)");
    call(insert, "bind", List<Any>{"Persuasion", 1817});
    call(insert, "addBindRow");
    call(insert, "bind", List<Any>{"Middlemarch", 1871});
    std::cout << call<Integer>(insert, "sqlExecute").value() << " books added\n";

    try {
        call(db, "sqlExecute", "INSERT INTO books(title, year) VALUES (?, ?)", List<Any>{"Persuasion", 1818});
    } catch (Error const&) {
        std::cout << "A second \"Persuasion\" was refused\n";
    }
}

void print(Database const& db) {
    Value const owner = call<Value>(call<KeyValue>(db, "keyValue", "settings"), "get", "owner");
    std::cout << "The library of " << owner.asString().c_str() << ":\n";

    Any const query = call(db, "createStatement", "SELECT * FROM books WHERE year > ? ORDER BY year");
    call(query, "bind", List<Any>{1800});
    I_Sequence<kestrimor::Record> const books = call<Cursor>(query, "sqlSelect");
    for (kestrimor::Record const& book : books)
        std::cout << "  {} ({})\n"_string.arg(call(book, "get", "title"), call(book, "get", "year")).c_str();
}

/// Reads by the engine's own interfaces, which is several times as fast. There, a misspelt column gives a null pointer,
/// only `IsNull` tells NULL from 0 or an empty text, and a failure becomes an `Error` only within `throwing_errors`.
void printSince(Database const& db, int start) {
    using namespace qmx::ksql;
    auto const parameters = kestrimor::to_parameters(List<Any>{start});
    auto const books = db.getSqlDatabasePtr()->sqlSelect("SELECT title, year FROM books WHERE year >= ?", kClientSide,
                                                         kReadOnly, kForwardOnly, parameters);
    auto const title = books->Field("title");
    auto const year = books->Field("year");
    std::cout << "Since " << start << ":\n";
    for (bool more = books->FirstRecord(); more; more = books->NextRecord())
        std::cout << "  " << title->get_Value()->get_String().getBufferA() << " (" << year->get_Value()->get_LLong()
                  << ")\n";
}

}  // namespace

int main(int argc, char** argv) try {
    if (argc != 2) {
        std::cerr << "usage: database_example FILE\n";
        return 2;
    }
    if (!kestrimor_engine_install() || !quor_init()) return 1;

    Database const db(STORAGE_TYPE::Disk);
    set(db, "location", argv[1]);
    create(db);
    call(db, "sqlExecute", "BEGIN IMMEDIATE");
    try {
        fill(db);
        call(db, "sqlExecute", "COMMIT");
    } catch (...) {
        call(db, "sqlExecute", "ROLLBACK");
        throw;
    }
    call(db, "close");

    call(db, "open");
    print(db);
    kestrimor::throwing_errors([&] { printSince(db, 1850); });
    call(db, "close");
    call(db, "throwOut");
} catch (Error const& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
