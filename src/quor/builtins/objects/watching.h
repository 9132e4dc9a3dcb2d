#pragma once

#include "quor/core/callable/I_Callable.h"

// A handler is called with as many of the message id and its value as it has parameters. A target that is a lazy value
// or a weak reference counts as what it stands for.

namespace quor {

/// Adds the handler to the target's watchers, also if it is there already. It is called for the last time when the
/// target is destroyed: the locals that it refers to must outlive the target, or use `subscribe`.
Result<None> watch(Any const& target, I_Callable<None> const& handler) noexcept;

/// Removes one registration of this very callable. Returns whether there was one.
bool unwatch(Any const& target, I_Callable<None> const& handler);

/// Watches the target until the returned subscription is released. The subscription does not keep the target alive.
/// A notification under way may still call the handler once, so let it own what it uses.
/// If `watch` refuses, the subscription is returned all the same, and hears nothing.
I_Callable<None> subscribe(Any const& target, I_Callable<None> const& handler);

}  // namespace quor
