#pragma once

#include <atomic>
#include <cstdint>
#include <forward_list>
#include <utility>
#include <vector>

#include "quor/core/callable/I_Callable.h"
#include "quor/core/object/dependents.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

enum class lazy_policy : uint32_t {
    CACHED = 0,    ///< Keeps its sources, and computes again after they change or after `invalidate`.
    DEFERRED = 1,  ///< Computes on first access or at its last release, whichever comes first.
    EAGER = 2,     ///< Behaves as LAZY.
    LAZY = 3,      ///< Computes once, on first access.
};

struct evaluating_thread;
class watchers_notifier;

/// The result of a function for fixed arguments, computed when somebody needs it. An Error is a result like any other.
///
/// Whoever needs the value first runs the function, with no lock held; the others wait for it. A thread that would
/// have to wait for itself, also by way of other threads, gets the Error "Recursion detected!" instead. So does one
/// whose stack is used up. What comes of a lack of stack or memory is not kept: the next request computes again.
class object_value_computed final : public object_value {
public:
    static constexpr object_kind kKind = object_kind::computed;

    object_value_computed(lazy_policy policy, I_Callable_Generic function, value_vector arguments) noexcept;

    /// A value that is evaluated from the start.
    object_value_computed(std::in_place_t, Any value);

    lazy_policy policy() const noexcept { return policy_; }
    bool is_evaluated() const noexcept {
        uint32_t const era = result_era_.load(std::memory_order_acquire);
        return era == kForever || era == s_era.load(std::memory_order_relaxed);
    }
    bool is_requested() const noexcept { return requested_.load(std::memory_order_relaxed); }

    /// Both are empty once a value that is not CACHED has let go of its sources.
    I_Callable_Generic source_func() const noexcept;
    value_vector source_args() const;

    /// The declared result type of the function.
    Type source_result_type() const;

    /// The result, which may itself be lazy.
    Any evaluate() { return policy_ != lazy_policy::CACHED && is_evaluated() ? result_ : evaluate_impl(); }

    /// The result if there is one already, else an empty handle.
    Any peek() const noexcept;

    /// Evaluates on the thread pool and then calls `callback`, which may be empty, there. If the value is evaluated
    /// already, the callback is called at once.
    void evaluate_async(I_Callable_Generic const& callback);

    /// Drops the result of a CACHED value, and those of all CACHED values computed from it. Then each of them sends
    /// RESET to its watchers.
    void invalidate();

    /// Outdates a CACHED value: moves its result to `results` and its watchers to `watched`. If another thread is
    /// evaluating it, that result will not be kept. Returns false if the values computed from it need no outdating.
    bool outdate(value_vector& results, std::vector<watchers_notifier>& watched) noexcept;

    /// Outdates every CACHED value. It allocates nothing, so it is what remains when memory runs out.
    static void outdate_all() noexcept { ++s_era; }

    /// Whether this thread runs the value's function. A change that the function makes does not outdate its result.
    bool is_computed_by_this_thread() const noexcept;

    /// Waits for an evaluation that runs elsewhere; without limit unless `milliseconds` is positive. Returns false when
    /// the time is over, or the evaluation has ended without a result to keep, or will not begin as the pool is ending.
    bool wait_for(int milliseconds) const;

private:
    class evaluation;

    Any evaluate_impl();

    /// Returns false, without waiting, if the evaluation can only end after this thread's own work.
    bool await_evaluation(uint32_t finished_before) const;

    /// Waits until an evaluation has ended, but at most for a moment. The main thread also yields from time to time.
    void wait_a_moment(uint32_t finished_before) const;

    void depend_on(I_Callable_Generic const& function, value_vector const& arguments);
    void depend_on(Any source, std::forward_list<dependency>::iterator& latest);
    void depend_on_outdated_sources();

    void on_release_last_strong() noexcept override;

    // What `result_era_` may be besides a number that `s_era` has had.
    static constexpr uint32_t kNever = 0;             // There is no result yet.
    static constexpr uint32_t kOutdatedByItself = 1;  // No result yet: the running function has changed its sources.
    static constexpr uint32_t kOutdated = 2;          // Neither the old result nor that of a running evaluation counts.
    static constexpr uint32_t kForever = UINT32_MAX;  // The result is never outdated.
    static inline constinit std::atomic<uint32_t> s_era{3};

    lazy_policy const policy_;
    std::atomic<uint32_t> result_era_{kNever};  // A result counts while this equals `s_era`.
    std::atomic<bool> requested_{false};
    std::atomic<bool> gave_no_result_{false};      // Whether the latest evaluation kept none.
    mutable std::atomic<bool> is_awaited_{false};  // Whether a thread has been in `wait_a_moment`.
    std::atomic<uint32_t> finished_evaluations_{0};
    std::atomic<evaluating_thread const*> owner_{nullptr};  // Changes under the lock.

    // Guarded by the lock. If the value is not CACHED, `result_` is written once, before `result_era_`, and then read
    // without the lock.
    I_Callable_Generic function_;
    value_vector arguments_;
    Any result_type_;
    Any result_;

    // Only the evaluating thread changes this list. It is the last member and so destroyed first: until then, a changed
    // source may still use this value.
    std::forward_list<dependency> sources_;
};

}  // namespace quor::internal
