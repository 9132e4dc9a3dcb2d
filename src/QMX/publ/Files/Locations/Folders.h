#pragma once

#include "QMX/publ/Files/I_Disk_Location.h"

// Making folders. A failure is not reported: it shows as a location that does not exist.

namespace qmx {

/// Makes the folder `name` in `parent`, unless it is there already. Empty for an empty or undefined parent.
smart_ptr<I_Location> CreateFolder(smart_ptr<I_Location> parent, UChar const* name);
smart_ptr<I_Location> CreateFolder(smart_ptr<I_Location> parent, char const* name);

/// The child `name` of `parent`, made as a folder if it is a disk location that does not exist.
smart_ptr<I_Location> PrepareFolder(smart_ptr<I_Location> parent, UChar const* name);
smart_ptr<I_Location> PrepareFolder(smart_ptr<I_Location> parent, char const* name);

/// `folder` itself if it is empty or exists; otherwise a folder of its name, made in the application's folder.
smart_ptr<I_Disk_Location> PrepareAppRelativeFolderLocation(smart_ptr<I_Disk_Location> folder);

}  // namespace qmx
