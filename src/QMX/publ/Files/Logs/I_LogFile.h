#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/UChar.h"
#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Util_classes/Streams/I_OStream.h"

namespace qmx {

/// A UTF-16 text file that several threads write to. It adds nothing to what it is given, not even line ends, and
/// stores a line feed as a carriage return.
///
/// Each `<<` arrives whole, but other threads may write between two of them. The owner calls `Close` at the end.
class I_LogFile : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_LogFile;

    /// Kept for the writers to consult; the log itself does not.
    virtual unsigned char get_VerboseLevel() const = 0;
    virtual void put_VerboseLevel(unsigned char level) = 0;

    virtual I_LogFile& operator<<(char value) = 0;
    virtual I_LogFile& operator<<(unsigned char value) = 0;
    virtual I_LogFile& operator<<(short value) = 0;
    virtual I_LogFile& operator<<(unsigned short value) = 0;
    virtual I_LogFile& operator<<(int value) = 0;
    virtual I_LogFile& operator<<(unsigned int value) = 0;
    virtual I_LogFile& operator<<(long long value) = 0;
    virtual I_LogFile& operator<<(unsigned long long value) = 0;
    virtual I_LogFile& operator<<(float value) = 0;
    virtual I_LogFile& operator<<(double value) = 0;
    virtual I_LogFile& operator<<(char const* text) = 0;
    virtual I_LogFile& operator<<(UChar const* text) = 0;

    virtual void Flush() = 0;
    virtual void Close() = 0;

    /// Empty when the file could not be made. Writing to the stream itself bypasses the log's lock.
    virtual smart_ptr<I_OStream> get_FileStream() const = 0;
};

}  // namespace qmx
