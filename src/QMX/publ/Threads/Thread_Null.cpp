#include "QMX/publ/Threads/Thread_Null.h"

#include <memory>
#include <span>

namespace qmx {

void Thread_Null::Run() {
    mResult = ThreadMain();
    mIsDone = true;
}

unsigned Thread_Null::ThreadMain() {
    if (!mTask) return 0;
    mTask->Run();
    return mTask->get_Result();
}

void Thread_Null::Resume(Thread_Null** threads, unsigned count) {
    if (!threads) return;
    for (Thread_Null* thread : std::span(threads, count)) {
        if (thread && !thread->mIsDone) thread->Run();
    }
}

void Thread_Null::Destroy(Thread_Null** threads, unsigned count) {
    if (!threads) return;
    for (Thread_Null*& thread : std::span(threads, count)) {
        std::unique_ptr<Thread_Null> const owned(std::exchange(thread, nullptr));
    }
}

}  // namespace qmx
