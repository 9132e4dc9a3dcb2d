/*
 * Tests the thread pool, the helpers that split work into chunks for it, and the processor count
 * that suggests its size. Tasks go in through push() or, for the installed pool, through kasync(),
 * and their results or exceptions come back in futures. The calling thread works on chunks itself,
 * so a range gets finished even when no worker is free. Hooks count the starts, stops and tasks of
 * the workers.
 */
#include "QMX/publ/Threads/ThreadPool.h"

#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <latch>
#include <stdexcept>

#include "QMX/publ/Threads/Machine.h"
#include "QMX/publ/Threads/ThreadInit.h"
#include "tests/support/qmx/ScopedHook.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

/// Counts what the pool's workers tell the engine.
class Pool : public testing::Test {
protected:
    // The counters are static, because the hooks are plain function pointers that cannot capture
    // the fixture, and so they must be reset for each test.
    Pool() { started = stopped = tasks = 0; }

    static inline std::atomic<int> started, stopped, tasks;
    ScopedHook<void (*)()> start{pKestrimorThreadInitEx, [] { ++started; }};
    ScopedHook<void (*)()> stop{pKestrimorThreadShutDownEx, [] { ++stopped; }};
    ScopedHook<void (*)()> task{pKestrimorThread_Synch_GTLS_Vars, [] { ++tasks; }};
};

TEST_F(Pool, DeliversResultsAndExceptionsThroughFutures) {
    // A size of 0 still gives one worker, and that worker has to survive the exception of the
    // first task to compute 2 + 3.
    ThreadPool pool(0);
    auto failure = pool.push([] { throw std::runtime_error("failed"); });
    auto sum = pool.push([](std::unique_ptr<int> a, int b) { return *a + b; }, std::make_unique<int>(2), 3);
    EXPECT_EQ(sum.get(), 5);
    EXPECT_THROW(failure.get(), std::runtime_error);
    EXPECT_EQ(started, 1);
}

TEST_F(Pool, ResizingStartsAndStopsJustTheDifference) {
    ThreadPool pool(1);
    pool.Resize(4);
    // No task gets past the latch until four run at the same time, so the futures become ready
    // only if there really are four workers.
    std::latch together(4);
    std::vector<std::future<void>> meetings;
    for (int n = 0; n < 4; ++n) meetings.push_back(pool.push([&] { together.arrive_and_wait(); }));
    for (auto& meeting : meetings) meeting.get();

    // Returns after the surplus workers have run their stop hook, so stopped can be read directly.
    // The second call finds the size already right.
    pool.Resize(2);
    pool.Resize(2);
    EXPECT_EQ(started, 4);
    EXPECT_EQ(stopped, 2);
}

