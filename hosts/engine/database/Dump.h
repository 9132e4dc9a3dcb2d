#pragma once

// SQL dumps: the commands that rebuild a database or a table, and the files that hold them.

#include <functional>
#include <string>
#include <string_view>

#include "hosts/engine/sqlite/Connection.h"
#include "hosts/engine/sqlite/TableShape.h"
#include "qmx_engine_interfaces/engine_enumerations.h"

namespace kestrimor::engine {

/// Takes one command at a time, without its semicolon.
using CommandSink = std::function<void(std::string const&)>;

/// All but the temporary objects. Records keep their identifiers. Custom types and the definitions of
/// key-value stores count as structure.
void DumpDatabase(Connection& connection, qmx::EDumpData data, CommandSink const& sink);

/// Commands that also run where the table exists, and add to its records. The first is `DumpHeading`.
void DumpTable(Connection& connection, TableShape const& table, qmx::EDumpData data, CommandSink const& sink);
/// A comment that names the table.
std::string DumpHeading(TableShape const& table);

/// Runs the commands of a dump, all or none.
void RunDump(Connection& connection, std::string_view script);

/// Only `kDump_SQL` in "UTF-8" or "UTF-16" is supported.
struct DumpFile {
    std::string path;
    unsigned char type;
    char const* encoding;
};

/// A file that is there already is replaced only by a complete dump.
void WriteDumpFile(DumpFile const& file, qmx::OS_Type lineEnds, std::function<void(CommandSink const&)> const& produce);
/// The text in UTF-8.
std::string ReadDumpFile(DumpFile const& file);

}  // namespace kestrimor::engine
