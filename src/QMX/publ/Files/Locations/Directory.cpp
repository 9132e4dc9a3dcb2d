#include "QMX/publ/Files/Locations/Directory.h"

#include <fcntl.h>
#include <sys/stat.h>

#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Util_classes/Conversions/StConverters.h"

namespace qmx {

bool Directory::IsFolder(DIR* stream, dirent const& entry) {
    if (entry.d_type != DT_UNKNOWN) return entry.d_type == DT_DIR;
    struct stat status{};
    return ::fstatat(::dirfd(stream), entry.d_name, &status, AT_SYMLINK_NOFOLLOW) == 0 && S_ISDIR(status.st_mode);
}

bool Directory::StartIteration() {
    mStream.reset(mFolder ? ::opendir(StFromUTF16(mFolder->get_Path()).c_str()) : nullptr);
    return mStream != nullptr;
}

smart_ptr<I_Disk_Location> Directory::NextItem() {
    dirent const* const entry = mStream ? ::readdir(mStream.get()) : nullptr;
    if (!entry) return nullptr;

    String path = mFolder->get_Path();
    if (!path.view().ends_with(I_Disk_Location::sPathDelimiterU)) path += I_Disk_Location::sPathDelimiterU;
    path += entry->d_name;
    auto const item = make_smart<Location>(&path);
    item->put_IsDirectory(IsFolder(mStream.get(), *entry));
    return item;
}

}  // namespace qmx
