/*
 * Remembers which thread ran this library's dynamic initialisation, so that callers can be
 * compared with it, and passes each yield to a replaceable hook.
 */
#include "quor/core/module/main_thread.h"

#include <chrono>
#include <thread>

#include "quor/core/module/module_builder.h"

namespace quor {
namespace {

std::thread::id const g_main_thread_id = std::this_thread::get_id();

void yield_impl() {
    std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::nanoseconds(100));
}

void define_functions(internal::module_builder& m) {
    m.function<&is_main_thread>("is_main_thread").doc("Returns TRUE if a current thread is main.");
    m.function<&yield>("yield").doc(
        "The calling thread yields, offering the implementation the opportunity to reschedule.");
}

internal::module_registration const registration("quor", define_functions);

}  // namespace

constinit std::atomic<void (*)()> internal::g_yield{yield_impl};

bool is_main_thread() noexcept { return std::this_thread::get_id() == g_main_thread_id; }

void yield() {
    // Read once, so a hook replaced meanwhile cannot turn null between the test and the call. A
    // null hook means the default.
    auto* const hook = internal::g_yield.load();
    hook ? hook() : yield_impl();
}

}  // namespace quor
