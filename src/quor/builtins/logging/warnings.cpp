#include "quor/builtins/logging/warnings.h"

#include <atomic>

namespace quor {
namespace {

constinit std::atomic<uint64_t> g_warnings{0};

}  // namespace

bool is_warning_enabled(WarningID id) noexcept {
    return g_warnings.load(std::memory_order_relaxed) & static_cast<uint64_t>(id);
}

void set_warning_enabled(WarningID id, bool on) noexcept {
    auto const bits = static_cast<uint64_t>(id);
    on ? g_warnings.fetch_or(bits, std::memory_order_relaxed) : g_warnings.fetch_and(~bits, std::memory_order_relaxed);
}

}  // namespace quor
