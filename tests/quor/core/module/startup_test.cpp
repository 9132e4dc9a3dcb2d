// Each case runs in a process of its own, in which the runtime has not been touched yet.

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "quor/core/error/Error.h"
#include "quor/core/module/core_classes.h"
#include "quor/core/module/init_handlers.h"
#include "quor/core/module/modules.h"
#include "quor/core/module/quor_init.h"

namespace quor::internal {
namespace {

/// Expects `body` to give true, and the process then to exit cleanly having written text that matches `output`.
void expect_in_fresh_process(std::function<bool()> const& body, char const* output = "^$") {
    // The death test matches only what the child writes to stderr, so stdout is redirected there.
    // Flushing first keeps buffered text that was inherited from the parent out of the match.
    // `std::exit` runs the exit handlers and static destructors, so a crash during shutdown fails
    // the case too.
    EXPECT_EXIT(
        {
            std::fflush(stdout);
            dup2(STDERR_FILENO, STDOUT_FILENO);
            std::exit(body() ? 0 : 1);
        },
        testing::ExitedWithCode(0), output);
}

bool on_eight_threads(std::function<bool(int)> const& body) {
    std::atomic<bool> succeeded = true;
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([&, i] {
            // Threads only ever write false, so a single failure cannot be overwritten by a later
            // success.
            if (!body(i)) succeeded = false;
        });
    for (std::thread& thread : threads) thread.join();
    return succeeded;
}

// Collects the marks of the handlers that ran, in order. It has no lock, and it starts empty in
// each case because the child process has its own copy.
std::string g_trace;

// The mark is a template argument, so each instance is a plain function without captured state.
template <char Mark>
void trace() {
    g_trace += Mark;
}

TEST(StartupDeathTest, StartsSilentlyAndOnceFromManyThreads) {
    expect_in_fresh_process([] {
        add_init_handler(INIT_CLASSES, trace<'x'>);
        // Eight threads race to start the runtime and one more call follows, yet the handler may
        // leave only one `x`.
        bool const started = on_eight_threads([](int) { return quor_init() && find_module("quor"); });
        return started && quor_init() && g_trace == "x" && !Error::installErrorHandler({});
    });
}

TEST(StartupDeathTest, IgnoresAHandlerThatComesLaterAndSaysSo) {
    expect_in_fresh_process(
        [] {
            bool const started = quor_init();
            // Start-up is over, so the handler must not run even in the next `quor_init`, and the
            // message is the only sign of it.
            add_init_handler(INIT_CLASSES, trace<'x'>);
            return started && quor_init() && g_trace.empty();
        },
        "registered after quor_init is ignored");
}

TEST(StartupDeathTest, ShutsDownBeforeOrAfterStartUpAndAnyNumberOfTimes) {
    expect_in_fresh_process([] {
        // Shutting down a runtime that never started must do no harm, and starting must still
        // succeed after a shutdown.
        quor_fini();
        bool const started = quor_init();
        quor_fini();
        return started && quor_init();
    });
}

TEST(StartupDeathTest, RunsHandlersByLevelAndLogsOneThatThrows) {
    expect_in_fresh_process(
        [] {
            add_init_handler(INIT_FUNCTIONS, trace<'5'>);
            add_init_handler(INIT_CLASSES, [] { throw std::runtime_error("broken handler"); });
            add_init_handler(INIT_CLASSES, trace<'2'>);
            add_init_handler(INIT_PROPERTIES, [] { add_init_handler(INIT_FUNCTIONS, trace<'!'>); });
            add_init_handler(INIT_PROPERTIES, trace<'4'>);
            // Levels decide the order, not registration: `2` for classes, `4` for properties, `5`
            // for functions. The throwing handler does not stop `2`, which shares its level. The
            // handler for `!` is added while the handlers run, so it is not called and is the one
            // left in the list.
            return quor_init() && g_trace == "245" && init_handlers_unsafe().size() == 1;
        },
        "broken handler");
}

TEST(StartupDeathTest, LogsWhyItFails) {
    expect_in_fresh_process(
        [] {
            Module const module = get_module("quor").unwrap();
            // Freezing the root module and its class table before start-up makes registration
            // fail. The second `quor_init` must report failure again and not take the first
            // attempt for a success.
            Module::$_classes.raw(module).get()->freeze();
            module.get()->freeze();
            return !quor_init() && !quor_init();
        },
        "Cannot modify frozen value");
}

TEST(StartupDeathTest, RunsTheHandlersOfOneLevelAndKeepsTheRest) {
    expect_in_fresh_process([] {
        // Drops the handlers that the runtime registered itself, so that the trace and the final
        // emptiness depend on these two alone.
        init_handlers_unsafe().clear();
        add_init_handler(INIT_FUNCTIONS, trace<'5'>);
        add_init_handler(INIT_CLASSES, trace<'2'>);
        invoke_init_handlers_unsafe(INIT_FUNCTIONS);
        // The first call consumed the handler of this level, so the second adds nothing.
        // `INIT_ALL` then runs what remains, which gives `52`.
        invoke_init_handlers_unsafe(INIT_FUNCTIONS);
        invoke_init_handlers_unsafe(INIT_ALL);
        return g_trace == "52" && init_handlers_unsafe().empty();
    });
}

/// For each class of the runtime, something that asks for it.
std::vector<std::function<void()>> class_requests() {
    std::vector<std::function<void()>> requests;
    // The closures refer to the rows themselves, so the table behind `core_classes()` has to
    // outlive the requests.
    for (core_class const& row : core_classes()) requests.emplace_back([&row] { row.definition.get(); });
    for (init_handler const& handler : init_handlers_unsafe())
        if (handler.level == INIT_CLASSES) requests.push_back(handler.run);
    return requests;
}

TEST(StartupDeathTest, AnyClassMayBeTheFirstThatIsAskedFor) {
    int index = 0;
    // Each request needs a process of its own, because after one request the next class would no
    // longer be the first. The traced index tells which request failed.
    for (auto const& request : class_requests()) {
        SCOPED_TRACE(index++);
        expect_in_fresh_process([&] { return request(), true; });
    }
}

TEST(StartupDeathTest, ThreadsMayAskForTheClassesInAnyOrder) {
    expect_in_fresh_process([] {
        auto const requests = class_requests();
        return on_eight_threads([&](int thread) {
            // Each thread goes through all requests from a different start and wraps round. With
            // 80 requests, thread 3 would begin at 30 and reach 0 after 79.
            for (size_t i = 0; i < requests.size(); ++i)
                requests[(i + thread * requests.size() / 8) % requests.size()]();
            return quor_init();
        });
    });
}

}  // namespace
}  // namespace quor::internal
