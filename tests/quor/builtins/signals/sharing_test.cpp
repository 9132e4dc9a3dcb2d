#include <atomic>
#include <thread>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/signals/Signal.h"
#include "tests/support/runtime.h"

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
        std::jthread const threads[] = {std::jthread(work, first, second), std::jthread(work, second, first),
                                        std::jthread(work, first, second)};
    }

    calls = 0;
    first().unwrap();
    second().unwrap();
    EXPECT_EQ(calls, 3 * kRounds);
}

}  // namespace
}  // namespace quor::test
