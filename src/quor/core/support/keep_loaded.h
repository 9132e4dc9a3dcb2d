#pragma once

namespace quor::internal {

/// Keeps the shared object in which the address lies loaded until the process ends. The runtime asks for it before it
/// remembers a plug-in's classes and functions, as those never go. Inside a `definition_guard`, it is done as that
/// ends.
void keep_loaded(void const* address) noexcept;

}  // namespace quor::internal
