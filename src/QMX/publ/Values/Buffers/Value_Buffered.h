#pragma once

#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Value_Base.h"

namespace qmx {

/// What text and binary values share: a datum in a buffer of its own, which has no byte order and whose flat form
/// starts with its length.
template <class Buffer>
class Value_Buffered : public Value_Base {
public:
    unsigned int get_Allocated() const override { return mBuffer.capacity(); }
    unsigned int get_ByteLength() const override { return static_cast<unsigned int>(mBuffer.view().size()); }
    /// Null without a buffer.
    char* begin() const override { return mBuffer.begin(); }
    char* end() const override { return mBuffer.end(); }

    /// Always 0.
    int CompareOnlyValueTo(char const*) const override { return 0; }

    void SwapBytes() override {}
    void SwapBytes(void*) const override {}
    void SwapBytes(void const*, void*) override {}
    unsigned int get_BinaryRepresentationByteLength() const override { return kFlatLengthSize + get_ByteLength(); }
    void ToBinaryRepresentation(char* data) const override { WriteFlatForm(mBuffer.view(), data); }

protected:
    /// The letter that `Init` fills a datum with.
    static constexpr char kFirstLetter = 'a';

    /// The letter that `Increment` fills a datum with, given its first one.
    template <class Char>
    static Char NextLetter(Char letter) {
        return static_cast<Char>(letter < 'z' ? letter + 1 : kFirstLetter);
    }

    Buffer mBuffer;
};

}  // namespace qmx
