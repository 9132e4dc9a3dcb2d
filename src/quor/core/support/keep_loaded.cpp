#include "quor/core/support/keep_loaded.h"

#include <dlfcn.h>
#include <link.h>

#include <atomic>
#include <new>

namespace quor::internal {
namespace {

/// All zeros when there is none.
dl_find_object shared_object_at(void const* address) noexcept {
    dl_find_object found{};
    _dl_find_object(const_cast<void*>(address), &found);
    return found;
}

/// A shared object that stays. The list only grows, so that a second request for one never waits for the loader.
struct kept_object {
    link_map const* const object;
    kept_object const* next;
};

constinit std::atomic<kept_object const*> g_kept{};

bool is_kept(link_map const* object) noexcept {
    for (kept_object const* kept = g_kept; kept; kept = kept->next)
        if (kept->object == object) return true;
    return false;
}

}  // namespace

void keep_loaded(void const* address) noexcept {
    // Most of what is registered is the runtime's own, which is linked to stay.
    static dl_find_object const runtime = shared_object_at(reinterpret_cast<void const*>(&keep_loaded));
    if (runtime.dlfo_map_start <= address && address < runtime.dlfo_map_end) return;

    // The program itself has no name.
    link_map const* const object = shared_object_at(address).dlfo_link_map;
    if (!object || !*object->l_name || is_kept(object)) return;
    if (!dlopen(object->l_name, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE)) return;

    auto* const kept = new (std::nothrow) kept_object{object, g_kept};
    while (kept && !g_kept.compare_exchange_weak(kept->next, kept)) continue;
}

}  // namespace quor::internal
