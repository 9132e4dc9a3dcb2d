/*
 * Tests the start and stop of threads as the engine sees them, the thread classes, the resource
 * monitor and the reading of a shared string. Starts and stops nest per thread, and the outermost
 * pair calls the hooks, which ThreadLife writes down as brackets. The last stop also gives back
 * what the thread holds in its thread-local variables. The monitor counts running jobs, lets
 * others wait for the last one and collects errors.
 */
#include <array>
#include <future>
#include <stdexcept>
#include <thread>

#include "QMX/publ/Threads/ResourceMonitor.h"
#include "QMX/publ/Threads/ThreadInit.h"
#include "QMX/publ/Threads/ThreadLocals.h"
#include "QMX/publ/Threads/Thread_Null.h"
#include "QMX/publ/Threads/Thread_Simple.h"
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "tests/support/qmx/ScopedHook.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using namespace std::chrono_literals;

/// Notes the engine's start and stop of threads as brackets.
class ThreadLife : public testing::Test {
protected:
    ThreadLife() { events.clear(); }

    static inline std::string events;
    ScopedHook<void (*)()> start{pKestrimorThreadInitEx, [] { events += '('; }};
    ScopedHook<void (*)()> stop{pKestrimorThreadShutDownEx, [] { events += ')'; }};
};

TEST_F(ThreadLife, OnlyTheOutermostPairReachesTheEngine) {
    KestrimorThreadInit();
    KestrimorThreadInitForServer();
    EXPECT_TRUE(gIsThisKServerThread.get_value());
    KestrimorThreadShutDownForServer();
    EXPECT_FALSE(gIsThisKServerThread.get_value());
    EXPECT_EQ(events, "(");

    KestrimorThreadShutDown();
    // One stop too many must be ignored. If it lowered the count below zero, the next start would
    // not be the outermost and the second pair of brackets would be missing.
    KestrimorThreadShutDown();
    StThreadInit{};
    EXPECT_EQ(events, "()()");
}

TEST_F(ThreadLife, TheLastStopHandsTheLocalizableToAWaitingThread) {
    ObjectPool<I_Localizable> pool;
    pool.AddObject(GetLocalizableSys_Shared());
    KestrimorThreadInit();
    // Takes the pool's only object for this thread, so the waiter below has to wait until it is
    // returned.
    tlsSysLocalizable.set_value(std::make_unique<PooledObjectHolder<I_Localizable>>(pool));

    auto waiter = std::async(std::launch::async, [&] { return PooledObjectHolder(pool).get(); });
    // Returning null must neither wake the waiter nor put an empty entry into the pool.
    pool.CheckInObject(nullptr);
    EXPECT_EQ(waiter.wait_for(20ms), std::future_status::timeout);
    // Destroys the thread's holder, which returns the object to the pool. It has to precede
    // waiter.get(), which could not finish otherwise.
    KestrimorThreadShutDown();
    EXPECT_EQ(waiter.get(), GetLocalizableSys_Shared());
    EXPECT_EQ(tlsSysLocalizable.get_value(), nullptr);
}

TEST_F(ThreadLife, ASimpleThreadIsBracketedEvenWhenItsFunctionThrows) {
    auto const fail = [](void* letter) {
        events += *static_cast<char*>(letter);
        throw std::runtime_error("dropped");
    };
    char letters[] = "ab";
    Thread_Simple first(fail, &letters[0]);
    // The thread now belongs to moved. The first join() waits for it, the second finds nothing to
    // wait for and returns.
    Thread_Simple moved(std::move(first));
    moved.join();
    moved.join();
    // A joined object can start another thread, and 0 reports success. Joining in between keeps
    // the two threads from appending to events at the same time.
    EXPECT_EQ(moved.Create(fail, &letters[1]), 0);
    moved.join();
    EXPECT_EQ(events, "(a)(b)");
}

TEST(SimpleThread, RunsOnAfterItsObjectIsGone) {
    // The thread's last act is its stop hook; until then it reads the hook variables.
    static std::atomic<int> stage;
    stage = 0;
    ScopedHook const stop(pKestrimorThreadShutDownEx, [] { ++stage; });
    // The temporary is destroyed at the end of this statement without waiting for its thread,
    // which then raises stage to 1 in its function and to 2 in the stop hook.
    Thread_Simple([](void*) { ++stage; }, nullptr);
    while (stage < 2) std::this_thread::yield();
}

TEST(NullThread, ResumeRunsOnlyThoseThatAreNotDone) {
    struct Task : Implements<I_Task> {
        void Run() override { ++runs; }
        unsigned get_Result() const override { return runs; }
        unsigned runs = 0;
    };
    auto const task = make_smart<Task>();
    std::array threads{new Thread_Null(task), new Thread_Null(task), new Thread_Null()};
    threads[0]->Run();
    // Runs just the second: the first is done already and the third has no task. The first keeps
    // the result 1 from its own run, although the shared task has counted to 2 by then.
    Thread_Null::Resume(threads.data(), threads.size());

    EXPECT_EQ(threads[0]->get_Result(), 1u);
    EXPECT_EQ(threads[1]->get_Result(), 2u);
    EXPECT_TRUE(threads[2]->get_IsDone());
    Thread_Null::Destroy(threads.data(), threads.size());
    // Destroying the threads gives back their references to the task and leaves the test's own.
    EXPECT_EQ(task->get_RefsCount(), 1u);
}

TEST(ResourceMonitor, WaitsForTheLastJob) {
    ResourceMonitor monitor;
    // With no job registered this must not take the count below zero, or the Wait() that follows
    // would not return.
    monitor.UnRegister();
    monitor.Wait();
    monitor.Register();
    monitor.Register();

    auto const waiter = std::async(std::launch::async, [&] { monitor.Wait(); });
    // Ends one of two jobs, so the waiter has to stay blocked until the second is gone.
    monitor.UnRegister();
    EXPECT_EQ(waiter.wait_for(20ms), std::future_status::timeout);
    EXPECT_EQ(monitor.get_ResourceCount(), 1u);
    monitor.UnRegister();
    waiter.wait();
}

TEST(ResourceMonitor, KeepsErrorsInOrderAndInPlace) {
    ResourceMonitor monitor;
    monitor.RegisterError(xValueError(1, "first"));
    // Held while 39 more errors are added, so the monitor must not move its entries when its list
    // grows.
    xException const* const first = monitor.get_Error(1);
    for (unsigned code = 2; code <= 40; ++code) monitor.RegisterError(xException(code));

    EXPECT_EQ(first->get_ErrorString(), "first");
    // Positions start at 1 and the codes were given in the same order, so position 40 holds code
    // 40, while 0 and 41 lie outside and give null.
    EXPECT_EQ(monitor.get_Error(monitor.get_ErrorCount())->get_ErrorCode(), 40u);
    EXPECT_EQ(monitor.get_Error(0), nullptr);
    EXPECT_EQ(monitor.get_Error(41), nullptr);
}

TEST(SharedString, CanBeReadByManyThreads) {
    String const shared("größer");
    std::array<std::jthread, 4> readers;
    for (auto& reader : readers) {
        // The text has letters outside ASCII, so each thread really converts it. The threads are
        // joined when the array is destroyed, before the string they read.
        reader = std::jthread([&] { EXPECT_EQ(Utf8(shared) + Utf8(String::sEmpty()), "größer"); });
    }
}

}  // namespace
}  // namespace qmx::test
