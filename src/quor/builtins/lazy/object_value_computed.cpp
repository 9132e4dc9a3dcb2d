#include "quor/builtins/lazy/object_value_computed.h"

#include <pthread.h>

#include <algorithm>
#include <bit>
#include <chrono>
#include <unordered_set>

#include "quor/builtins/lazy/outdating.h"
#include "quor/builtins/lazy/thread_pool.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/core/callable/closure.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/main_thread.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/object/watchers_notifier.h"
#include "quor/core/support/immortal.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/support/timed_wait.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

/// A thread as the others see it when they look for a deadlock. What the yield hook evaluates within a wait counts as
/// the work of a thread of its own, because it may end before that wait does.
struct evaluating_thread {
    /// Whether `other` is this thread, or cannot go on before this one has ended.
    bool holds_up(evaluating_thread const* other) const noexcept {
        evaluating_thread const* thread = this;
        while (thread && thread != other) thread = thread->interrupted;
        return thread != nullptr;
    }

    evaluating_thread const* interrupted = nullptr;  ///< The one whose wait runs the yield hook.
};

namespace {

/// How far a chain of lazy values is followed: each may make the next one.
constexpr uint32_t kMaxLinks = 1 << 16;

constinit thread_local evaluating_thread t_outermost;
constinit thread_local evaluating_thread const* t_current = nullptr;  // Null until the first wait.

evaluating_thread const* this_thread() noexcept { return t_current ? t_current : &t_outermost; }

class registered_wait;
constinit spin_lock g_waits_lock;
constinit immortal<std::vector<registered_wait*>> g_waits;

/// Enters a wait of this thread among all waits for a scope, unless that would close a ring.
class [[nodiscard]] registered_wait {
public:
    explicit registered_wait(std::atomic<evaluating_thread const*> const& owner) : awaited_owner_(owner) {
        spin_guard const guard(g_waits_lock);
        // The waits that have to end before this one are moved to the front, up to `last`.
        auto next = g_waits->begin(), last = next;
        for (registered_wait const* wait = this;; wait = *next++) {
            evaluating_thread const* const awaited = wait->awaited_owner_.load();
            if (hook_.interrupted->holds_up(awaited)) return;
            last = std::partition(last, g_waits->end(), [awaited](registered_wait const* other) {
                return other->hook_.interrupted->holds_up(awaited);
            });
            if (next == last) break;
        }
        g_waits->push_back(this);
        t_current = &hook_;
        registered_ = true;
    }

    ~registered_wait() {
        if (would_deadlock()) return;
        spin_guard const guard(g_waits_lock);
        std::erase(*g_waits, this);
        // Where the hook switches between fibers all the same, a wait may end before one that began within it.
        for (registered_wait* const other : *g_waits)
            if (other->hook_.interrupted == &hook_) other->hook_.interrupted = hook_.interrupted;
        t_current = hook_.interrupted;
    }

    bool would_deadlock() const noexcept { return !registered_; }

private:
    /// The owner of the awaited evaluation.
    std::atomic<evaluating_thread const*> const& awaited_owner_;
    evaluating_thread hook_{this_thread()};
    bool registered_ = false;
};

// A new process lacks the threads that its parent's waits belong to.
[[maybe_unused]] int const atfork_error = pthread_atfork([] { g_waits_lock.lock(); }, [] { g_waits_lock.unlock(); },
                                                         [] { g_waits->clear(), g_waits_lock.unlock(); });

bool was_interrupted(Any const& result) noexcept try {
    if (Error const error = raw_error(result))
        if (std::exception_ptr const cause = error.cause()) std::rethrow_exception(cause);
    return false;
} catch (interruption const&) {
    return true;
} catch (...) {
    return false;
}

void deliver(I_Callable_Generic const& callback, Any const& result) {
    if (callback) (void)(callback.parameterCount() != 0 ? callback(result) : callback());
}

String name_of(I_Callable_Generic const& function) {
    I_HasName const named = I_HasName::cast(function);
    return named ? named.name() : String();
}

}  // namespace

/// This thread's turn at running the function. However it ends, the waiting threads are woken.
class object_value_computed::evaluation {
public:
    explicit evaluation(object_value_computed& value) noexcept : value_(value) { t_innermost = this; }
    evaluation(evaluation const&) = delete;

    ~evaluation() {
        t_innermost = outer_;
        {
            spin_guard const guard(value_.lock());
            value_.owner_ = nullptr;
            value_.gave_no_result_ = !value_.is_evaluated();
            ++value_.finished_evaluations_;
        }
        value_.finished_evaluations_.notify_all();
        if (value_.is_awaited_) wake_timed(value_.finished_evaluations_);
    }

