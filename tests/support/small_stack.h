#pragma once

#include <gtest/gtest.h>
#include <pthread.h>

#include <functional>

namespace quor::test {

/// Runs `work` on a thread with a stack of that size, and waits for it.
inline void on_small_stack(size_t kibibytes, std::function<void()> work) {
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstacksize(&attributes, kibibytes * 1024);
    auto const run = [](void* function) -> void* {
        return (*static_cast<std::function<void()>*>(function))(), nullptr;
    };
    pthread_t thread;
    int const failure = pthread_create(&thread, &attributes, run, &work);
    pthread_attr_destroy(&attributes);
    ASSERT_EQ(failure, 0);
    pthread_join(thread, nullptr);
}

}  // namespace quor::test
