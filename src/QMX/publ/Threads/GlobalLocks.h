#pragma once

#include <mutex>

#include "QMX/publ/Threads/Mutexes.h"
#include "QMX/publ/Threads/ThreadLocals.h"

// The locks that the library and the engine share. Each is made on first request and never destroyed.

namespace qmx {

/// For the engine, to guard objects that it makes on first request.
extern std::recursive_mutex gUtilitiesMutex;

Thread_Mutex_Recursive_Posix& GetGlobalEngineLock();
Thread_Mutex_Recursive_Posix& GetLocalizableLock();

std::recursive_mutex& GetReindexMTLock();
std::recursive_mutex& GetDiagnoseMTLock();
std::recursive_mutex& GetLogFolderCreationLock();
std::recursive_mutex& GetLogTimeStampLock();
std::recursive_mutex& GetWarningLogLock();
std::recursive_mutex& GetTunesLogLock();
std::recursive_mutex& GetReportsLogLock();
std::recursive_mutex& GetTaskManagerLock();
std::recursive_mutex& GetNotificationCenterLock();

/// Holds the engine lock for a scope, unless the thread runs diagnostics or is inside such a scope.
class StEngineLock : public StConditionLockGuardEx<Thread_Mutex_Recursive_Posix, ThreadFlag> {
public:
    StEngineLock();
};

}  // namespace qmx