    Any run() {
        if (stack_is_nearly_exhausted() || (outer_ && outer_->has_given_up())) return error_recursion();
        I_Callable_Generic const function = value_.source_func();
        value_vector const arguments = value_.source_args();
        if (value_.policy_ == lazy_policy::CACHED) value_.depend_on(function, arguments);

        Any result = function.callWith(argument_span(arguments));
        keep(result, function);
        return result;
    }

private:
    /// Functions that go on after a refusal ask again for what was not kept, which takes twice as long with every
    /// level. So after many refusals a nested evaluation may begin no further one.
    bool has_given_up() const noexcept { return outer_ && refusals() > 256; }

    /// How often the stack has been used up since this evaluation began.
    size_t refusals() const noexcept { return stack_refusal_count() - refusals_before_; }

    void keep(Any const& result, I_Callable_Generic const& function) {
        // A lack of stack or memory says nothing about the value, nor does an interruption.
        if (refusals() > 0 || BadAlloc::is_the_instance(result) || was_interrupted(result)) return;
        if (value_.result_era_ == kOutdatedByItself) value_.depend_on_outdated_sources();

        bool const lets_go = value_.policy_ != lazy_policy::CACHED;
        Any result_type = lets_go ? catching([&]() -> Any { return function.resultType(); }) : Any();

        Any kept = result;

        // `run` still holds the sources, so none of them is released for the last time under the lock.
        spin_guard const guard(value_.lock());
        if (value_.result_era_ == kOutdated) return;
        if (lets_go) {
            if (!is_error_result(result_type)) value_.result_type_.swap(result_type);
            value_.function_ = empty_handle<I_Callable_Generic>();
            value_.arguments_.clear();
        }
        value_.result_.swap(kept);
        value_.result_era_.store(lets_go ? kForever : era_, std::memory_order_release);
    }

    static inline constinit thread_local evaluation const* t_innermost = nullptr;

    object_value_computed& value_;
    evaluation const* const outer_ = t_innermost;
    size_t const refusals_before_ = stack_refusal_count();
    uint32_t const era_ = s_era;
};

object_value_computed::object_value_computed(lazy_policy policy, I_Callable_Generic function,
                                             value_vector arguments) noexcept
    : object_value(kKind), policy_(policy), function_(std::move(function)), arguments_(std::move(arguments)) {}

object_value_computed::object_value_computed(std::in_place_t, Any value)
    : object_value(kKind),
      policy_(lazy_policy::LAZY),
      result_era_(kForever),
      requested_(true),
      function_(empty_handle<I_Callable_Generic>()),
      result_type_(Type(class_of(value))),
      result_(std::move(value)) {}

I_Callable_Generic object_value_computed::source_func() const noexcept {
    spin_guard const guard(lock());
    return function_;
}

value_vector object_value_computed::source_args() const {
    spin_guard const guard(lock());
    return arguments_;
}

Type object_value_computed::source_result_type() const {
    if (I_Callable_Generic const function = source_func()) return function.resultType();
    return result_type_ ? as_handle<Type>(result_type_) : Any::getType();
}

Any object_value_computed::peek() const noexcept {
    spin_guard const guard(lock());
    return is_evaluated() ? result_ : Any();
}

Any object_value_computed::evaluate_impl() {
    requested_.store(true, std::memory_order_relaxed);
    for (;;) {
        uint32_t finished_before;
        bool my_turn;
        {
            spin_guard const guard(lock());
            if (is_evaluated()) return result_;
            finished_before = finished_evaluations_;
            my_turn = !owner_;
            if (my_turn) {
                owner_ = this_thread();
                result_era_.store(kNever, std::memory_order_relaxed);
                gave_no_result_ = false;
            }
        }
        if (my_turn) return evaluation(*this).run();
        // The main thread's yield hook may throw to end the wait.
        Any const failure = catching([&]() -> Any {
            return stack_is_nearly_exhausted() || !await_evaluation(finished_before) ? error_recursion() : Any();
        });
        if (failure) return failure;
    }
}

bool object_value_computed::await_evaluation(uint32_t finished_before) const {
    registered_wait const wait(owner_);
    if (wait.would_deadlock()) return false;
    if (is_main_thread()) {
        while (finished_evaluations_ == finished_before) wait_a_moment(finished_before);
    } else {
        finished_evaluations_.wait(finished_before);
    }
    return true;
}

void object_value_computed::wait_a_moment(uint32_t finished_before) const {
    constexpr std::chrono::milliseconds kMoment(1);
    static constinit std::chrono::steady_clock::time_point next_yield;
    if (is_main_thread() && std::chrono::steady_clock::now() >= next_yield) {
        yield();
        next_yield = std::chrono::steady_clock::now() + kMoment;
    }
    is_awaited_ = true;
    wait_at_most(kMoment, finished_evaluations_, finished_before);
}

