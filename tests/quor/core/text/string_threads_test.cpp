#include <gtest/gtest.h>

#include <array>
#include <latch>
#include <thread>
#include <vector>

#include "quor/core/bytes/ByteArray.h"
#include "quor/core/text/String.h"

namespace quor {
namespace {

TEST(String, MakesEachFormOnceWhenThreadsAskTogether) {
    constexpr int kThreads = 4;
    for (int round = 0; round < 100; ++round) {
        String const utf8("né"), utf16(u"né");
        std::array<std::pair<char16_t const*, char const*>, kThreads> seen;
        std::latch start(kThreads);
        std::vector<std::jthread> threads;
        for (auto& forms : seen) {
            threads.emplace_back([&] {
                start.arrive_and_wait();
                forms = {utf8.data(), utf16.c_str()};
                EXPECT_EQ(utf8.toUtf8().view(), "né");
                EXPECT_EQ(std::hash<String>()(utf8), std::hash<String>()(utf16));
            });
        }
        threads.clear();
        for (auto const& forms : seen) EXPECT_EQ(forms, seen.front());
    }
}

}  // namespace
}  // namespace quor
