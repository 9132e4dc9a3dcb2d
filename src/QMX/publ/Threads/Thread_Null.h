#pragma once

#include "QMX/publ/Base/smart_ptr.h"
#include "qmx_engine_interfaces/I_Task.h"

namespace qmx {

/// Stands in for a thread where the engine runs without threads: the task is performed by the
/// caller of `Run` or `Resume`, so there is nothing to spawn or to wait for.
class Thread_Null {
public:
    explicit Thread_Null(smart_ptr<I_Task> task = nullptr) : mTask(std::move(task)) {}

    /// Performs the task and keeps its result.
    void Run();
    /// Performs the task and returns its result; 0 without a task.
    unsigned ThreadMain();

    bool get_IsDone() const { return mIsDone; }
    unsigned get_Result() const { return mResult; }

    /// Runs those of the threads that are not done.
    static void Resume(Thread_Null** threads, unsigned count);
    /// Deletes the threads and leaves null in their places.
    static void Destroy(Thread_Null** threads, unsigned count);

    template <class... Args>
    static unsigned Spawn(Args const&...) {
        return 0;
    }
    void Wait() {}
    static void Wait(Thread_Null**, unsigned) {}

private:
    smart_ptr<I_Task> mTask;
    bool mIsDone = false;
    unsigned mResult = 0;
};

}  // namespace qmx
