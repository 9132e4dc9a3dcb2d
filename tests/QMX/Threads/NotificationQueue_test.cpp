/*
 * Tests notifications and the bounded queue that passes them between threads. A notification
 * writes its contents to a packet and reads them back in the same order. The queue hands out
 * entries in the order they came, drops the oldest when full, and can be closed, which ends waits
 * without discarding what is queued. A wait time of 0 means no time limit.
 */
#include "QMX/publ/Threads/Notifications/NotificationQueue.h"

#include <array>
#include <climits>
#include <future>
#include <stdexcept>
#include <thread>

#include "tests/support/qmx/MemoryPacket.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using namespace std::chrono_literals;
using Item = MemoryPacket::Item;

smart_ptr<Notification> Numbered(long long number, long long producer = 0) {
    return make_smart<Notification>(Notification::Contents{{number, producer}, {}, false, 0});
}

long long NumberOf(smart_ptr<Notification> const& notification) {
    // The tests count from 0, so -1 cannot be mistaken for a real notification.
    return notification ? notification->get_Contents().numbers[0] : -1;
}

TEST(Notification, TravelsAsSixItemsAndIsUnchangedByAShortPacket) {
    Notification const sent({{LLONG_MIN, 2}, {"channel", "text"}, true, 65535});
    MemoryPacket packet;
    sent.To(&packet, false);
    EXPECT_THAT(packet.items, testing::ElementsAre(Item(LLONG_MIN), Item(2LL), Item(String("channel")),
                                                   Item(String("text")), Item(true), Item(UChar{65535})));

    Notification received;
    received.From(&packet, false);
    // Leaves a single number to be read, so From() fails at the second item. The 5 already read
    // must not show in the contents, which means that they are replaced only after a complete
    // read.
    packet.PutLLong(5);
    EXPECT_THROW(received.From(&packet, false), std::runtime_error);
    EXPECT_TRUE(received.get_Contents() == sent.get_Contents());
}

TEST(NotificationQueue, DropsItsOldestEntryWhenFull) {
    // Sizes below 1000 are raised to 1000. Each round adds one entry more than fits, numbers 0 to
    // capacity, so 0 is dropped and 1 comes first.
    for (auto const& [size, capacity] : {std::pair{10, 1000}, std::pair{1500, 1500}}) {
        NotificationQueue queue(size);
        for (int n = 0; n <= capacity; ++n) queue.AddNotification(Numbered(n));
        EXPECT_EQ(NumberOf(queue.GetNotification()), 1) << size;
    }
}

TEST(NotificationQueue, TheFinalizerOfADroppedEntryMayUseTheQueue) {
    NotificationQueue queue(0);
    auto first = Numbered(0);
    first->put_Xtra(&queue);
    first->put_Finalize(
        [](I_ForeignPlugin* dying) { static_cast<NotificationQueue*>(dying->get_Xtra())->GetNotification(); });
    // Moved in, so the queue holds the sole reference and dropping the entry runs its finalizer.
    queue.AddNotification(std::move(first));
    // Number 1000 is the entry too many: 0 is dropped and its finalizer takes out 1, which leaves
    // 2 in front. The queue must be ready to be entered again when it lets go of an entry.
    for (int n = 1; n <= 1000; ++n) queue.AddNotification(Numbered(n));
    EXPECT_EQ(NumberOf(queue.GetNotification()), 2);
}

TEST(NotificationQueue, KeepsItsEntriesWhileClosedButNeitherTakesNorGives) {
    NotificationQueue queue(0);
    queue.AddNotification(Numbered(1));
    queue.Close();
    queue.AddNotification(Numbered(2));
    EXPECT_FALSE(queue.GetNotification());
    // Although 0 sets no limit, a closed queue answers at once, even with an entry inside.
    EXPECT_FALSE(queue.WaitForNotification(0));

    queue.Open();
    EXPECT_EQ(NumberOf(queue.WaitForNotification(0)), 1);
    // Number 2 came while the queue was closed and was not kept, so this wait runs out after 10
    // milliseconds.
    EXPECT_FALSE(queue.WaitForNotification(10));
}

TEST(NotificationQueue, ClosingEndsEveryWait) {
    NotificationQueue queue(0);
    std::array<std::future<smart_ptr<Notification>>, 3> waits;
    for (auto& wait : waits) wait = std::async(std::launch::async, [&] { return queue.WaitForNotification(0); });
    EXPECT_EQ(waits.back().wait_for(20ms), std::future_status::timeout);
    // Has to wake all three threads; waking one would leave the others waiting for ever.
    queue.Close();
    for (auto& wait : waits) EXPECT_FALSE(wait.get());
}

TEST(NotificationQueue, LosesNothingBetweenFourProducersAndAWaitingConsumer) {
    constexpr int kEach = 250;
    std::array<std::jthread, 4> producers;
    for (int id = 0; id < 4; ++id) {
        producers[id] = std::jthread([id] {
            for (int n = 0; n < kEach; ++n) GetLocalNotificationQueue()->AddNotification(Numbered(n, id));
        });
    }

    // Holds the number expected next from each producer. Producers may interleave, but the entries
    // of one have to arrive in order and without gaps. The 4 * 250 = 1000 entries fit the least
    // capacity tested above, so a slow consumer loses none.
    std::array<int, 4> next{};
    for (int n = 0; n < 4 * kEach; ++n) {
        auto const [number, producer] = GetLocalNotificationQueue()->WaitForNotification(0)->get_Contents().numbers;
        ASSERT_EQ(number, next[producer]++);
    }
}

}  // namespace
}  // namespace qmx::test
