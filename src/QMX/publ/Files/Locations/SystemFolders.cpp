#include "QMX/publ/Files/Locations/SystemFolders.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <random>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"

namespace qmx {
namespace {

namespace fs = std::filesystem;

constexpr int kLongestName = 255;

std::mutex gAppLocationMutex;
constinit Eternal<smart_ptr<I_Disk_Location>> gAppLocation;

String FromUTF8(fs::path const& path) { return String(path.c_str(), -1, "UTF-8"); }

bool IsPrivateFolder(fs::path const& path) {
    struct stat status{};
    return ::lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == ::geteuid() &&
           (status.st_mode & (S_IRWXG | S_IRWXO)) == 0;
}

}  // namespace

std::string FindAppFolderCopy() {
    std::error_code error;
    fs::path const executable = fs::read_symlink("/proc/self/exe", error);
    return error ? "." : executable.parent_path();
}

String GetPath(std::string const& path) {
    std::error_code error;
    fs::path const resolved = fs::canonical(path, error);
    if (!error) return FromUTF8(resolved);

    fs::path const item(path);
    if (String const name = FromUTF8(item.filename()); name.length() > kLongestName) {
        throw xOSFileError(kErrFileNameTooLong, name.c_str(), ToUCharPtr(kLongestName).c_str());
    }
    fs::path const folder = fs::canonical(item.has_parent_path() ? item.parent_path() : ".", error);
    return FromUTF8(error ? item : folder / item.filename());
}

MemPtr<UChar> GetTempDir_NS() {
    char const* const shared = ::secure_getenv("TMPDIR");
    fs::path folder = shared && *shared ? shared : "/tmp";
    folder /= "kestrimor-" + std::to_string(::geteuid());
    ::mkdir(folder.c_str(), S_IRWXU);
    if (!IsPrivateFolder(folder)) return MemPtr<UChar>();

    String const path(folder.c_str());
    MemPtr<UChar> buffer(path.length() + 1);
    std::ranges::copy(path, buffer.get());
    return buffer;
}

constinit smart_ptr<I_Disk_Location>& I_Disk_Location::spAppLocation = *gAppLocation;

smart_ptr<I_Disk_Location> I_Disk_Location::GetAppLocation() {
    std::lock_guard const lock(gAppLocationMutex);
    if (!spAppLocation) {
        spAppLocation = CreateDiskLocation(GetPath(FindAppFolderCopy()).c_str());
        spAppLocation->put_IsDirectory(true);
    }
    return spAppLocation;
}

void I_Disk_Location::SetAppLocation(smart_ptr<I_Disk_Location> location) {
    std::lock_guard const lock(gAppLocationMutex);
    spAppLocation.swap(location);
}

smart_ptr<I_Disk_Location> I_Disk_Location::GetTempDir() { return CreateDiskLocation(GetTempDir_NS().get()); }

smart_ptr<I_Disk_Location> I_Disk_Location::GetTempFile(char const*) {
    std::random_device random;
    String name;
    for (int i = 0; i < 4; ++i) name.addUInt(random());
    return query<I_Disk_Location>(GetTempDir()->get_ChildLocation(name));
}

}  // namespace qmx
