#pragma once

#include <string>
#include <string_view>

#include "hosts/engine/sqlite/Connection.h"

namespace kestrimor::engine {

/// Runs an ALTER TABLE for this table. A table without fields has a placeholder, as SQLite needs a column; it goes when
/// there is another stored one.
void AlterTable(Connection& connection, TableName const& table, std::string_view sql);

/// Gives a table another definition, under which its records stay as they are. This is SQLite's own procedure for that.
void RewriteDefinition(Connection& connection, TableName const& table, std::string const& definition);

}  // namespace kestrimor::engine
