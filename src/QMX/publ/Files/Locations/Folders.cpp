#include "QMX/publ/Files/Locations/Folders.h"

#include <sys/stat.h>

#include <utility>

#include "QMX/publ/Files/Disk/SystemPath.h"

namespace qmx {
namespace {

constexpr mode_t kFolderMode = 0751;

smart_ptr<I_Location> ChildOf(smart_ptr<I_Location> const& parent, UChar const* name) {
    return parent ? parent->get_ChildLocation(name) : nullptr;
}

}  // namespace

smart_ptr<I_Location> CreateFolder(smart_ptr<I_Location> parent, UChar const* name) {
    if (smart_ptr<I_Location> const child = ChildOf(parent, name)) {
        ::mkdir(posix::SystemPath(child->get_Path()).c_str(), kFolderMode);
    }
    return ChildOf(parent, name);  // Made now, it knows that it is a folder.
}

smart_ptr<I_Location> CreateFolder(smart_ptr<I_Location> parent, char const* name) {
    return CreateFolder(std::move(parent), String(name).c_str());
}

smart_ptr<I_Location> PrepareFolder(smart_ptr<I_Location> parent, UChar const* name) {
    smart_ptr<I_Location> const child = ChildOf(parent, name);
    I_Disk_Location const* const onDisk = query<I_Disk_Location>(child);
    return onDisk && !onDisk->get_Exists() ? CreateFolder(std::move(parent), name) : child;
}

smart_ptr<I_Location> PrepareFolder(smart_ptr<I_Location> parent, char const* name) {
    return PrepareFolder(std::move(parent), String(name).c_str());
}

smart_ptr<I_Disk_Location> PrepareAppRelativeFolderLocation(smart_ptr<I_Disk_Location> folder) {
    if (!folder || folder->get_Exists()) return folder;
    return query<I_Disk_Location>(CreateFolder(I_Disk_Location::GetAppLocation(), folder->get_FileName().c_str()));
}

}  // namespace qmx
