#pragma once

// SQL dumps: the commands that rebuild a database or a table, and the files that hold them.

#include <functional>
#include <string>
#include <string_view>

#include "hosts/engine/sqlite/Connection.h"
#include "hosts/engine/sqlite/TableShape.h"
#include "qmx_engine_interfaces/engine_enumerations.h"

namespace kestrimor::engine {

/// Takes one command at a time.
using CommandSink = std::function<void(std::string_view)>;
using CommandSource = std::function<void(CommandSink const&)>;

/// All but the temporary objects. Records keep their identifiers. Custom types and the definitions of
/// key-value stores count as structure.
void DumpDatabase(Connection& connection, qmx::EDumpData data, CommandSink const& sink);

/// Commands that also run where the table exists, and add to its records. The first is the table's `DumpHeading`.
void DumpTable(Connection& connection, TableShape const& table, qmx::EDumpData data, CommandSink const& sink);
/// A comment that names the table.
std::string DumpHeading(std::string const& table);

/// Runs the commands of a dump, all or none. They reach no other database.
void RunDump(Connection& connection, CommandSource const& commands);

/// Only `kDump_SQL` in "UTF-8" or "UTF-16" is supported.
struct DumpFile {
    std::string path;
    unsigned char type;
    char const* encoding;
    /// Reading fails unless the file is a dump of this table; empty for any dump.
    std::string table{};
};

/// Writes to the file that the path leads to. A regular file keeps its mode, and is replaced only by a complete dump.
void WriteDumpFile(DumpFile const& file, qmx::OS_Type lineEnds, CommandSource const& commands);
/// Takes as much memory as the longest command, and not as the file.
void ReadDumpFile(DumpFile const& file, CommandSink const& sink);

}  // namespace kestrimor::engine
