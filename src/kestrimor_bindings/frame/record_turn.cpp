#include "kestrimor_bindings/frame/record_turn.h"

#include <array>
#include <atomic>
#include <chrono>
#include <mutex>

#include "quor/core/support/hash_mixing.h"
#include "quor/core/support/spin_lock.h"
#include "quor/core/support/timed_wait.h"

namespace quor::kestrimor {

/// The turns at tables whose addresses hash alike. There are many places, each with a cache line of its own, so that
/// threads with tables of their own rarely meet.
struct alignas(64) record_turn::place {
    static place& of(qmx::I_Table const* table) {
        static constinit std::array<place, 1024> places;
        return places[internal::spread_hash(reinterpret_cast<uintptr_t>(table)) >> 54];
    }

    bool is_free_for(record_turn const& next) const {
        for (record_turn const* turn = turns; turn; turn = turn->next_)
            if (turn->table_ == next.table_ && turn->thread_ != next.thread_) return false;
        return true;
    }

    void wait(std::unique_lock<internal::spin_lock>& guard) {
        has_sleepers = true;
        unsigned const seen = ends;
        guard.unlock();
        // `ends.wait` would yield first. On a busy machine, who loops over the records then takes turn after turn.
        internal::wait_at_most(std::chrono::nanoseconds::max(), ends, seen);
        guard.lock();
    }

    internal::spin_lock lock;
    record_turn* turns = nullptr;
    bool has_sleepers = false;       // Since the last count.
    std::atomic<unsigned> ends = 0;  // Counted if somebody sleeps.
};

void record_turn::take() {
    thread_ = std::this_thread::get_id();
    place& at = place::of(table_);
    std::unique_lock guard(at.lock);
    while (!at.is_free_for(*this)) at.wait(guard);
    next_ = std::exchange(at.turns, this);
}

void record_turn::leave() noexcept {
    place& at = place::of(table_);
    std::unique_lock guard(at.lock);
    record_turn** link = &at.turns;
    while (*link != this) link = &(*link)->next_;
    *link = next_;
    table_ = nullptr;
    if (!std::exchange(at.has_sleepers, false)) return;
    ++at.ends;
    guard.unlock();
    internal::wake_timed(at.ends);
}

}  // namespace quor::kestrimor
