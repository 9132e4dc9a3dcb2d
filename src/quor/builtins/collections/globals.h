#pragma once

#include "quor/builtins/collections/HashMap.h"
#include "quor/core/text/String.h"

namespace quor {

/// The one table through which a host adds names of its own to the scripting environments. It starts empty, and the
/// library itself never looks into it.
HashMap<String, Any> const& globals();

}  // namespace quor
