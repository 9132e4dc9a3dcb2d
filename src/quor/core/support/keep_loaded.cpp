#include "quor/core/support/keep_loaded.h"

#include <dlfcn.h>
#include <link.h>

#include <atomic>

namespace quor::internal {
namespace {

/// All zeros when there is none.
dl_find_object shared_object_at(void const* address) noexcept {
    dl_find_object found{};
    _dl_find_object(const_cast<void*>(address), &found);
    return found;
}

}  // namespace

void keep_loaded(void const* address) noexcept {
    // Most of what is registered is the runtime's own, which is linked to stay.
    static dl_find_object const runtime = shared_object_at(reinterpret_cast<void const*>(&keep_loaded));
    if (runtime.dlfo_map_start <= address && address < runtime.dlfo_map_end) return;

    // The program itself has no name.
    static constinit std::atomic<link_map const*> latest{};
    link_map const* const object = shared_object_at(address).dlfo_link_map;
    if (!object || object == latest || !*object->l_name) return;
    if (dlopen(object->l_name, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE)) latest = object;
}

}  // namespace quor::internal
