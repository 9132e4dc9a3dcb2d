#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Base/xException.h"

namespace qmx {

/// Lets a thread wait for a group of jobs and then look at their errors. Safe from any thread.
class ResourceMonitor : public Implements<> {
public:
    /// A job starts.
    void Register();
    /// A job ends. Does nothing when none is registered.
    void UnRegister();
    /// Returns once no job is registered.
    void Wait();
    unsigned get_ResourceCount() const;

    /// Keeps a copy of a job's exception, as a plain `xException`.
    void RegisterError(xException const& error);
    unsigned get_ErrorCount() const;
    /// The error at a position from 1, valid for as long as the monitor; null when there is none.
    xException const* get_Error(unsigned position) const;

private:
    mutable std::mutex mMutex;
    std::condition_variable mIdle;
    unsigned mJobCount = 0;
    std::deque<xException> mErrors;
};

}  // namespace qmx
