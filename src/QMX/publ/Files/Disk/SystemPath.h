#pragma once

#include <string>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx::posix {

/// A path in the form that system calls take.
inline std::string SystemPath(String const& path) {
    // A string keeps the narrow form that it makes, and other threads may be reading `path`.
    return String(path).getBufferA();
}

/// Whether this is a file that one program may replace or remove. Folders, devices and pipes are not, nor are links
/// such as `/dev/stdout`, which lead each program to what it has open, be it a file.
bool IsReplaceable(std::string const& path);

}  // namespace qmx::posix
