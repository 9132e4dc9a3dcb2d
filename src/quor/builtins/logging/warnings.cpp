/*
 * Keeps the enabled warnings as bits of one atomic number and offers scripts the two functions
 * that read and change it.
 */
#include "quor/builtins/logging/warnings.h"

#include <atomic>

#include "quor/core/module/module_builder.h"

namespace quor {
namespace {

constinit std::atomic<uint32_t> g_warnings{0};

void define_functions(internal::module_builder& m) {
    m.function<&is_warning_enabled>("is_warning_enabled", "id").doc("Returns TRUE if a warning is enabled.");
    m.function<&set_warning_enabled>("set_warning_enabled", "id, on").doc("Enables/disables a warning.");
}

internal::module_registration const registration("quor", define_functions);

}  // namespace

bool is_warning_enabled(WarningID id) noexcept { return g_warnings.load() & static_cast<uint32_t>(id); }

void set_warning_enabled(WarningID id, bool on) noexcept {
    auto const bits = static_cast<uint32_t>(id);
    // Atomic updates keep changes that other threads make to other bits: from 256, enabling 2
    // gives 258, and disabling 256 then leaves 2.
    on ? g_warnings.fetch_or(bits) : g_warnings.fetch_and(~bits);
}

}  // namespace quor
