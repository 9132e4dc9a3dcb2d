/*
 * Exercises lazy values and the thread pool that runs them: evaluation on demand, recursion and
 * waits across threads, cached values that are outdated when a source changes, and behaviour after
 * a fork or a shutdown. `lazy` wraps a function, a policy and arguments into a value, and
 * comparing, showing or casting that value evaluates it. Counters captured by reference tell how
 * often a function ran, so the order of the reads matters. Cases that replace the global yield
 * hook put the previous one back at their end.
 */
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <fstream>
#include <future>
#include <latch>
#include <thread>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/lazy/thread_pool.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/module/main_thread.h"
#include "quor/core/module/quor_init.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/support/immortal.h"
#include "tests/support/recorder.h"
#include "tests/support/small_stack.h"

namespace quor {
namespace {

using namespace test;
using Policy = Computed_Generic::Policy;

// The arguments are passed to the function when it runs, and one that is itself lazy is passed as
// its result. Under `Policy::CACHED` they are also the sources whose changes outdate the result.
template <class F>
Computed_Generic lazy(F function, Policy policy = Policy::LAZY, std::initializer_list<Any> arguments = {}) {
    return Computed_Generic::createInstance(policy, closure(function), arguments);
}

TEST(Lazy, ComputesOnceOnDemandKeepsEvenAnErrorAndLetsGoOfItsSources) {
    int calls = 0;
    // The first run gives 10 + 1 = 11. A second run would say "Failed 12.", so reading "Failed
    // 11." twice shows that the error was kept.
    auto const value =
        lazy([&](int n) -> Any { return Error("Failed {}."_string.arg(n + ++calls)); }, Policy::LAZY, {10});
    EXPECT_FALSE(value.isRequested());
    EXPECT_EQ(shown(value.sourceArguments()), "<List<Any> [10]>");
    for (int i = 0; i < 2; ++i) EXPECT_EQ(error_of(value), "Failed 11.");
    // With the result in place the value no longer holds its function, nor what that function had
    // captured.
    EXPECT_FALSE(value.sourceFunction());
}

TEST(Lazy, NineThreadsShareOneEvaluationAndTheMainThreadYieldsWhileItWaits) {
    // Static, so that the hook, a lambda without captures, can reach it.
    static std::atomic<bool> main_has_yielded;
    auto* const previous = internal::g_yield.exchange([] { main_has_yielded = true; });
    std::atomic<int> calls = 0;
    auto const value = lazy([&] {
        // Ends only after the hook was called, so this case would hang if the main thread waited
        // without yielding.
        ++calls;
        while (!main_has_yielded) std::this_thread::yield();
        return list({});
    });
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < 8; ++i)
            threads.emplace_back([&] { EXPECT_EQ(value.evaluate().get(), value.evaluate().get()); });
        while (calls == 0) std::this_thread::yield();
        // `calls` is no longer 0, so one of the eight threads is already evaluating and the main
        // thread has to wait for it.
        EXPECT_EQ(shown(value), "<List<Any> []>");
    }
    EXPECT_EQ(calls, 1);
    internal::g_yield = previous;
}

TEST(Lazy, AnInterruptionIsNoResult) {
    int calls = 0;
    // The first run throws the interruption, the second returns 2.
    auto const inner = lazy([&] { return ++calls == 1 ? throw internal::interruption() : calls; });
    auto const outer = lazy([&] { return inner.evaluate(); });
    // Neither value keeps this outcome: the next read runs both functions again and gets 2.
    EXPECT_EQ(error_of(outer), "Unhandled exception.");
    EXPECT_EQ(shown(outer), "2");
}

TEST(Lazy, EveryKindOfRecursionEndsInAnError) {
    Any self;
    self = lazy([&] { return internal::unwrap(self); });
    EXPECT_EQ(error_of(self), "Recursion detected!");

    // By the time this runs, `self` is this very value, so its result would be itself.
    auto const own_result = lazy([&] { return self; }, Policy::CACHED);
    self = own_result;
    EXPECT_EQ(error_of(self), "Recursion detected!");
    own_result.invalidate();
}

