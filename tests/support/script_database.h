#pragma once

#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "tests/support/bindings.h"
#include "tests/support/qmx/TestDatabase.h"

namespace quor::test {

/// Open, in memory, after running `script`.
inline kestrimor::Database memory_database(char const* script = "") {
    return kestrimor::Database(qmx::test::TestDatabase(script).base);
}

/// A constant of an enumeration of module `kestrimor`.
inline Any constant(char const* enumeration, char const* name) {
    return kestrimor_member(enumeration).propertyValue(name);
}

/// A string's own text; any other value as it is displayed.
inline std::string text_of(Any const& value) {
    String const text = String::cast(value);
    return text.get() ? text.c_str() : shown(value);
}

/// The records of a `Cursor` object as "1,a;2,NULL"; any other value as it is displayed.
inline std::string rows_of(Any const& value) {
    auto const cursor = kestrimor::Cursor::cast(value);
    return cursor ? qmx::test::RecordsOf(*cursor.pointer()) : shown(value);
}

inline std::string selected(Any const& database, char const* query) {
    return rows_of(call(database, "sqlSelect", String(query)));
}

}  // namespace quor::test
