#include "QMX/publ/Files/Logs/LogFile_Imp.h"

#include <utility>

#include "QMX/publ/Files/FileFactories.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Threads/GlobalLocks.h"

namespace qmx {

LogFile_Imp::LogFile_Imp(smart_ptr<I_Location> location, unsigned char level, bool flushEach)
    : mVerboseLevel(level), mFlushEach(flushEach) {
    Init(std::move(location));
}

LogFile_Imp::LogFile_Imp(String const& name, unsigned char level, bool flushEach)
    : LogFile_Imp(I_Disk_Location::GetAppLocation()->get_ChildLocation(name), level, flushEach) {}

LogFile_Imp::LogFile_Imp(String const& folder, String const& name, unsigned char level, bool flushEach)
    : LogFile_Imp(CreateDiskLocation(String(folder).append(name).c_str()), level, flushEach) {}

void LogFile_Imp::Flush() {
    if (!mStream) return;
    std::lock_guard const lock(mMutex);
    mStream->Flush();
}

void LogFile_Imp::Close() {
    if (!mStream) return;
    // Closing a file takes the engine lock. It comes first, as it does for a thread that logs while it holds it.
    StEngineLock const engineLock;
    std::lock_guard const lock(mMutex);
    try {
        Flush();
    } catch (...) {
        mStream->Close();  // Or the file would stay locked.
        throw;
    }
    mStream->Close();
}

void LogFile_Imp::Init(smart_ptr<I_Location> location) {
    try {
        smart_ptr<I_IStream> const stream = CreateTextStream(std::move(location));
        mStream = query<I_OStream>(stream);
    } catch (...) {
        // The application runs on without its log.
    }
}

}  // namespace qmx
