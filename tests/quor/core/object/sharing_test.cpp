/*
 * Stresses lists and hash maps that several threads change at once. Each case checks totals that
 * hold whatever the interleaving, so a lost update shows up as a wrong length and a deadlock as a
 * hang.
 */
#include <atomic>
#include <thread>
#include <vector>

#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "tests/support/runtime.h"

namespace quor {
namespace {

using namespace internal;

constexpr int kThreads = 8;
constexpr int kRounds = 500;

template <class Work>
void on_all_threads(Work const& work) {
    // The destructor joins the threads, so `work` and its captures outlive them.
    std::vector<std::jthread> threads;
    for (int i = 0; i < kThreads; ++i) threads.emplace_back(work, i);
}

TEST(Sharing, ThreadsAppendWatchAndResolveWithoutLosingAnything) {
    auto const items = object_value_list::create();
    auto const table = object_value_hash_map::create();
    on_all_threads([&](int thread) {
        Any const watcher = closure([] {});
        for (int i = 0; i < kRounds; ++i) {
            items->watch(watcher);
            Any const item = test::list({});
            // The item dies at the end of each round, so another thread may find its reference
            // already ended.
            items->append(object_value_weak_ref::create(item));
            (void)unwrap(items->at(-1));
            EXPECT_TRUE(items->unwatch(watcher));

            // Tuples all hash alike and are compared with the lock released.
            table->set(test::tuple({i % 40}), thread);
        }
    });
    EXPECT_EQ(items->length(), kThreads * kRounds);
    EXPECT_EQ(table->length(), 40U);
}

TEST(Sharing, OppositeSwapsBothFinish) {
    auto const a = object_value_list::create({1}), b = object_value_list::create({2, 3});
    on_all_threads([&](int thread) {
        for (int i = 0; i < kRounds; ++i) thread % 2 ? a->swap(*b) : b->swap(*a);
    });
    // The 8 * 500 = 4000 swaps are an even number, which restores the original lengths.
    EXPECT_EQ(test::shown(test::tuple({a->length(), b->length()})), "(1,2)");
}

}  // namespace
}  // namespace quor
