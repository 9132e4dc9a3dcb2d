#pragma once

#include <string_view>

#include "QMX/publ/Values/Buffers/ByteBuffer.h"
#include "QMX/publ/Values/Value_Base.h"

namespace qmx {

/// What text and binary values share: a datum in a buffer of its own, which has no byte order and whose flat form
/// starts with its length.
class Value_Buffered : public Value_Base {
public:
    unsigned int get_Allocated() const override;
    /// Null without a buffer.
    char* begin() const override;
    char* end() const override;

    /// Always 0.
    int CompareOnlyValueTo(char const* inData) const override;

    void SwapBytes() override;
    void SwapBytes(void* ioData) const override;
    void SwapBytes(void const* inSrc, void* outDst) override;
    unsigned int get_BinaryRepresentationByteLength() const override;
    void ToBinaryRepresentation(char* outData) const override;

protected:
    /// The letter that `Init` fills a datum with.
    static constexpr char kFirstLetter = 'a';

    /// The letter that `Increment` fills a datum with, given its first one.
    template <class Char>
    static Char NextLetter(Char inLetter) {
        return static_cast<Char>(inLetter < 'z' ? inLetter + 1 : kFirstLetter);
    }

    /// The first `get_ByteLength()` bytes.
    std::string_view Datum() const;
    /// At most `inLimit` bytes of the datum, all when the limit is negative, read in the default 8-bit encoding.
    String NarrowText(int inLimit) const;

    ByteBuffer mBuffer;
};

}  // namespace qmx
