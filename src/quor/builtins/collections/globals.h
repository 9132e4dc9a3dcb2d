#pragma once

#include "quor/builtins/collections/HashMap.h"
#include "quor/core/text/String.h"

namespace quor {

/// The one table for names that a host adds to its scripting environments. It starts empty. Scripts read it as
/// `quor.globals`; the library never does.
HashMap<String, Any> const& globals();

}  // namespace quor
