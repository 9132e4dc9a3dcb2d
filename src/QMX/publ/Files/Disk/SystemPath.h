#pragma once

#include <string>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx::posix {

/// A path in the form that system calls take.
inline std::string SystemPath(String const& path) {
    // A string keeps the narrow form that it makes, and other threads may be reading `path`.
    return String(path).getBufferA();
}

}  // namespace qmx::posix
