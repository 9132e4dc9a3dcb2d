#pragma once

#include <pthread.h>

#include <optional>

namespace qmx {

/// A thread that runs one function between `KestrimorThreadInit` and `KestrimorThreadShutDown`.
/// What the function throws is dropped. A thread that nobody joins runs on by itself.
class Thread_Simple {
public:
    using Function = void (*)(void* argument);

    Thread_Simple() = default;
    /// Starts the thread; only `Create` reports a failure to do so.
    Thread_Simple(Function function, void* argument) { Create(function, argument); }
    Thread_Simple(Thread_Simple&& other) noexcept;
    ~Thread_Simple() { Abandon(); }

    /// Starts a new thread in place of the present one. Returns 0 or the system's error number.
    int Create(Function function, void* argument);
    /// Waits for the thread's end, if there is a thread.
    void join();

private:
    void Abandon();

    std::optional<pthread_t> mHandle;
};

}  // namespace qmx
