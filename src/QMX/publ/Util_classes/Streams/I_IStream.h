#pragma once

#include <cstdint>

#include "QMX/publ/Base/UChar.h"
#include "QMX/publ/Util_classes/Streams/I_Stream.h"

namespace qmx {

class I_OStream;

/// A stream that values are read from. Each `get` returns the stream, so that calls chain.
class I_IStream : public virtual I_Stream {
public:
    static constexpr InterfaceID kID = kIID_IStream;

    virtual bool get_Eof() const = 0;

    /// For streams over a connection: take back, set aside and discard a packet that is only partly read.
    virtual void* PopZombiPacket() = 0;
    virtual void PushZombiPacket() = 0;
    virtual void Invalidate() = 0;

    /// Whether a read would find more data. A stream over a file always says so.
    virtual bool CanRead() const = 0;

    virtual I_IStream& get(void* buffer, uint32_t count) = 0;

    /// Copies the rest of this stream into `target`.
    virtual I_IStream& get(I_OStream& target) = 0;

    virtual I_IStream& get(bool& value) = 0;
    virtual I_IStream& get(unsigned char& value) = 0;
    virtual I_IStream& get(char& value) = 0;
    virtual I_IStream& get(short& value) = 0;
    virtual I_IStream& get(unsigned short& value) = 0;
    virtual I_IStream& get(int& value) = 0;
    virtual I_IStream& get(unsigned int& value) = 0;
    virtual I_IStream& get(unsigned long& value) = 0;
    virtual I_IStream& get(float& value) = 0;
    virtual I_IStream& get(double& value) = 0;
    virtual I_IStream& get(long long& value) = 0;
    virtual I_IStream& get(unsigned long long& value) = 0;

    /// Reads `count` units and adds no terminator.
    virtual I_IStream& get(UChar* buffer, int count) = 0;
};

}  // namespace qmx
