#include "QMX/publ/Threads/GlobalLocks.h"

#include "QMX/publ/Base/Eternal.h"

namespace qmx {
namespace {

/// The mutex that belongs to `getter`.
template <auto getter>
auto& LockOf() {
    static Eternal<std::remove_reference_t<decltype(getter())>> mutex;
    return *mutex;
}

}  // namespace

std::recursive_mutex gUtilitiesMutex;

Thread_Mutex_Recursive_Posix& GetGlobalEngineLock() { return LockOf<GetGlobalEngineLock>(); }
Thread_Mutex_Recursive_Posix& GetLocalizableLock() { return LockOf<GetLocalizableLock>(); }

std::recursive_mutex& GetReindexMTLock() { return LockOf<GetReindexMTLock>(); }
std::recursive_mutex& GetDiagnoseMTLock() { return LockOf<GetDiagnoseMTLock>(); }
std::recursive_mutex& GetLogFolderCreationLock() { return LockOf<GetLogFolderCreationLock>(); }
std::recursive_mutex& GetLogTimeStampLock() { return LockOf<GetLogTimeStampLock>(); }
std::recursive_mutex& GetWarningLogLock() { return LockOf<GetWarningLogLock>(); }
std::recursive_mutex& GetTunesLogLock() { return LockOf<GetTunesLogLock>(); }
std::recursive_mutex& GetReportsLogLock() { return LockOf<GetReportsLogLock>(); }
std::recursive_mutex& GetTaskManagerLock() { return LockOf<GetTaskManagerLock>(); }
std::recursive_mutex& GetNotificationCenterLock() { return LockOf<GetNotificationCenterLock>(); }

StEngineLock::StEngineLock()
    : StConditionLockGuardEx(!gIsThisDiagnoseMTThread.get_value(), gIsGlobalLockTaken, GetGlobalEngineLock()) {}

}  // namespace qmx
