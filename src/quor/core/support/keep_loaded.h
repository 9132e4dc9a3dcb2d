#pragma once

namespace quor::internal {

/// Keeps the shared object that holds a function loaded until the process ends. Inside a `definition_guard`, it is done
/// as that ends.
void keep_loaded(void const* function) noexcept;

/// Keeps the shared object in which it lies loaded until the process ends.
struct resident {
    resident() noexcept;
};

/// Runtime objects refer to the literals, functions and virtual tables of whoever makes them, and may outlive any
/// `dlclose`. So every shared object that includes the runtime's headers has a variable of its own here.
[[gnu::visibility("hidden")]] inline resident const g_resident;

}  // namespace quor::internal
