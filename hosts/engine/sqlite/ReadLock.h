#pragma once

#include <optional>

#include "hosts/engine/sqlite/Command.h"

namespace kestrimor::engine {

/// Keeps the file of "main" as it is, and locked for reading, which SQLite would otherwise do anew for each query.
class ReadLock {
public:
    explicit ReadLock(Connection& connection) {
        // Nobody else reaches a database in memory.
        if (connection.Path().empty() || connection.HasReadLock()) return;
        mQuery.emplace(connection, "SELECT 1 FROM main.sqlite_schema");
        mQuery->Step();
    }

private:
    std::optional<Command> mQuery;
};

}  // namespace kestrimor::engine
