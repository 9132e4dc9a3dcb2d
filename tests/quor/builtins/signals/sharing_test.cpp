/*
 * Puts signals under two kinds of stress: several threads changing the same pair, and endless
 * recursion on stacks of little room. Both tests judge by the outcome, a slot count or an error
 * message, since the timing and depth are not fixed.
 */
#include <atomic>
#include <thread>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/signals/Signal.h"
#include "tests/support/runtime.h"
#include "tests/support/small_stack.h"

namespace quor::test {
namespace {

TEST(SharedSignals, LoseNoSlotWhileThreadsConnectEmitAndSwap) {
    constexpr int kRounds = 100;
    std::atomic<int> calls = 0;
    I_Callable_Generic const slot = closure([&] { ++calls; });
    auto const work = [&](Signal const& own, Signal const& other) {
        for (int i = 0; i < kRounds; ++i) {
            own.connect(slot).unwrap();
            own().unwrap();
            own.swap(other).unwrap();
        }
    };

    Signal const first;
    Signal const second;
    {
        // The threads pass the pair in opposite orders, which would deadlock if `swap` locked its
        // signals in the order given. The end of the block joins them.
        std::jthread const threads[] = {std::jthread(work, first, second), std::jthread(work, second, first),
                                        std::jthread(work, first, second)};
    }

    // Calls made during the run depend on timing, so counting restarts. Each of the 300
    // connections now sits in one of the two signals.
    calls = 0;
    first().unwrap();
    second().unwrap();
    EXPECT_EQ(calls, 3 * kRounds);
}

TEST(SharedSignals, EndEveryEmissionWhereverASmallStackRunsOut) {
    Signal signal;
    // With two slots that emit again, the calls would double at each level if the first failure
    // did not end them all.
    for (int i = 0; i < 2; ++i) signal.connect(signal.boundMethod("emit").unwrap()).unwrap();

    // Varying the size by 8 KiB moves the point in the call chain at which the stack ends.
    for (size_t kibibytes = 192; kibibytes < 256; kibibytes += 8)
        on_small_stack(kibibytes, [&] { EXPECT_EQ(error_of(signal()), "Recursion detected!"); });
    signal.disconnectAll();
}

}  // namespace
}  // namespace quor::test
