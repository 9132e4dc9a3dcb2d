#include "quor/core/support/once.h"

#include <mutex>
#include <stdexcept>
#include <string>
#include <utility>

#include "quor/core/class/kernel_classes.h"
#include "quor/core/support/immortal.h"

namespace quor::internal {
namespace {

struct definition_state {
    std::recursive_mutex mutex;
    int depth = 0;
    bool kernel_defined = false;
    once_base* unpublished = nullptr;
};

constinit immortal<definition_state> g_definitions;

}  // namespace

definition_guard::definition_guard() {
    std::unique_lock lock(g_definitions->mutex);
    if (++g_definitions->depth == 1 && !g_definitions->kernel_defined) {
        try {
            define_kernel_classes();
        } catch (...) {
            --g_definitions->depth;
            throw;
        }
        g_definitions->kernel_defined = true;
    }
    lock.release();
}

definition_guard::~definition_guard() {
    if (--g_definitions->depth == 0) {
        while (once_base* cell = g_definitions->unpublished) {
            g_definitions->unpublished = cell->next_unpublished_;
            cell->ready_.store(true, std::memory_order_release);
        }
    }
    g_definitions->mutex.unlock();
}

void once_base::make_once(char const* name, void* storage, maker make, void const* context) {
    definition_guard const guard;
    if (stage_ == stage::made) return;
    if (in_progress())
        throw std::runtime_error(std::string("Recursive call detected while initializing class: ") + name);

    stage_ = stage::making;
    try {
        make(storage, context);
    } catch (...) {
        stage_ = stage::empty;
        throw;
    }
    stage_ = stage::made;
    next_unpublished_ = std::exchange(g_definitions->unpublished, this);
}

}  // namespace quor::internal
