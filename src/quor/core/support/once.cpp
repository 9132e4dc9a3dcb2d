/*
 * Serialises the making of process-wide values and holds back their publication until the
 * outermost guard ends. Making a value takes a guard, runs its maker and queues the cell. When the
 * depth returns to 0, the guard marks the queued cells ready, unlocks, and then runs the postponed
 * calls.
 */
#include "quor/core/support/once.h"

#include <mutex>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "quor/core/class/kernel_classes.h"
#include "quor/core/handle/Any.h"
#include "quor/core/support/immortal.h"

namespace quor::internal {
namespace {

struct postponed_call {
    void (*action)(Any const& subject);
    Any subject;
};

struct definition_state {
    std::recursive_mutex mutex;
    int depth = 0;
    bool kernel_defined = false;
    once_base* unpublished = nullptr;
    std::vector<postponed_call> postponed;
};

constinit immortal<definition_state> g_definitions;
constinit thread_local bool t_is_defining = false;

}  // namespace

definition_guard::definition_guard() {
    std::unique_lock lock(g_definitions->mutex);
    t_is_defining = true;
    if (++g_definitions->depth == 1 && !g_definitions->kernel_defined) {
        try {
            define_kernel_classes();
        } catch (...) {
            // No destructor runs for a constructor that throws, so the depth and the flag are
            // undone here; `lock` frees the mutex.
            --g_definitions->depth;
            t_is_defining = false;
            throw;
        }
        g_definitions->kernel_defined = true;
    }
    // Leaves the mutex locked, for the destructor to unlock.
    lock.release();
}

definition_guard::~definition_guard() {
    std::vector<postponed_call> due;
    if (--g_definitions->depth == 0) {
        // A value made under a nested guard may refer to one still being made, so no cell becomes
        // ready before depth 0.
        while (once_base* cell = g_definitions->unpublished) {
            g_definitions->unpublished = cell->next_unpublished_;
            cell->ready_.store(true, std::memory_order_release);
        }
        due.swap(g_definitions->postponed);
        t_is_defining = false;
    }
    g_definitions->mutex.unlock();

    for (auto const& [action, subject] : due) {
        try {
            action(subject);
        } catch (...) {
        }
    }
}

bool definition_guard::postpone(void (*action)(Any const& subject), Any const& subject) noexcept {
    if (!t_is_defining) return false;
    try {
        g_definitions->postponed.push_back({action, subject});
    } catch (std::bad_alloc const&) {
    }
    return true;
}

void once_base::make_once(char const* name, void* storage, maker make, void const* context) {
    definition_guard const guard;
    // Until the outermost guard ends, a made cell is not `ready()`, so this thread can come here
    // again and must not construct the value twice.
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

void once_base::stop_counting(Any const& value) noexcept { value.get()->make_static(); }

}  // namespace quor::internal
