#include "quor/core/support/keep_loaded.h"

#include <dlfcn.h>
#include <link.h>

#include <atomic>
#include <new>

#include "quor/core/object/object_value_scalars.h"
#include "quor/core/support/once.h"

namespace quor::internal {
namespace {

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

/// Null for the program itself, which has no name.
link_map const* shared_object_at(void const* address) noexcept {
    dl_find_object found{};
    bool const is_found = _dl_find_object(const_cast<void*>(address), &found) == 0;
    return is_found && *found.dlfo_link_map->l_name ? found.dlfo_link_map : nullptr;
}

void keep(void const* address) noexcept {
    link_map const* const object = shared_object_at(address);
    // This library stays loaded by itself: it is linked with `-z nodelete`.
    if (!object || object == shared_object_at(&g_kept) || is_kept(object)) return;
    if (!dlopen(object->l_name, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE)) return;
    auto* const kept = new (std::nothrow) kept_object{object, g_kept};
    while (kept && !g_kept.compare_exchange_weak(kept->next, kept)) continue;
}

/// Puts `keep` off while this thread defines a class. It must not wait for the loader then: another thread may hold the
/// loader's lock, start a plug-in, and wait for a class. Returns false when there is no such definition, or no memory.
bool keep_after_definition(void const* address) noexcept try {
    auto const action = [](Any const& number) {
        keep(reinterpret_cast<void const*>(number.object<object_value_integer_base>().to_uint64()));
    };
    return definition_guard::postpone(action, reinterpret_cast<uintptr_t>(address));
} catch (std::bad_alloc const&) {
    return false;
}

}  // namespace

void keep_loaded(void const* function) noexcept {
    if (!keep_after_definition(function)) keep(function);
}

// The loader runs this constructor, so this thread has the loader's lock and need not wait for it.
resident::resident() noexcept { keep(this); }

}  // namespace quor::internal
