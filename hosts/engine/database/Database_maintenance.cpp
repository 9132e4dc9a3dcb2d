#include <sqlite3.h>

#include <array>
#include <cerrno>
#include <filesystem>
#include <functional>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "hosts/engine/database/Database.h"
#include "hosts/engine/database/Draft.h"
#include "hosts/engine/database/Dump.h"
#include "hosts/engine/sqlite/Command.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/SqlText.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

/// Whether the file begins as a database does. SQLite reads it: if others opened and closed it, the process would lose
/// its locks on it.
bool IsDatabase(std::string const& path) {
    std::error_code ignored;
    if (!std::filesystem::is_regular_file(path, ignored)) return false;
    sqlite3* handle = nullptr;
    int const status = sqlite3_open_v2(std::filesystem::absolute(path).c_str(), &handle, SQLITE_OPEN_READONLY, nullptr);
    std::array<char, kDatabaseMark.size()> head{};
    if (status == SQLITE_OK) {
        sqlite3_file* file = nullptr;
        sqlite3_file_control(handle, "main", SQLITE_FCNTL_FILE_POINTER, &file);
        file->pMethods->xRead(file, head.data(), head.size(), 0);
    }
    sqlite3_close(handle);
    if (status == SQLITE_NOMEM) throw std::bad_alloc();
    return std::string_view(head.data(), head.size()) == kDatabaseMark;
}

/// Makes a database file, which is there only once `fill` has done its work.
void MakeFilled(I_Location const* location, std::function<void(Database&)> const& fill) {
    std::string const path = std::filesystem::absolute(PathOf(location)).string();
    std::string const attempt = "cannot create " + path;
    std::error_code ignored;
    if (exists(std::filesystem::symlink_status(path, ignored))) FailBySystem(attempt, EEXIST);
    if (!DatabaseFiles(path).RemoveLeftovers()) FailBySystem(attempt, errno);

    Draft const draft(path);
    String const draftPath = FromUtf8(draft.DatabasePath());
    auto const database = make_smart<Database>(kStorage_Disk);
    database->setLocation(make_smart<Location>(&draftPath));
    database->create();
    fill(*database);
    database->close();
    if (!draft.Place()) FailBySystem(attempt, errno);
}

}  // namespace

bool Database::Check(Access access, std::string const& table, I_OStream* report, EVerboseLevel level) const {
    std::string const scope = table.empty() ? "" : "(" + Quoted(table) + ")";
    std::vector<std::string> findings;
    {
        Access const connection = std::move(access);
        bool const isInside = connection->InTransaction();
        auto const look = [&](std::string const& sql, auto describe) {
            try {
                for (Command check(*connection, sql); check.Step();) findings.push_back(describe(check.CurrentRow()));
            } catch (ksql::xKSQLException const& failure) {
                // Damage can end a check. A lock tells nothing about the file, nor does what has ended the transaction.
                if (failure.get_ErrorCode() == kErrSql + SQLITE_BUSY || isInside != connection->InTransaction()) throw;
                findings.push_back(Utf8(failure.get_ErrorString()));
            }
        };
        look("PRAGMA integrity_check" + scope, [](Row const& row) { return TextOf(row[0]); });
        std::erase(findings, "ok");
        look("PRAGMA foreign_key_check" + scope, [](Row const& row) {
            return "record " + Literal(row[1]) + " of " + Literal(row[0]) + " refers to no record of " +
                   Literal(row[2]);
        });
    }

    if (report && level != kVerbose_None) {
        std::string const text = findings.empty() ? "ok" : Joined(findings, "\n", std::identity());
        report->put(FromUtf8(text + '\n').c_str());
    }
    return findings.empty();
}

bool Database::diagnose(smart_ptr<I_OStream> report, EVerboseLevel level) {
    return Check(Use(), {}, report.get(), level);
}

void Database::repair() { Refuse("repairing"); }

void Database::cloneDB(smart_ptr<I_Database> target, bool loadRecords) {
    auto* const copy = dynamic_cast<Database*>(target.get());
    if (!copy || copy == this) Fail("the target must be another database of this engine");
    if (!isOpen()) Fail("the database is not open");
    if (copy->isReadOnly()) Fail("the target is read-only");
    if (!copy->isExists()) {
        if (!copy->mInMemory) {
            cloneDB(copy->location(), loadRecords);
            return copy->open();
        }
        copy->create();
    }
    copy->open();

    std::scoped_lock const both(mMutex, copy->mMutex);
    Access const from = Use();
    Access const to = copy->Use();
    if (loadRecords) return from->CopyTo(*to);

    // Temporary objects of the target must not take the place of the new ones.
    LoadDatabase(*to, [&](CommandSink const& sink) {
        DumpDatabase(*from, kStructureOnly, [&](std::string_view command) { sink(InSchema("main", command)); });
    });
}

void Database::cloneDB(smart_ptr<I_Location> location, bool loadRecords) {
    MakeFilled(location.get(), [&](Database& copy) { cloneDB(&copy, loadRecords); });
}

std::string Database::PathForDump(I_Location const* location) const {
    std::string path = PathOf(location);
    std::error_code ignored;
    Access const connection = Use();
    if (std::filesystem::equivalent(path, connection->Path(), ignored)) Fail("a dump cannot replace its database");
    if (IsDatabase(path)) Fail("a dump cannot replace a database");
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
    DumpFile const file{PathOf(dumpLocation.get()), type, encoding};
    MakeFilled(newDbLocation.get(), [&](Database& loaded) {
        LoadDatabase(*loaded.Use(), [&](CommandSink const& sink) { ReadDumpFile(file, sink); });
    });
}

}  // namespace kestrimor::engine
