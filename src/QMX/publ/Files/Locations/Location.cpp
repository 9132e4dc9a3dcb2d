#include "QMX/publ/Files/Locations/Location.h"

#include <sys/stat.h>
#include <unistd.h>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Files/Disk/SystemPath.h"
#include "QMX/publ/Files/Names/PathNames.h"

namespace qmx {
namespace {

constexpr UChar kDelimiter = I_Disk_Location::sPathDelimiterU;

bool EndsInDelimiter(String const& path) { return path.view().ends_with(kDelimiter); }

void RemoveFinalDelimiter(String& path) {
    if (EndsInDelimiter(path)) path.truncate(path.length() - 1);
}

/// An empty path stays: a delimiter would make it the root.
void PrepareForChild(String& path) {
    if (!path.isEmpty() && !EndsInDelimiter(path) && !path.view().ends_with('\\')) path += kDelimiter;
}

}  // namespace

Location::Location(String const* path) {
    if (path) Location::put_Path(*path);
}

Location::Location(UChar const* path) {
    if (path) Location::put_Path(String(path));
}

Location::Location(Location const& other) : Implements(other), mPath(other.mPath), mFileName(other.mFileName) {}

Location& Location::operator=(Location const& other) {
    mPath = other.mPath;
    mFileName = other.mFileName;
    return *this;
}

smart_ptr<I_Location> Location::Clone() const { return make_smart<Location>(*this); }

void Location::put_Path(String const& path) {
    mPath = path;
    if (get_IsDirectory()) PrepareForChild(*mPath);
    UpdateFileName();
}

smart_ptr<I_Location> Location::get_ChildLocation(char const* name) const { return get_ChildLocation(String(name)); }

smart_ptr<I_Location> Location::get_ChildLocation(UChar const* name) const { return get_ChildLocation(String(name)); }

smart_ptr<I_Location> Location::get_ChildLocation(String const& name) const {
    if (!mPath) return nullptr;
    String path = *mPath;
    PrepareForChild(path);
    path += name;
    return make_smart<Location>(&path);
}

smart_ptr<I_Location> Location::get_ParentDirectory() const {
    String path = get_Path();
    RemoveFinalDelimiter(path);
    path.truncate(path.reverseFind(kDelimiter) + 1);
    auto const parent = make_smart<Location>(&path);
    parent->put_IsDirectory(true);
    return parent;
}

bool Location::get_IsDirectory() const {
    if (mIsDirectory) return *mIsDirectory;
    struct stat status{};
    return ::stat(posix::SystemPath(get_Path()).c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

void Location::put_IsDirectory(bool isDirectory) {
    mIsDirectory = isDirectory;
    if (get_Path().isEmpty()) return;
    RemoveFinalDelimiter(*mPath);
    if (isDirectory) *mPath += kDelimiter;
    UpdateFileName();
}

bool Location::get_Exists() const { return ::access(posix::SystemPath(get_Path()).c_str(), F_OK) == 0; }

void Location::UpdateFileName() { mFileName = ExtractNameFromFullPath(mPath->c_str()); }

I_Disk_Location* CreateDiskLocation(UChar const* path) { return new Location(path); }

I_Disk_Location* CreateDiskLocation(char const* path) {
    return CreateDiskLocation(path ? String(path).c_str() : nullptr);
}

I_Location* CreateRawLocation(UChar const* path) { return CreateDiskLocation(path); }

I_Location* CreateRawLocation(char const* path) { return CreateDiskLocation(path); }

bool CheckLocationExists(smart_ptr<I_Disk_Location> location) {
    if (location && location->get_Exists()) return true;
    throw xOSFileError(kErrFileNotFound, location ? location->get_Path().c_str() : nullptr);
}

}  // namespace qmx
