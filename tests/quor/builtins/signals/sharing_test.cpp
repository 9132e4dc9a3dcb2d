#include <pthread.h>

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

void* emit_without_end(void* signal) {
    EXPECT_EQ(error_of((*static_cast<Signal*>(signal))()), "Recursion detected!");
    return nullptr;
}

TEST(SharedSignals, EndEveryEmissionWhereverASmallStackRunsOut) {
    Signal signal;
    for (int i = 0; i < 2; ++i) signal.connect(signal.boundMethod("emit").unwrap()).unwrap();

    for (size_t kibibytes = 192; kibibytes < 256; kibibytes += 8) {
        pthread_attr_t attributes;
        pthread_attr_init(&attributes);
        pthread_attr_setstacksize(&attributes, kibibytes * 1024);
        pthread_t thread;
        ASSERT_EQ(pthread_create(&thread, &attributes, emit_without_end, &signal), 0);
        pthread_join(thread, nullptr);
        pthread_attr_destroy(&attributes);
    }
    signal.disconnectAll();
}

}  // namespace
}  // namespace quor::test
