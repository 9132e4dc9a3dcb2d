#include "hosts/javascript/interpreter.h"

#include <pthread.h>
#include <time.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <mutex>
#include <new>
#include <vector>

#include "QMX/publ/Base/xException.h"
#include "hosts/javascript/Converter.h"
#include "hosts/javascript/heap.h"
#include "hosts/javascript/proxy.h"
#include "hosts/script/language.h"
#include "quor/builtins/members/properties.h"
#include "quor/core/error/Error.h"
#include "quor/core/support/immortal.h"
#include "quor/core/support/recursion_guard.h"

namespace kestrimor::javascript {
namespace {

constinit std::mutex g_mutex;
duk_context* g_main = nullptr;

/// The stacks that no call uses. There is room for all that exist.
constinit internal::immortal<std::vector<duk_context*>> g_idle;
constinit size_t g_context_count = 0;

std::chrono::nanoseconds read_clock(clockid_t clock) noexcept {
    timespec time{};
    ::clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

/// The processor time that `action` takes.
std::chrono::nanoseconds time_of(auto const& action) noexcept {
    auto const start = read_clock(CLOCK_THREAD_CPUTIME_ID);
    action();
    return read_clock(CLOCK_THREAD_CPUTIME_ID) - start;
}

void release_lock() noexcept {
    DroppedValues const dropped;
    g_mutex.unlock();
}

/// The interpreter's own collections go by its heap, which doesn't tell how much a proxy keeps in the runtime. So there
/// are others where the lock is given back: anybody may collect there, and nobody relies on what is garbage.
class Collections {
public:
    /// `pause` is in times of what the last one took. `spare` is how many more proxies there may be than were left.
    constexpr Collections(int pause, size_t spare) noexcept : pause_(pause), spare_(spare) {}

    bool is_due() noexcept {
        // Small calls leave nothing, and must notice neither collections nor the clock.
        proxies_ = std::min(proxies_, proxy_count());
        bool const is_urgent = proxy_count() > proxies_ + spare_ || g_large_blocks > kMaxLargeBlocks;
        if (!is_urgent && ++calls_ != 0) return false;
        return read_clock(CLOCK_MONOTONIC_COARSE) - end_.load() >= taken_ * pause_ * (is_urgent ? 1 : 10);
    }

    void collect_and_unlock() noexcept {
        // The ends of values may run scripts, which don't collect in turn.
        end_ = read_clock(CLOCK_MONOTONIC_COARSE) + std::chrono::seconds(10);
        taken_ = time_of([] { duk_gc(g_main, 0); });
        proxies_ = proxy_count();
        g_large_blocks = 0;
        auto const ending = time_of(release_lock);
        // Some may have been revived. Another thread's script may run for long, so this one does not wait for it.
        if (std::unique_lock const lock(g_mutex, std::try_to_lock); lock) proxies_ = proxy_count();
        end_ = read_clock(CLOCK_MONOTONIC_COARSE) + ending;
    }

private:
    static constexpr size_t kMaxLargeBlocks = 32 << 20;

    int const pause_;
    size_t const spare_;
    std::chrono::nanoseconds taken_{};
    std::atomic<std::chrono::nanoseconds> end_{};
    size_t proxies_ = 0;  // At the end of the last one, less those that went since.
    uint8_t calls_ = 0;
};

// Together they take a twentieth of the time at most.
constinit Collections g_while_scripts_run(29, 16);
constinit Collections g_when_none_runs(59, 0);

void unlock() noexcept {
    Collections& collections = g_idle->size() == g_context_count ? g_when_none_runs : g_while_scripts_run;
    collections.is_due() ? collections.collect_and_unlock() : release_lock();
}

/// The heap keeps it for good: as many exist as calls have ever been under way at once.
duk_context* create_context() {
    duk_context* created = nullptr;
    g_idle->reserve(g_context_count + 1);
    bool const succeeds = attempt(g_main, [&](duk_context* context) {
        duk_push_heap_stash(context);
        created = duk_get_context(context, duk_push_thread(context));
        duk_put_prop_index(context, -2, g_context_count);
    });
    duk_pop(g_main);
    if (!succeeds) throw std::bad_alloc();
    ++g_context_count;
    return created;
}

/// Moves the value on top of the stack to where the interpreter never frees it.
void put_in_stash(duk_context* context, void const* key) {
    duk_push_heap_stash(context);
    duk_push_sprintf(context, "%p", key);
    duk_pull(context, -3);
    duk_put_prop(context, -3);
    duk_pop(context);
}

/// An Error that a script threw by itself has this property.
constinit meta_property<Any> const kThrownBare{"__thrownBare__"};

/// Takes what tells more of the Error's cause than its message does.
void take_cause(Error const& error, Failure& failure) {
    try {
        if (std::exception_ptr const cause = error.cause()) std::rethrow_exception(cause);
    } catch (ScriptException const& exception) {
        failure.exception = exception.object;
    } catch (qmx::xException const& exception) {
        failure.code = exception.get_ErrorCode();
    } catch (...) {
        // Some other cause.
    }
}

}  // namespace

void create_interpreter() {
    std::lock_guard const lock(g_mutex);
    if (g_main) throw std::logic_error("JavaScript has been started already.");
    duk_context* const created = duk_create_heap(allocate, reallocate, release, nullptr, nullptr);
    if (!created) throw std::bad_alloc();
    // A child process may run scripts, so no script of another thread is to be cut off halfway.
    if (pthread_atfork([] { g_mutex.lock(); }, [] { g_mutex.unlock(); }, [] { g_mutex.unlock(); }) != 0) {
        duk_destroy_heap(created);
        throw std::bad_alloc();
    }
    g_main = created;
}

Entry::Entry() {
    std::unique_lock lock(g_mutex);
    if (!g_main) throw std::logic_error("JavaScript is not running.");
    if (g_idle->empty()) {
        context_ = create_context();
    } else {
        context_ = g_idle->back();
        g_idle->pop_back();
    }
    lock.release();
}

Entry::~Entry() {
    duk_set_top(context_, 0);
    g_idle->push_back(context_);
    unlock();
}

Exit::Exit(duk_context* context) noexcept : context_(context) {
    duk_suspend(context, &state_);
    unlock();
}

Exit::~Exit() {
    g_mutex.lock();
    duk_resume(context_, &state_);
}

void* keep(duk_context* context) {
    void* const address = duk_get_heapptr(context, -1);
    put_in_stash(context, address);
    return address;
}

Kept::~Kept() {
    if (!object_) return;
    try {
        in_javascript([this](duk_context* context) {
            duk_push_heap_stash(context);
            duk_push_sprintf(context, "%p", static_cast<void*>(this));
            duk_del_prop(context, -2);
        });
    } catch (...) {
        // Without memory, the object stays.
    }
}

void Kept::hold(duk_context* context) {
    duk_dup_top(context);
    put_in_stash(context, this);
    object_ = duk_get_heapptr(context, -1);
}

void Failure::take(duk_context* context) {
    auto const kept = std::make_shared<Kept>();
    attempt(context, [&](duk_context* active) {
        if (!duk_get_heapptr(active, -1)) return;
        kept->hold(active);
        exception = kept;
        is_bare = value_at(active, -1) != nullptr;
        if (!is_bare) duk_get_prop_string(active, -1, kErrorWithin);
        if (Any const* const value = value_at(active, -1)) error = *value;
        if (!is_bare && duk_get_prop_string(active, -2, "stack") && duk_is_string(active, -1) &&
            !duk_is_symbol(active, -1))
            stack = Converter(active).read_text();
    });
    duk_pop(context);
    duk_safe_to_string(context, -1);
    message = Converter(context).read_text();
    duk_pop(context);
}

void Failure::fill(Any const& given) noexcept {
    error = given;
    internal::catching([this]() -> Any {
        auto const thrown = Error::cast(error);
        take_cause(thrown, *this);
        is_bare = static_cast<bool>(raw_own_property_of(thrown, kThrownBare));
        message = to_text(thrown.message());
        return {};
    });
}

Any Failure::to_error() const {
    // How a function ends an iteration: the class has no constructor.
    if (error.get() == StopIteration::getClass().get()) return StopIteration();
    // The interpreter puts the message first, which may show values.
    String const places = stack.startsWith(message) ? stack.sliced(message.length() + 1) : stack;
    if (auto const own = Error::cast(error)) {
        if (is_bare) (void)raw_insert_property_value(own, kThrownBare, true);
        if (own.stack().isEmpty()) own.setStack(places);
        return own;
    }
    std::string const text = message.toStdString();
    if (text == std::string("Error: ") + kAllocationFailure) return BadAlloc();
    Error const made = script::new_error(text, places);
    made.setCause(std::make_exception_ptr(ScriptException(text, exception)));
    return made;
}

void require_stack() {
    // A script that recurses without end takes a third of it, and a regular expression half.
    constexpr size_t kScriptStack = 3 << 20;
    if (internal::stack_is_too_short_for(kScriptStack)) throw internal::error_recursion();
}

}  // namespace kestrimor::javascript
