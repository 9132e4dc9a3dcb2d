#include <filesystem>
#include <functional>

#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/database/Database.h"
#include "hosts/engine/database/Dump.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

/// Makes a database file that does not stay when `fill` throws.
void MakeFilled(smart_ptr<I_Location> const& location, std::function<void(Database&)> const& fill) {
    auto const database = make_smart<Database>(kStorage_Disk);
    database->setLocation(location);
    database->create();
    try {
        fill(*database);
    } catch (...) {
        database->throwOut();
        throw;
    }
}

}  // namespace

void Database::Vacuum(std::string const& schema) {
    Access const connection = Use();
    connection->Execute("VACUUM " + schema);
    for (Table& table : Schema().tables.All()) {
        if (table.Shape().schema == schema && !table.Shape().HasIdentity()) table.ForgetPlace();
    }
}

bool Database::Check(std::string const& table, I_OStream* report, EVerboseLevel level) const {
    std::string const scope = table.empty() ? "" : "(" + Quoted(table) + ")";
    std::vector<std::string> findings;
    {
        Access const connection = Use();
        for (Row const& row : connection->Rows("PRAGMA integrity_check" + scope)) {
            if (BytesOf(row[0]) != "ok") findings.emplace_back(BytesOf(row[0]));
        }
        for (Row const& row : connection->Rows("PRAGMA foreign_key_check" + scope))
            findings.push_back("record " + Literal(row[1]) + " of " + Literal(row[0]) + " refers to no record of " +
                               Literal(row[2]));
    }

    if (report && level != kVerbose_None) {
        std::string const text = findings.empty() ? "ok" : Joined(findings, "\n", std::identity());
        report->put(FromUtf8(text + '\n').c_str());
    }
    return findings.empty();
}

bool Database::diagnose(smart_ptr<I_OStream> report, EVerboseLevel level) { return Check({}, report.get(), level); }

void Database::repair() { Refuse("repairing"); }

void Database::cloneDB(smart_ptr<I_Database> target, bool loadRecords) {
    auto* const copy = dynamic_cast<Database*>(target.get());
    if (!copy || copy == this) Fail("the target must be another database of this engine");
    if (!isOpen()) Fail("the database is not open");
    if (copy->isExists())
        copy->open();
    else
        copy->create();

    std::scoped_lock const both(mMutex, copy->mMutex);
    Access const from = Use();
    Access const to = copy->Use();
    if (copy->isReadOnly()) Fail("the target is read-only");
    if (to->Integer("SELECT count(*) FROM sqlite_schema") != 0) Fail("the target is not empty");
    if (loadRecords) return from->CopyTo(*to);

    std::string script;
    DumpDatabase(*from, kStructureOnly, [&](std::string const& command) { script += command + ";\n"; });
    RunDump(*to, script);
}

void Database::cloneDB(smart_ptr<I_Location> location, bool loadRecords) {
    MakeFilled(location, [&](Database& copy) { cloneDB(&copy, loadRecords); });
}

std::string Database::PathForDump(I_Location const* location) const {
    std::string path = PathOf(location);
    std::error_code ignored;
    if (std::filesystem::equivalent(path, Read(mOpenPath), ignored)) Fail("a dump cannot replace its database");
    return path;
}

void Database::dump(smart_ptr<I_Location> location, unsigned char type, EDumpData data, bool, OS_Type osType,
                    char const* encoding) {
    Access const connection = Use();
    WriteDumpFile({PathForDump(location.get()), type, encoding}, osType,
                  [&](CommandSink const& sink) { DumpDatabase(*connection, data, sink); });
}

void Database::loadDump(smart_ptr<I_Location> dumpLocation, smart_ptr<I_Location> newDbLocation, unsigned char type,
                        char const* encoding) {
    std::string const script = ReadDumpFile({PathOf(dumpLocation.get()), type, encoding});
    MakeFilled(newDbLocation, [&](Database& loaded) { RunDump(*loaded.Use(), script); });
}

}  // namespace kestrimor::engine
