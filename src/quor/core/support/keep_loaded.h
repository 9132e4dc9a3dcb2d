#pragma once

namespace quor::internal {

/// Keeps the shared object that holds a function loaded until the process ends. Inside a `definition_guard`, it does so
/// when the guard ends.
void keep_loaded(void const* function) noexcept;

/// A variable of this type keeps the shared object that it belongs to loaded until the process ends.
struct resident {
    resident() noexcept;
};

/// Runtime objects refer to the literals, functions and virtual tables of whoever makes them, and may outlive any
/// `dlclose`. So every shared object that includes the runtime's headers has a variable of its own here.
[[gnu::visibility("hidden")]] inline resident const g_resident;

}  // namespace quor::internal