/// Each cell after the first counts one more than the cell before.
std::vector<Any> running_totals(int count, Policy policy) {
    // Cell i, counted from 0, holds i + 1. Reading the last cell of a fresh chain evaluates all
    // the cells before it, one inside the other, so `count` sets the depth of the recursion.
    std::vector<Any> cells{lazy([] { return 1; }, policy)};
    while (std::ssize(cells) < count)
        cells.push_back(lazy([](int before) { return before + 1; }, policy, {cells.back()}));
    return cells;
}

TEST(Lazy, OnlyTheStackLimitsAChainAndWhatItRefusesIsComputedLater) {
    for (Policy const policy : {Policy::LAZY, Policy::CACHED}) {
        EXPECT_EQ(running_totals(300, policy).back(), 300);

        std::vector<Any> const cells = running_totals(20'000, policy);
        // The chain is too deep for this stack and must end in an error instead of a crash. That
        // error is not kept, or the loop below would find it.
        on_small_stack(512, [&] { EXPECT_EQ(error_of(cells.back()), "Recursion detected!"); });
        // Goes from the front, so each cell finds the one before it already evaluated and needs
        // one step of recursion at most.
        for (size_t i = 0; i < cells.size(); ++i) ASSERT_EQ(cells[i], i + 1);
    }
}

TEST(Lazy, FunctionsThatGoOnWithoutStackStillEndSoon) {
    std::vector<Any> cells{lazy([] { return 1; })};
    for (int i = 0; i < 20'000; ++i) {
        Any const before = cells.back(), first = cells.front();
        cells.push_back(lazy([=] {
            Integer const number = Integer::cast(internal::unwrap(before));
            // Tries the cell before a second time if the first try gave no number. If both tries
            // went all the way down, the work would double with each cell, and 20,000 cells would
            // never come to an end.
            return number ? number : Integer::cast(internal::unwrap(before));
        }));
    }
    on_small_stack(512, [&] { (void)Computed_Generic::cast(cells.back()).evaluate(); });
    // Running out of stack is no result, so the value can still be evaluated later.
    EXPECT_FALSE(Computed_Generic::cast(cells.back()).isEvaluated());
}

TEST(Lazy, ALackOfMemoryIsNotKeptAndEndsAWait) {
    int calls = 0;
    auto const value = lazy([&]() -> Any { return ++calls == 1 ? Any(BadAlloc()) : calls; });
    value.evaluateAsync();
    // The run in the pool ends with `BadAlloc`, which is not kept, so the wait ends with false.
    // The read below runs the function again and gets 2.
    EXPECT_FALSE(value.waitFor(0));
    EXPECT_EQ(value, 2);
}

TEST(Lazy, TwoThreadsThatNeedEachOthersValueDoNotHang) {
    std::latch both_running(2);
    Any values[2];
    // Value 0 needs value 1 and the other way round. The latch holds both functions back until
    // each runs on its own thread, so neither can simply evaluate the other, and both readers must
    // get the error.
    for (int i : {0, 1})
        values[i] = lazy([&, i] { return both_running.arrive_and_wait(), internal::unwrap(values[1 - i]); });
    std::jthread const other([&] { EXPECT_EQ(error_of(values[0]), "Recursion detected!"); });
    EXPECT_EQ(error_of(values[1]), "Recursion detected!");
}

TEST(Lazy, WhatTheYieldHookEvaluatesIsNoRecursionUnlessItClosesARing) {
    static Any drawn;
    static std::atomic<bool> is_drawing;
    auto* const previous = internal::g_yield.exchange([] {
        // Evaluates `drawn` at the first call of a round; later calls find the flag set and do
        // nothing.
        if (!is_drawing.exchange(true)) (void)Computed_Generic::cast(drawn).evaluate();
    });
    for (bool const is_ring : {false, true}) {
        is_drawing = false;
        // With a ring, `awaited` and `drawn` both start in the pool and count `running` down.
        // Without one only `awaited` does, because the hook itself runs `drawn` on the main
        // thread.
        std::latch running(is_ring ? 2 : 1), needed(1);
        Any result;
        drawn = lazy([&] {
            if (is_ring) running.count_down();
            needed.wait();
            // Leaves `awaited` time to begin its own wait before this result is there.
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            return 1;
        });
        auto const awaited = lazy([&] {
            running.count_down();
            while (!is_drawing) std::this_thread::yield();
            needed.count_down();
            // Without a ring this waits for `drawn`, which the main thread is running inside the
            // hook while it waits for `awaited`. That looks like a circle, but `drawn` needs
            // nothing more and gives 1. With a ring it waits for `result`, which waits for
            // `awaited`, so neither could ever go on.
            return internal::unwrap(is_ring ? result : drawn);
        });
        result = lazy([&] { return awaited.evaluate(); });
        awaited.evaluateAsync();
        if (is_ring) Computed_Generic::cast(drawn).evaluateAsync();
        // Makes sure that `awaited` already runs on another thread, so that reading `result` has
        // to wait and calls the hook.
        running.wait();
        EXPECT_EQ(error_of(result), is_ring ? "Recursion detected!" : "no error: 1");
    }
    internal::g_yield = previous;
}

TEST(Lazy, ACachedValueFollowsChangesOfItsArguments) {
    auto const items = internal::object_value_list::create();
    int calls = 0;
    auto const value = lazy([&](Any const&) { return ++calls; }, Policy::CACHED, {items});
    recorder const heard(value);
    EXPECT_EQ(value, 1);
    // These messages leave the result as it is, while the `append` below outdates it.
    for (int const message : {3, 19, 255}) items->notify(message, {});
    EXPECT_EQ(value, 1);
    items->append(1);
    EXPECT_EQ(value, 2);
    // A single message in all, although the value was evaluated twice and its source sent several.
    EXPECT_THAT(heard.take(), testing::ElementsAre("7"));
}

TEST(Lazy, ACachedValueFollowsWhatExtendsAMapOrASet) {
    HashMap<String, Any> const map, more;
    more.setUnsafe("key"_string, 1);
    HashSet<Integer> const set;
    for (auto const& [changed, added] : {std::pair<Any, Any>(map, more), std::pair<Any, Any>(set, list({1}))}) {
        auto const text = lazy([](Any const& of) { return String(shown(of)); }, Policy::CACHED, {changed});
        // Evaluates the value before the change; without that, the later read would be a first
        // evaluation and prove nothing.
        std::string const before = shown(text);
        call(changed, "extend", added);
        EXPECT_NE(shown(text), before);
    }
}

TEST(Lazy, ACachedValueForgetsWhatAnInterruptedChangeHadAdded) {
    Any length;
    internal::class_builder c("Fragile");
    c.extends<I_Immutable>();
    // The same hash for all instances makes two of them collide, so that adding the second one
    // calls the comparison below.
    c.property("__hash__").getter(closure([](Any const&) { return 1; }));
    c.method(Any::$__compare__, closure([&](Any const&, Any const&) -> Any {
                 // Runs in the middle of `extend`, after "a" was added and before the failure. It
                 // reads 1 + 1 = 2, which the cached value then keeps.
                 EXPECT_EQ(length, 2);
                 throw std::bad_alloc();
             }));
    Class_Generic const fragile = c.unwrap();
    HashSet<I_Immutable> const set{I_Immutable::cast(fragile())};
    // "a" has to come before the second fragile object, so that something was already added when
    // the comparison throws.
    for (auto const& [changed, added] : {std::pair(map({{fragile(), 0}}), map({{"a", 0}, {fragile(), 0}})),
                                         std::pair<Any, Any>(set, list({"a", fragile()}))}) {
        length = lazy([](Any const& of) { return of.propertyValue("__len__"); }, Policy::CACHED, {changed});
        EXPECT_TRUE(BadAlloc::is_the_instance(call(changed, "extend", added)));
        // `extend` has taken "a" back, and the 2 that was cached in between must be outdated as
        // well.
        EXPECT_EQ(length, 1);
    }
}

TEST(Lazy, CachedValuesOverOthersAreOutdatedTogetherBeforeAnyWatcherReadsThem) {
    auto const items = internal::object_value_list::create();
    Any total, twice;
    std::vector<std::string> drawn;
    auto const draw = closure([&] { drawn.push_back(shown(twice) + " " + shown(total)); });
    // Subscribes before either cached value is made. A draw from here reads both right after the
    // change, so both must be outdated by then.
    items->watch(draw);
    total = lazy([](List_Generic const& list) { return list.length(); }, Policy::CACHED, {items});
    twice = lazy([](Any const&, int n) { return 2 * n; }, Policy::CACHED, {items, total});
    (void)draw();
    // From here on one change of `items` draws twice, once for each subscription.
    twice.get()->watch(draw);
    items->append(1);
    items->unwatch(draw);
    // The first entry is the draw by hand over the empty list, the others come from the two
    // subscriptions. An entry such as "0 1" would mean that `total` was outdated before `twice`.
    EXPECT_THAT(drawn, testing::ElementsAre("0 0", "2 1", "2 1"));
}

TEST(Lazy, AThreadSeesItsOwnFinishedChangeThroughOtherCachedValues) {
    HashMap<String, Any> const counters;
    Any const copy = lazy([](HashMap<String, Any> const& map) { return map.clone(); }, Policy::CACHED, {counters});
    auto const over_copy = [&] {
        return lazy([](HashMap<String, Any> const& latest) { return latest; }, Policy::CACHED, {copy});
    };
    std::vector<Any> others;  // They are outdated between the copy and what is read.
    for (int i = 0; i < 100; ++i) (void)Computed_Generic::cast(others.emplace_back(over_copy())).evaluate();
    Any const seen = over_copy();

    std::jthread const other([&](std::stop_token const& stop) {
        // Changes the map while `seen` has a result, so that its outdating competes with the
        // change and the read of the main thread.
        for (int i = 0; !stop.stop_requested(); ++i)
            if (Computed_Generic::cast(seen).isEvaluated()) counters.set("other", i).unwrap();
    });
    for (int round = 0; round < 1000; ++round) {
        counters.set("own", round).unwrap();
        // The change of "own" is finished, so this read must show it even if the other thread is
        // still passing on a change of its own through `copy`, `others` and `seen`.
        ASSERT_EQ((HashMap<String, Any>::cast(seen).get("own")), round);
    }
}

TEST(Lazy, WatchersOfCachedValuesHearInTheOrderOfTheLatestEvaluations) {
    auto const first = internal::object_value_list::create(), second = internal::object_value_list::create();
    std::string told;
    Any values[3];
    for (int i : {0, 1, 2}) {
        // Values 0 and 2 name `first` twice and still hear of a change once. Value 1 depends on
        // both lists.
        values[i] = lazy([](Any const&, Any const&) { return 1; }, Policy::CACHED, {first, i == 1 ? second : first});
        values[i].get()->watch(closure([&told, i] { told += std::to_string(i); }));
    }
    auto const read = [&](std::initializer_list<int> order) {
        for (int i : order) EXPECT_EQ(values[i], 1);
    };
    read({0, 1, 2});
    second->append(1);
    read({1});
    first->append(1);
    first->append(1);
    // The change of `second` tells value 1. Reading it again makes it the latest, so the first
    // change of `first` tells 0, 2, 1. The second change tells nobody, because no value was read
    // in between.
    EXPECT_EQ(told, "1021");
}

TEST(Lazy, AFunctionMayChangeItsOwnSourceAndStillFollowsIt) {
    auto const items = internal::object_value_list::create();
    auto const value = lazy([&](Any const&) { return items->append(1), items->length(); }, Policy::CACHED, {items});
    // The function's own `append` does not outdate its result: a second run would give 2.
    for (int const expected : {1, 1}) EXPECT_EQ(value, expected);
    items->append(1);
    // The outer `append` makes the length 2, and the function adds one more before it returns 3.
    EXPECT_EQ(value, 3);

    auto const length = lazy([](List_Generic const& list) { return list.length(); }, Policy::CACHED, {items});
    auto const over_length = lazy([&](int n) { return items->append(1), n; }, Policy::CACHED, {length});
    // `items` has 3 elements at the start. The function gets 3, appends a fourth and returns 3,
    // which the second read finds kept. The outer `append` makes it 5, so the next round gets 5,
    // and after two more appends the last one gets 7.
    for (int const expected : {3, 5, 7}) {
        for (int i = 0; i < 2; ++i) EXPECT_EQ(over_length, expected);
        items->append(1);
    }

    auto const others = internal::object_value_list::create();
    // Evaluating `first` changes the source of `second`, and evaluating `second` changes the
    // source of `first`. One of them is therefore outdated again before `over_both` has its
    // result.
    auto const first = lazy([&](Any const&) { return others->append(1), 0; }, Policy::CACHED, {items});
    auto const second = lazy([&](Any const&) { return items->append(1), 0; }, Policy::CACHED, {others});
    int calls = 0;
    auto const over_both = lazy([&](Any const&, Any const&) { return ++calls; }, Policy::CACHED, {first, second});
    // Those changes must not make `over_both` run over and over, and the `append` from outside
    // must still outdate it: one run for each round.
    for (int const expected : {1, 2}) {
        EXPECT_EQ(over_both, expected);
        items->append(1);
    }
}

TEST(Lazy, ACachedValueHearsOfTheEndOfWhatItRefersToWeaklyThoughItWasReadMeanwhile) {
    for (auto const make : {+[] { return list({1}); }, +[] { return Any(closure([] {})); }}) {
        Any object = make(), value;
        auto const read = closure([&] { (void)Computed_Generic::cast(value).evaluate(); });
        value = lazy([](Any const& of) { return internal::resolve_if_weak(of) ? 1 : 0; }, Policy::CACHED,
                     {internal::object_value_weak_ref::create(object)});
        // Both subscriptions evaluate the value as soon as they hear of anything, so it may be
        // read and cached again while the object is being released.
        object.get()->watch(read);
        value.get()->watch(read);
        EXPECT_EQ(value, 1);
        // Drops the last strong reference; the value itself refers to the object weakly.
        object = {};
        EXPECT_EQ(value, 0);
    }
}

/// Takes minutes if each change of the source, or each release of a value, goes through all values.
TEST(Lazy, ManyCachedValuesMayShareASource) {
    constexpr int kCount = 20'000;
    auto const items = internal::object_value_list::create({-1});
    auto const function = closure([&](Any const&) { return items->at(0); });
    std::vector<Any> values;
    for (int i = 0; i < kCount; ++i) {
        values.push_back(Computed_Generic::createInstance(Policy::CACHED, function, {items}));
        // The read gives each value a result that later changes have to outdate.
        ASSERT_EQ(values.back(), -1);
    }
    for (int i = 0; i < kCount; ++i) {
        // The first change outdates all the values. After that only the one just read is up to
        // date, so a later change has a single value to outdate.
        items->set(0, i);
        ASSERT_EQ(values[i], i);
    }
    for (Any const& value : values) ASSERT_EQ(value, kCount - 1);
    // Releases the values one by one in the order in which they were made, while the others still
    // share the source.
    for (Any& value : values) value = {};
    items->clear();
    // Each value must have taken its subscription with it.
    EXPECT_FALSE(items->has_listeners());
}

TEST(Lazy, ACachedValueFollowsTheLatestResultOfALazyArgument) {
    auto const source = lazy([] { return list({}); }, Policy::CACHED);
    auto const length = lazy([](List_Generic const& list) { return list.length(); }, Policy::CACHED, {source});
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(length, 0);
        // Changes the list that `source` returned, not `source` itself, and `length` has to follow
        // that list too.
        source.evaluate().object<internal::object_value_list>().append(1);
        EXPECT_EQ(length, 1);
        // The next round makes a new, empty list, so `length` must turn from the old list to the
        // new one and give 0 again.
        source.invalidate();
    }
}

