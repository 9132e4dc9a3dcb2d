#pragma once

#include "QMX/publ/Base/UChar.h"

namespace qmx {

/// Whether the text is exactly one JSON value, with blanks around it at most. The readers of this
/// library take more than JSON allows, so none of them can tell. Nesting beyond 512 levels gives false.
bool IsOneJsonValue(UStringView text);

}  // namespace qmx
