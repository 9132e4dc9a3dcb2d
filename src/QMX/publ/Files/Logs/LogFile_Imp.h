#pragma once

#include <atomic>
#include <mutex>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Files/I_Location.h"
#include "QMX/publ/Files/Logs/I_LogFile.h"

namespace qmx {

/// A log on a new file, which replaces any of the same name. If the file cannot be made, the log writes nothing.
/// With `flushEach`, every write is on the disk before it returns.
class LogFile_Imp : public Implements<I_LogFile> {
public:
    LogFile_Imp(smart_ptr<I_Location> location, unsigned char level, bool flushEach);

    /// In the application's folder.
    LogFile_Imp(String const& name, unsigned char level, bool flushEach);

    /// `folder` must end in a delimiter.
    LogFile_Imp(String const& folder, String const& name, unsigned char level, bool flushEach);

    unsigned char get_VerboseLevel() const override { return mVerboseLevel; }
    void put_VerboseLevel(unsigned char level) override { mVerboseLevel = level; }

    I_LogFile& operator<<(char value) override { return Write(value); }
    I_LogFile& operator<<(unsigned char value) override { return Write(value); }
    I_LogFile& operator<<(short value) override { return Write(value); }
    I_LogFile& operator<<(unsigned short value) override { return Write(value); }
    I_LogFile& operator<<(int value) override { return Write(value); }
    I_LogFile& operator<<(unsigned int value) override { return Write(value); }
    I_LogFile& operator<<(long long value) override { return Write(value); }
    I_LogFile& operator<<(unsigned long long value) override { return Write(value); }
    I_LogFile& operator<<(float value) override { return Write(value); }
    I_LogFile& operator<<(double value) override { return Write(value); }
    I_LogFile& operator<<(char const* text) override { return Write(text); }
    I_LogFile& operator<<(UChar const* text) override { return Write(text); }

    void Flush() override;
    void Close() override;
    smart_ptr<I_OStream> get_FileStream() const override { return mStream; }

private:
    void Init(smart_ptr<I_Location> location);

    template <class Value>
    I_LogFile& Write(Value value) {
        if (!mStream) return *this;
        std::lock_guard const lock(mMutex);
        mStream->put(value);
        if (mFlushEach) mStream->Flush();
        return *this;
    }

    std::atomic<unsigned char> mVerboseLevel;
    bool const mFlushEach;
    smart_ptr<I_OStream> mStream;  ///< Set only during construction; used under the mutex.
    std::recursive_mutex mMutex;
};

}  // namespace qmx
