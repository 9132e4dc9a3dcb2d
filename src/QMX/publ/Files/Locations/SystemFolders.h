#pragma once

#include <string>

#include "QMX/publ/Base/MemPtr.h"
#include "QMX/publ/Util_classes/Strings/String.h"

// The folders that the system gives the process. Most callers want `I_Disk_Location`'s static functions instead.

namespace qmx {

/// The folder that holds the executable; the current folder when the system does not tell.
std::string FindAppFolderCopy();

/// The absolute form of a UTF-8 path, with its links resolved. The last component need not exist; if it does not and
/// has more than 255 characters, `xOSFileError` is thrown. A path that cannot be resolved is returned as it is.
String GetPath(std::string const& path);

/// The zero-terminated path of this user's folder under $TMPDIR or /tmp, made if need be. An empty buffer when the
/// folder cannot be made, or when what has its name is not a folder of this user that is closed to all others.
MemPtr<UChar> GetTempDir_NS();

}  // namespace qmx