TEST(Lazy, ALazyArgumentMayTouchTheCachedValueThatSubscribesToIt) {
    Any self;
    // Runs while `self` is being evaluated and looks at the arguments of `self`. There is one, so
    // `n` is 1 and the result 2.
    auto const argument = lazy([&] { return Computed_Generic::cast(self).sourceArguments().unwrap().length(); });
    self = lazy([](int n) { return n + 1; }, Policy::CACHED, {argument});
    EXPECT_EQ(self, 2);
}

TEST(Lazy, EveryReaderGetsAResultWhileOthersInvalidateIt) {
    auto const value = lazy([] { return list({1}); }, Policy::CACHED);
    // Declared after `value`, so the threads are joined before it is released.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int round = 0; round < 100; ++round) {
                // Another thread may outdate the result between its evaluation and its return, and
                // still a list has to come back.
                ASSERT_EQ(shown(value.evaluate()), "<List<Any> [1]>");
                value.invalidate();
            }
        });
    }
}

TEST(Lazy, ACachedValueMayGoWhileAnotherThreadOutdatesIt) {
    auto const items = internal::object_value_list::create({1});
    std::jthread const other([&](std::stop_token const& stop) {
        while (!stop.stop_requested()) items->reverse();
    });
    // The value is a temporary that is released right after the comparison, possibly while the
    // other thread is outdating it.
    for (int i = 0; i < 20'000; ++i) ASSERT_EQ(lazy([](Any const&) { return 1; }, Policy::CACHED, {items}), 1);
}

TEST(Lazy, ThirteenArgumentsAreTooMany) {
    auto const value = Computed_Generic::createInstance(Policy::LAZY, closure([] {}), std::vector<Any>(13));
    EXPECT_THAT(error_of(value), testing::EndsWith("Too many arguments."));
}

TEST(Lazy, AResultThatAnotherThreadOutdatesMeanwhileIsNotKept) {
    int calls = 0;
    auto const source = lazy([&] { return ++calls; }, Policy::CACHED);
    auto const value = lazy(
        [&](int n) {
            // The temporary thread is joined at the end of this statement, so `source` is outdated
            // before the function returns.
            if (n == 1) std::jthread([&] { source.invalidate(); });
            return n;
        },
        Policy::CACHED, {source});
    // The first caller still gets the 1 that was computed, but it is not kept. The second read
    // evaluates both anew and gets 2, which the third read finds kept.
    for (int const expected : {1, 2, 2}) EXPECT_EQ(value.evaluate(), expected);
}

TEST(Lazy, ADeferredValueRunsAtItsLastReleaseUnlessItHasRun) {
    int calls = 0;
    // Released at the end of the statement without having run, so it runs then. The next value has
    // run already and does not run again, and the last one is merely lazy and is dropped: 2 runs
    // in all.
    lazy([&] { ++calls; }, Policy::DEFERRED);
    (void)lazy([&] { ++calls; }, Policy::DEFERRED).evaluate();
    lazy([&] { ++calls; }, Policy::LAZY);
    EXPECT_EQ(calls, 2);
}

TEST(Lazy, AllWorkersMeetAndThenNeedAValueQueuedBehindThem) {
    constexpr int kWorkers = 24;
    // Shared with the functions, because a worker may still be inside a latch when this case has
    // ended.
    auto const meeting = std::make_shared<std::latch>(kWorkers + 1);
    auto const finished = std::make_shared<std::latch>(kWorkers);
    auto const late = lazy([] { return 7; });
    // The latch opens for these 24 functions and the main thread together, so the pool must run
    // all 24 at the same time.
    for (int i = 0; i < kWorkers; ++i) {
        lazy([=] {
            return meeting->arrive_and_wait(), late.evaluate();
        }).evaluateAsync(I_Callable<None>(closure([=](int n) {
            EXPECT_TRUE(n == 7 && !is_main_thread());
            finished->count_down();
        })));
    }
    // Queued while the functions above are held at the meeting. Once released, they all need this
    // value, and with every worker waiting for the queue none would come to it, so a worker has to
    // evaluate it itself.
    late.evaluateAsync();
    meeting->arrive_and_wait();
    finished->wait();
    EXPECT_TRUE(late.waitFor(1));
}

TEST(ThreadPool, StoppingDropsQueuedTasksEvenIfTheirReleaseQueuesMore) {
    // Static, because a worker that stops its own pool is not joined.
    static internal::immortal<internal::thread_pool> shared_pool(1);
    static std::latch queued(1), stopped(1);
    auto& pool = *shared_pool;
    // Keeps the pool busy until the next task is queued, then stops the pool from inside one of
    // its own tasks.
    pool.add_task(closure([&] {
        queued.wait();
        pool.stop();
        stopped.count_down();
    }));
    std::atomic<int> runs = 0;
    // The task holds the last reference to a deferred value. Dropping the task releases that
    // value, whose function then tries to queue another task. Neither task may run, so `runs`
    // stays 0.
    pool.add_task(
        closure([&, deferred = lazy([&] { pool.add_task(closure([&] { ++runs; })); }, Policy::DEFERRED)] { ++runs; }));
    queued.count_down();
    stopped.wait();
    EXPECT_EQ(runs, 0);
}

#ifndef __SANITIZE_THREAD__  // It hardly supports a forked process of several threads.
TEST(ThreadPool, LeavesSignalsToTheHostUnlessATaskMayTakeThem) {
    auto const blocks_interrupt = [](std::string const& thread) {
        std::ifstream status("/proc/self/task/" + thread + "/status");
        std::string word;
        while (status >> word && word != "SigBlk:") continue;
        status >> word;
        // The mask is hexadecimal, with signal n at bit n - 1. SIGINT is 2, so a mask of 2 shifted
        // right by 1 gives 1: blocked.
        return (std::stoull(word, nullptr, 16) >> (SIGINT - 1) & 1) != 0;
    };
    std::promise<std::pair<pid_t, bool>> promise;
    internal::thread_pool::instance()->add_task(I_Callable_Generic(
        closure([&] { promise.set_value({gettid(), blocks_interrupt(std::to_string(gettid()))}); })));
    auto const [worker, blocked] = promise.get_future().get();
    // SIGINT is open while a task runs. Once the worker is idle it must block the signal again,
    // which the loop below waits for.
    EXPECT_FALSE(blocked);
    while (!blocks_interrupt(std::to_string(worker))) std::this_thread::yield();
}

TEST(Lazy, AForkedProcessCanChangeItsValuesWhateverItsParentWasChanging) {
    auto const watch = [](HashMap<String, Any> const& map) {
        auto const length = lazy([](HashMap<String, Any> const& of) { return of.length(); }, Policy::CACHED, {map});
        // The read evaluates the value, so that a later change of the map has something to
        // outdate.
        EXPECT_EQ(length, 0);
        return length;
    };
    HashMap<String, Any> const theirs, ours;
    Any const our_length = watch(ours);
    std::vector<Any> their_lengths;
    // 200 values make each change of `theirs` take longer, so that a fork more likely falls into
    // the middle of one.
    for (int i = 0; i < 200; ++i) their_lengths.push_back(watch(theirs));
    std::jthread const other([&](std::stop_token const& stop) {
        for (int i = 0; !stop.stop_requested(); ++i) theirs.set("a", i).unwrap();
    });
    for (int round = 0; round < 20; ++round) {
        pid_t const child = fork();
        if (child == 0) {
            // Ends the child if it hangs, which the parent then sees as a status other than 0.
            alarm(60);
            // The child has just the forking thread, so whatever the other thread had begun stays
            // unfinished there. This change must go through all the same. It does not reach the
            // parent, so each round starts with an empty map.
            ours.set("a", 1).unwrap();
            _exit(Integer::cast(our_length).value() == 1 ? 0 : 1);
        }
        int status = -1;
        ASSERT_EQ(waitpid(child, &status, 0), child);
        ASSERT_EQ(status, 0) << round;
    }
}

TEST(Lazy, AForkedProcessForgetsTheWaitsOfItsParentsThreads) {
    std::atomic<bool> forked = false;
    // Blocks until the parent sets `forked`, so at the time of the fork one thread is evaluating
    // and the others wait for it.
    auto const slow = lazy([&] { return forked.wait(false), 1; });
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i) threads.emplace_back([&] { (void)slow.evaluate(); });
    // Gives the threads time to reach their waits before the fork.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    pid_t const child = fork();
    if (child == 0) {
        alarm(60);
        // New threads take over the stacks of those that this process lacks.
        std::latch all(9);
        // The large array makes each thread use a good part of its stack, and the latch keeps all
        // eight alive together.
        for (int i = 0; i < 8; ++i)
            std::thread([&] { (void)std::array<char volatile, 100'000>{}, all.arrive_and_wait(); }).detach();
        all.arrive_and_wait();
        std::latch running(1);
        auto const value = lazy([&] {
            running.count_down();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            return 5;
        });
        value.evaluateAsync();
        running.wait();
        // The pool is running the function, so this thread has to wait for it. Waits left over
        // from the parent must not turn that into an error or a hang.
        _exit(value == 5 ? 0 : 1);
    }
    int status = -1;
    EXPECT_EQ(waitpid(child, &status, 0), child);
    EXPECT_EQ(status, 0);
    forked = true;
    // The threads sleep on the atomic, so the new value alone would not wake them, and their join
    // would hang.
    forked.notify_all();
}

TEST(ThreadPool, AForkedProcessHasItsOwn) {
    auto const is_evaluated_by_pool = [] {
        auto const value = lazy([] { return 5; });
        value.evaluateAsync();
        // `waitFor` does not evaluate anything itself, so true means that the pool did.
        return value.waitFor(60'000);
    };
    // Starts the parent's pool first, so that the child begins with the state of a pool whose
    // threads it lacks.
    ASSERT_TRUE(is_evaluated_by_pool());
    pid_t const child = fork();
    if (child == 0) {
        bool const is_evaluated = is_evaluated_by_pool();
        quor_fini();
        _exit(is_evaluated ? 0 : 1);
    }
    int status = -1;
    EXPECT_EQ(waitpid(child, &status, 0), child);
    EXPECT_EQ(status, 0);
}
#endif

TEST(ThreadPoolDeathTest, ShutDownEndsAWaitForWhatWillNotBeginButNotForWhatRuns) {
    // Runs the statement in a newly started process, apart from the threads that earlier cases
    // left in this one.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto const shut_down = [] {
        alarm(60);
        constexpr int kWorkers = 24;
        // Counts `running`, the 23 functions of the loop and the main thread. They fill the pool,
        // so `queued` cannot begin.
        std::latch all(kWorkers + 1);
        auto const running = lazy([&] {
            all.arrive_and_wait();
            while (!internal::thread_pool::is_stopping()) std::this_thread::yield();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            return 1;
        });
        auto const queued = lazy([] { return 2; });
        std::atomic<int> finished = 0;
        running.evaluateAsync();
        for (int i = 1; i < kWorkers; ++i) {
            lazy([&] {
                all.arrive_and_wait();
                // The first wait has to see `running` through to its end. The second must give up,
                // because `queued` will not begin any more.
                finished += running.waitFor(0) && !queued.waitFor(0);
            }).evaluateAsync();
        }
        queued.evaluateAsync();
        all.arrive_and_wait();
        // Must not return before the functions in the pool have ended: they use local variables,
        // and `finished` is read right after.
        quor_fini();
        std::exit(finished == kWorkers - 1 ? 0 : 1);
    };
    EXPECT_EXIT(shut_down(), testing::ExitedWithCode(0), "");
}

TEST(ThreadPoolDeathTest, AfterShutDownAValueIsStillEvaluatedOnDemand) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto const after_shut_down = [] {
        quor_fini();
        auto const value = lazy([] { return 5; });
        value.evaluateAsync();
        // Nothing evaluates the value in the background any more, so the wait ends without a
        // result. The comparison then evaluates it on this thread.
        std::exit(!value.waitFor(5) && value == 5 ? 0 : 1);
    };
    EXPECT_EXIT(after_shut_down(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace quor
