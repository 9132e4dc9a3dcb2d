#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "hosts/engine/sqlite/Connection.h"

namespace kestrimor::engine {

/// Runs an ALTER TABLE for this table. A table without fields has a placeholder, as SQLite needs a column; it goes when
/// there is another stored one.
void AlterTable(Connection& connection, TableName const& table, std::string_view sql);

/// A table's row in the list that is the schema.
struct SchemaEntry {
    std::int64_t rowid;
    std::string definition;
};

/// The entry of a table without records, indexes and triggers, so that nothing else is lost with it.
std::optional<SchemaEntry> EntryOfBareTable(Connection& connection, TableName const& table);

}  // namespace kestrimor::engine