/// Runs before each evaluation, because a lazy source may have another result by now.
void object_value_computed::depend_on(I_Callable_Generic const& function, value_vector const& arguments) {
    auto latest = sources_.before_begin();
    depend_on(function, latest);
    for (Any const& argument : arguments) depend_on(argument, latest);
    sources_.erase_after(latest, sources_.end());
}

/// Makes the value depend on `source` and, if that is lazy, on its result too.
void object_value_computed::depend_on(Any source, std::forward_list<dependency>::iterator& latest) {
    Any landmark;
    for (uint32_t links = 1; links < kMaxLinks; ++links) {
        source = resolve_if_weak(source);
        if (source.is(object_kind::none) || source.get() == landmark.get()) return;
        if (std::has_single_bit(links)) landmark = source;
        if (std::next(latest) == sources_.end()) sources_.emplace_after(latest, *this);
        source.get()->add_dependent(*++latest);
        if (!source.is(object_kind::computed)) return;
        source = source.object<object_value_computed>().evaluate();
    }
}

/// Once the function has outdated a lazy source, that source reports no further change. So the value depends directly
/// on the sources of that source.
void object_value_computed::depend_on_outdated_sources() {
    std::unordered_set<object_value const*> known;
    value_vector outdated{Any::share(this)};
    while (!outdated.empty()) {
        Any const value = std::move(outdated.back());
        outdated.pop_back();
        value_vector sources = value.object<object_value_computed>().source_args();
        sources.push_back(value.object<object_value_computed>().source_func());
        for (Any& source : sources) {
            source = resolve_if_weak(source);
            if (source.is(object_kind::none) || !known.insert(source.get()).second) continue;
            source.get()->add_dependent(sources_.emplace_front(*this));
            if (is_lazy_result(source)) outdated.push_back(std::move(source));
        }
    }
}

void object_value_computed::evaluate_async(I_Callable_Generic const& callback) {
    if (is_evaluated()) return deliver(callback, evaluate());
    requested_.store(true, std::memory_order_relaxed);
    gave_no_result_ = false;

    I_Callable_Generic task = closure(
        [self = Any::share(this), callback] { deliver(callback, self.object<object_value_computed>().evaluate()); });
    String const name = name_of(source_func());
    task.object<object_value_callable>().rename(name.isEmpty() ? name_of(callback) : name);
    thread_pool::instance()->add_task(std::move(task));
}

void object_value_computed::invalidate() {
    outdating outdated;
    outdated.add(Any::share(this));
    outdated.finish();
}

bool object_value_computed::outdate(value_vector& results, std::vector<watchers_notifier>& watched) noexcept {
    if (policy_ != lazy_policy::CACHED) return false;
    spin_guard const guard(lock());
    uint32_t const era = result_era_;
    if (era == kOutdated) return false;
    bool const had_result = era > kOutdated;
    bool const is_own_change = !had_result && is_computed_by_this_thread();
    result_era_ = is_own_change ? kOutdatedByItself : kOutdated;
    if (!had_result) return !is_own_change;
    try {
        results.emplace_back();
        results.back().swap(result_);
        watchers_notifier watchers(this);
        if (watchers) watched.push_back(std::move(watchers));
    } catch (std::bad_alloc const&) {
        // Out of memory: the old result may stay until there is a new one, and the watchers are not told.
    }
    return true;
}

bool object_value_computed::is_computed_by_this_thread() const noexcept { return this_thread()->holds_up(owner_); }

bool object_value_computed::wait_for(int milliseconds) const {
    auto const deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    for (;;) {
        uint32_t const finished_before = finished_evaluations_;
        bool const is_over = milliseconds > 0 && std::chrono::steady_clock::now() >= deadline;
        bool const never_begins = !owner_ && thread_pool::is_stopping();
        if (is_evaluated() || gave_no_result_ || is_over || never_begins) return is_evaluated();
        wait_a_moment(finished_before);
    }
}

void object_value_computed::on_release_last_strong() noexcept {
    if (policy_ != lazy_policy::DEFERRED || is_evaluated()) return destroy();
    revive_and_destroy(
        [](Any const& self) noexcept { catching([&] { return self.object<object_value_computed>().evaluate(); }); });
}

bool is_lazy_result(Any const& result) noexcept {
    auto const* lazy = result.object_if<object_value_computed>();
    return lazy && !lazy->is_evaluated();
}

bool is_lazy_error_result(Any const& result) noexcept {
    auto const* lazy = result.object_if<object_value_computed>();
    return is_error_result(lazy ? lazy->peek() : result);
}

Any result_unwrap_lazy(Any const& result) { return result.object<object_value_computed>().evaluate(); }

}  // namespace quor::internal
