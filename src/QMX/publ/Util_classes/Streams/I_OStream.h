#pragma once

#include <cstdint>

#include "QMX/publ/Base/UChar.h"
#include "QMX/publ/Util_classes/Streams/I_Stream.h"

namespace qmx {

class I_IStream;

/// A stream that values are written to. Each `put` returns the stream, so that calls chain.
class I_OStream : public virtual I_Stream {
public:
    static constexpr InterfaceID kID = kIID_OStream;

    virtual I_OStream& put(void const* data, uint32_t count) = 0;

    /// Copies the rest of `source` into this stream.
    virtual I_OStream& put(I_IStream& source) = 0;

    virtual I_OStream& put(bool value) = 0;
    virtual I_OStream& put(unsigned char value) = 0;
    virtual I_OStream& put(char value) = 0;
    virtual I_OStream& put(short value) = 0;
    virtual I_OStream& put(unsigned short value) = 0;
    virtual I_OStream& put(int value) = 0;
    virtual I_OStream& put(unsigned int value) = 0;
    virtual I_OStream& put(unsigned long value) = 0;
    virtual I_OStream& put(float value) = 0;
    virtual I_OStream& put(double value) = 0;
    virtual I_OStream& put(long long value) = 0;
    virtual I_OStream& put(unsigned long long value) = 0;

    /// Writes `count` characters, or with -1 all up to the terminator; neither a length nor the terminator is written.
    virtual I_OStream& put(UChar const* text, int count = -1) = 0;
    virtual I_OStream& put(char const* text, int count = -1) = 0;
    /// A literal needs its suffix, as in `u"größer"_u`: any other pointer would be written as a `bool`.
    template <class T>
    I_OStream& put(T const* text) = delete;

    /// A text stream has a level of indentation, and `WriteIndent` writes one tab for each level.
    virtual void IndentRight() = 0;
    virtual void IndentLeft() = 0;
    virtual void WriteIndent() = 0;
};

}  // namespace qmx
