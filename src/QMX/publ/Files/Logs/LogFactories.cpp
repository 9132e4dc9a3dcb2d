#include "QMX/publ/Files/Logs/LogFactories.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <mutex>
#include <utility>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Files/Locations/Folders.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Files/Logs/LogFile_Imp.h"
#include "QMX/publ/Threads/GlobalLocks.h"

namespace qmx {
namespace {

constexpr char const* kLogFolderName = "klogs";
constexpr mode_t kLogFolderMode = 0755;

constinit Eternal<smart_ptr<I_Disk_Location>> gUserLogFolder;

}  // namespace

constinit smart_ptr<I_Disk_Location>& pgZMTLogsFolderLocation = *gUserLogFolder;

I_LogFile* CreateLogFile(smart_ptr<I_Location> location, unsigned char level, bool flushEach) {
    return new LogFile_Imp(std::move(location), level, flushEach);
}

I_LogFile* CreateLogFile(String const& folder, String const& name, unsigned char level, bool flushEach) {
    return new LogFile_Imp(folder, name, level, flushEach);
}

I_LogFile* CreateLogFileInAppFolder(String const& name, unsigned char level, bool flushEach) {
    return new LogFile_Imp(name, level, flushEach);
}

I_LogFile* CreateLogFile(String const& name, unsigned char level, bool flushEach) {
    smart_ptr<I_Disk_Location> const folder = PrepareAppRelativeFolderLocation(CreateDiskLocation(kLogFolderName));
    return CreateLogFile(folder ? folder->get_ChildLocation(name) : nullptr, level, flushEach);
}

I_LogFile* CreateZMTLogFile(char const* application, String const& name, unsigned char level, bool flushEach) {
    std::string const path = PrepareHomeLogFolder(application);
    if (path.empty()) return CreateLogFile(name, level, flushEach);

    smart_ptr<I_Disk_Location> const folder = CreateDiskLocation(path.c_str());
    {
        std::lock_guard const lock(GetLogFolderCreationLock());
        pgZMTLogsFolderLocation = folder;
    }
    return CreateLogFile(folder->get_ChildLocation(name), level, flushEach);
}

std::string PrepareHomeLogFolder(char const* application) {
    char const* const home = std::getenv("HOME");
    if (!home || !*home || !application) return {};

    // Linux has no folder `Library/Logs` of its own.
    std::string path = home;
    for (char const* name : {"Library", "Logs", application, kLogFolderName}) {
        path.append("/").append(name);
        ::mkdir(path.c_str(), kLogFolderMode);
    }
    return ::access(path.c_str(), R_OK | W_OK | X_OK) == 0 ? path : std::string();
}

}  // namespace qmx