TEST_F(Pool, FinishesEveryTaskWhileItIsResized) {
    ThreadPool pool(4);
    auto const resize = [&](std::stop_token const& token) {
        // The sizes run through 0, 3, 6, 2, 5, 1 and 4, so the pool keeps growing and shrinking,
        // down to the request for 0.
        for (std::size_t round = 0; !token.stop_requested(); ++round) pool.Resize(round * 3 % 7);
    };
    // Declared after the pool, so both threads are stopped and joined before it is destroyed.
    std::jthread const oneResizer(resize);
    std::jthread const anotherResizer(resize);

    std::vector<std::future<int>> results;
    for (int n = 0; n < 10'000; ++n) results.push_back(pool.push(std::negate<>(), n));
    for (int n = 0; n < 10'000; ++n) ASSERT_EQ(results[n].get(), -n);
}

TEST_F(Pool, GivesQueuedTasksToPopAndBreaksThoseLeftAtItsDeath) {
    // Queued from the stop hook of the only worker, which by then takes no more tasks.
    static ThreadPool* dying;
    static std::future<int> popped, abandoned;
    ScopedHook const queueLate(pKestrimorThreadShutDownEx, [] {
        popped = dying->push([] { return 1; });
        abandoned = dying->push([] { return 2; });
        // Takes the older of the two tasks and runs it here. The second stays in the queue, and
        // its future reports a broken promise instead of waiting for ever.
        dying->pop()();
    });
    {
        ThreadPool pool(1);
        // Set before the scope ends, because the pool's destructor is what leads to the stop hook
        // that uses it.
        dying = &pool;
        EXPECT_FALSE(pool.pop());
    }
    EXPECT_EQ(popped.get(), 1);
    EXPECT_THROW(abandoned.get(), std::future_error);
}

TEST_F(Pool, HelpsWithChunksOnlyWhileAWorkerIsFree) {
    ThreadPool pool(1);
    ScopedHook const installed(gpThreadPool, &pool);
    std::promise<void> release;
    std::latch begun(1);
    auto const busy = kasync([&] {
        begun.count_down();
        release.get_future().wait();
    });
    // Makes sure that the only worker is occupied; before that it could still help with the ranges
    // below.
    begun.wait();

    int chunks = 0, leftOver = 0;
    for (int range = 0; range < 1000; ++range) details::ForEachChunk(3, 1, [&](size_t, size_t) { ++chunks; });
    EXPECT_THROW(details::ForEachChunk(3, 1, [](size_t, size_t) { throw std::bad_alloc(); }), std::bad_alloc);
    while (pool.pop()) ++leftOver;
    // Fewer leftovers than ranges shows that not every range queues helpers while the worker is
    // busy.
    EXPECT_LT(leftOver, 1000);

    details::ForEachChunk(3, 1, [&](size_t, size_t) { ++chunks; });
    release.set_value();
    kasync([] {}).get();  // After the chunks that were left to the worker.
    // 1000 ranges and one more, of 3 chunks each, make 3003: a helper that comes late must not
    // repeat a chunk.
    EXPECT_EQ(chunks, 3003);
    // The blocking task, three for the last range and the final one. The tasks taken out with
    // pop() were never run.
    EXPECT_EQ(tasks, 5);
}

TEST_F(Pool, CopiesAndFillsInChunksOfTenMillionBytes) {
    ThreadPool pool(1);
    ScopedHook const installed(gpThreadPool, &pool);
    for (auto const& [size, chunks] : {std::pair{0, 0}, std::pair{10'000'000, 1}, std::pair{25'000'000, 3}}) {
        // One byte longer than the size, so that a write past the end would change the last
        // character.
        std::string source(size + 1, '.');
        std::string target(size + 1, '|');
        tasks = 0;
        details::memset_mt(source.data(), 'x', size);
        EXPECT_TRUE(source == std::string(size, 'x') + '.');

        // The step does not divide the chunk size, so the marks lie at different offsets in each
        // chunk and a misplaced chunk would show.
        for (int i = 0; i < size; i += 999'983) source[i] = 'o';
        details::memcpy_mt(target.data(), source.data(), size);
        source.back() = '|';
        EXPECT_TRUE(target == source);
        kasync([] {}).get();  // After the chunks, of which this thread has done some.
        // Filling and copying queue one task per chunk, and the last kasync() adds one: 25,000,000
        // bytes make 3 chunks and 2 * 3 + 1 = 7 tasks.
        EXPECT_EQ(tasks, 2 * chunks + 1);
    }
}

TEST_F(Pool, OfTheParentIsNoneToAForkedProcessWhichMayDestroyIt) {
    auto pool = std::make_unique<ThreadPool>(2);
    ScopedHook const installed(gpThreadPool, pool.get());
    kasync([] {}).get();

    pid_t const child = ::fork();
    if (child == 0) {
        ::alarm(60);
        int chunks = 0;
        // A forked process has just the thread that called fork(), so this thread must do all
        // three chunks, and the destruction below must not wait for workers that do not exist
        // here.
        details::ForEachChunk(3, 1, [&](size_t, size_t) { ++chunks; });
        pool.reset();
        ::_exit(chunks);
    }
    int status = -1;
    EXPECT_EQ(::waitpid(child, &status, 0), child);
    // The child reports its chunk count as exit status. If it hangs, the alarm ends it by a signal
    // and WIFEXITED is false.
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 3) << status;
    EXPECT_EQ(kasync([] { return 1; }).get(), 1);
}

TEST(Async, NeedsTheHostsPool) {
    ScopedHook const none(gpThreadPool, nullptr);
    auto const reason = [](xInternalError const& error) { return error.get_Param(2); };
    EXPECT_THAT([] { kasync([] {}); }, testing::Throws<xInternalError>(testing::ResultOf(
                                           reason, "You must call KestrimorInit/KestrimorInitC before.")));
}

TEST(Machine, AThreadBoundToOneProcessorStillAsksForTwoWorkers) {
    // Binding affects the calling thread alone, so it is done in a thread that ends with the test.
    std::jthread([] {
        cpu_set_t one;
        CPU_ZERO(&one);
        CPU_SET(sched_getcpu(), &one);
        ASSERT_EQ(sched_setaffinity(0, sizeof one, &one), 0);
        EXPECT_EQ(GetProcessorCount(), 1u);
        EXPECT_EQ(GetOptimalThreadCount(), 2u);
    }).join();
    EXPECT_GT(getTotalSystemMemory(), 1u << 24);
}

}  // namespace
}  // namespace qmx::test
