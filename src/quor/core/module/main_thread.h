#pragma once

#include <atomic>

#include "quor/core/support/keep_loaded.h"  // Keeps each library that includes this loaded.

namespace quor {

/// True on the thread that loaded the library.
bool is_main_thread() noexcept;

/// Calls the yield hook once.
void yield();

namespace internal {

/// What the main thread calls about once a millisecond while it waits for a lazy value. A host may put its event loop
/// here, and handles all pending events each time: others wait for the next call. By default it gives up the processor.
/// It is called again while it makes a request or waits for a lazy value itself, so it must not do so every time.
/// An exception that it throws ends the wait with an Error.
extern std::atomic<void (*)()> g_yield;

/// The base of an exception by which a host stops its script from outside, as at Ctrl-C. An Error with such a cause
/// says nothing about what was being computed, so no lazy value keeps it.
struct interruption {};

}  // namespace internal
}  // namespace quor
