#pragma once

#include "quor/core/handle/Any.h"

namespace quor {

/// Adds a watcher to the object until the returned subscription is released.
I_Callable<None> subscribe(Any const& object, I_Callable<None> const& watcher);

}  // namespace quor
