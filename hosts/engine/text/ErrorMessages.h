#pragma once

#include "QMX/publ/Util_classes/Strings/String.h"

namespace kestrimor::engine {

/// The message for an error code of the foundation: the first parameter where that tells enough. It serves as
/// `qmx::gpFormatErrorMessage`.
qmx::String FormatErrorMessage(unsigned code, qmx::UChar const* const* parameters);

}  // namespace kestrimor::engine
