// Fills a database in memory and prints what it holds, through the C interface.

#include <inttypes.h>
#include <stdio.h>
#include <stdlib.h>

#include "hosts/engine/kestrimor_engine.h"
#include "quor/capi/quor.h"

/// Passes a call's result on, or ends the program with the message of its failure.
static Quor_Object* checked(Quor_Object* result) {
    if (!Quor_Error_Occurred()) return result;
    fprintf(stderr, "%s\n", Quor_String_Value_Utf8(Quor_Error_Message(Quor_Error_Occurred()), NULL));
    exit(EXIT_FAILURE);
}

/// A new reference to the result of a method. After its name come the tagged arguments, and 0.
#define CALL(object, ...) checked(_Quor_Invoke(_Quor_Invoke_Method(), 'o', object, 's', __VA_ARGS__))

static void add_book(Quor_Object* db, char const* title, int64_t year) {
    Quor_Object* insert = CALL(db, "createStatement", 's', "INSERT INTO books(title, year) VALUES (?, ?)", 0);
    Quor_DecRef(CALL(insert, "bindString", 'i', INT64_C(1), 's', title, 0));
    Quor_DecRef(CALL(insert, "bindInt", 'i', INT64_C(2), 'i', year, 0));
    Quor_DecRef(CALL(insert, "sqlExecute", 0));
    Quor_DecRef(insert);
}

static void print_books(Quor_Object* db) {
    Quor_Object* books = CALL(db, "sqlSelect", 's', "SELECT * FROM books ORDER BY year", 0);
    for (int i = 0; i < Quor_Sequence_Length(books); ++i) {
        Quor_Object* book = Quor_Sequence_At(books, i);
        Quor_Object* title = CALL(book, "get", 's', "title", 0);
        Quor_Object* year = CALL(book, "get", 's', "year", 0);
        printf("%s (%" PRId64 ")\n", Quor_String_Value_Utf8(title, NULL), Quor_Integer_Value(year));
        Quor_DecRef(year);
        Quor_DecRef(title);
        Quor_DecRef(book);
    }
    Quor_DecRef(books);
}

int main(void) {
    if (!kestrimor_engine_install() || !quor_init()) return EXIT_FAILURE;

    Quor_Object* db = checked(_Quor_Invoke(Quor_FindFunction("kestrimor.Database"), 's', "RAM", 0));
    Quor_DecRef(CALL(db, "create", 0));
    Quor_DecRef(CALL(db, "sqlExecute", 's',
                     "CREATE TABLE books(id INTEGER PRIMARY KEY AUTOINCREMENT, title TEXT, year INTEGER) STRICT", 0));
    add_book(db, "Middlemarch", 1871);
    add_book(db, "Persuasion", 1817);
    print_books(db);
    Quor_DecRef(db);
    return EXIT_SUCCESS;
}
