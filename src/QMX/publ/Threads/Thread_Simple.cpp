#include "QMX/publ/Threads/Thread_Simple.h"

#include <cxxabi.h>

#include <memory>
#include <utility>

#include "QMX/publ/Threads/ThreadInit.h"

namespace qmx {
namespace {

struct StartRecord {
    Thread_Simple::Function function;
    void* argument;
};

/// The thread owns its start record, so the `Thread_Simple` may go at any time.
void* QMX_Thread_Main_Function(void* record) {
    std::unique_ptr<StartRecord> const start(static_cast<StartRecord*>(record));
    StThreadInit const engineThread;
    try {
        start->function(start->argument);
    } catch (abi::__forced_unwind&) {
        // This is pthread_exit or a cancellation; stopping it would abort the process.
        throw;
    } catch (...) {
        // Nobody is there to receive it.
    }
    return nullptr;
}

}  // namespace

Thread_Simple::Thread_Simple(Thread_Simple&& other) noexcept : mHandle(std::exchange(other.mHandle, std::nullopt)) {}

int Thread_Simple::Create(Function function, void* argument) {
    Abandon();
    auto start = std::make_unique<StartRecord>(StartRecord{function, argument});
    pthread_t handle;
    int const error = pthread_create(&handle, nullptr, QMX_Thread_Main_Function, start.get());
    if (error == 0) {
        static_cast<void>(start.release());
        mHandle = handle;
    }
    return error;
}

void Thread_Simple::join() {
    if (mHandle && pthread_join(*mHandle, nullptr) == 0) mHandle.reset();
}

void Thread_Simple::Abandon() {
    if (mHandle) pthread_detach(*mHandle);
    mHandle.reset();
}

}  // namespace qmx
