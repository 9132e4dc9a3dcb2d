#pragma once

#include <cstdint>
#include <vector>

#include "QMX/publ/Util_classes/Streams/ScalarStream.h"

namespace qmx {

/// A stream of values as their bytes in memory, with no tags, lengths or terminators. A subclass moves the bytes.
///
/// Nothing here throws: a short write sets the last error, and a short read shows in the last count.
class Binary_Stream : public ScalarStream {
public:
    using ScalarStream::get;
    using ScalarStream::put;

    /// For streams on files: whether reading past the end gives the file's error, and not a short count.
    static constexpr bool kEndIsAnError = false;

    I_OStream& put(void const* data, uint32_t count) override;
    I_OStream& put(I_IStream& source) override;
    I_OStream& put(UChar const* text, int count = -1) override;
    I_OStream& put(char const* text, int count = -1) override;

    /// Once it has some bytes, it does not wait for more than `CanRead` promises.
    I_IStream& get(void* buffer, uint32_t count) override;
    I_IStream& get(I_OStream& target) override;
    I_IStream& get(UChar* buffer, int count) override;

    void IndentRight() override {}
    void IndentLeft() override {}
    void WriteIndent() override {}

    /// Returns room for `count` bytes that the next reads give before all others. The caller fills it at once.
    char* AllocSpaceWBack(int count);

    /// Takes up to `count` of the bytes that were put back, and returns how many it took.
    uint32_t GetWBack(void* buffer, uint32_t count);

protected:
    /// Each returns the number of bytes that it moved.
    virtual uint32_t DoPut(void const* data, uint32_t count) = 0;
    virtual uint32_t DoGet(void* buffer, uint32_t count) = 0;

private:
    I_OStream& PutScalar(Scalar::Value value) override;
    I_IStream& GetScalar(Scalar::Pointer target) override;

    std::vector<char> mPushBack;
    size_t mPushBackPosition = 0;  ///< The bytes before it have been read again.
};

}  // namespace qmx
