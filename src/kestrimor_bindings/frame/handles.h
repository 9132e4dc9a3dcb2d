#pragma once

#include "qmx_engine_interfaces/forward.h"

// The classes of module "kestrimor" name each other, so all are declared here.

namespace quor::kestrimor {

inline constexpr char kModule[] = "kestrimor";

class Cursor;
class Database;
class Field;
class KeyValue;
class Link;
class Location;
class QueryResult;
class RowSet;
class SqlStatement;
class Table;
class Type;
class Value;

/// Its `type` is the handle whose instances stand for the engine's `Interface`.
template <class Interface>
struct handle_for;

// clang-format off
template <> struct handle_for<qmx::I_Database> { using type = Database; };
template <> struct handle_for<qmx::I_Field> { using type = Field; };
template <> struct handle_for<qmx::I_KeyValue> { using type = KeyValue; };
template <> struct handle_for<qmx::I_Link> { using type = Link; };
template <> struct handle_for<qmx::I_Location> { using type = Location; };
template <> struct handle_for<qmx::I_RowSet> { using type = RowSet; };
template <> struct handle_for<qmx::I_Table> { using type = Table; };
template <> struct handle_for<qmx::I_Type> { using type = Type; };
template <> struct handle_for<qmx::I_Value> { using type = Value; };
template <> struct handle_for<qmx::ksql::I_Cursor> { using type = Cursor; };
template <> struct handle_for<qmx::ksql::I_SqlDatabase> { using type = Database; };
template <> struct handle_for<qmx::ksql::I_SqlStatement> { using type = SqlStatement; };
template <> struct handle_for<qmx::ksql::QueryResult> { using type = QueryResult; };
// clang-format on

template <class Interface>
using handle_of = typename handle_for<std::remove_const_t<Interface>>::type;

}  // namespace quor::kestrimor
