#include "quor/core/support/seeded_hash.h"

#include <unistd.h>

namespace quor::internal {

constinit hash_seed g_hash_seed{};

namespace {

/// Ahead of other initialisers, which may fill tables.
[[gnu::constructor(101)]] void choose_seed() noexcept {
    if (getentropy(&g_hash_seed, sizeof g_hash_seed) != 0) {
        // A kernel without random numbers still loads each process at addresses of its own.
        auto const address = reinterpret_cast<uintptr_t>(&g_hash_seed);
        g_hash_seed = {address, address * 0x9E3779B97F4A7C15, address * 0xD6E8FEB86659FD93};
    }
    g_hash_seed.multiplier |= 1;
    g_hash_seed.wide_multiplier |= 1;
}

}  // namespace
}  // namespace quor::internal
