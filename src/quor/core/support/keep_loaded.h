#pragma once

namespace quor::internal {

/// Keeps the shared object in which the address lies loaded until the process ends. The runtime asks for it before it
/// remembers a plug-in's classes and functions, as those never go.
///
/// It may wait for a thread that loads a plug-in, whose start may define a class: ask it outside of `definition_guard`.
void keep_loaded(void const* address) noexcept;

}  // namespace quor::internal
