#pragma once

#include <cstdint>
#include <string_view>

#include "QMX/publ/Util_classes/Strings/String.h"
#include "QMX/publ/Values/Buffers/ByteBuffer.h"

namespace qmx {

/// Terminated text and its encoding: UTF-16, or 8-bit text that is kept as it came. What does not fit is cut.
class TextBuffer {
public:
    TextBuffer() = default;
    explicit TextBuffer(std::uint64_t capacity, bool singleByte = false)
        : mBytes(capacity), mIsSingleByte(singleByte) {}

    char* begin() const { return mBytes.begin(); }
    char* end() const { return mBytes.end(); }
    unsigned int capacity() const { return mBytes.capacity(); }
    bool isSingleByte() const { return mIsSingleByte; }
    unsigned int charSize() const { return mIsSingleByte ? 1 : sizeof(UChar); }

    /// The bytes of all whole characters.
    std::string_view view() const { return mBytes.view().substr(0, WholeChars(mBytes.size())); }
    /// The text, provided that it is UTF-16.
    UStringView units() const { return {reinterpret_cast<UChar const*>(begin()), mBytes.size() / sizeof(UChar)}; }
    /// At most `limit` characters, all when the limit is negative. 8-bit text is read in the default encoding.
    String ToString(int limit = -1) const;
    /// The bytes of text that fit beside the terminator.
    unsigned int Room() const { return capacity() < charSize() ? 0 : WholeChars(capacity()) - charSize(); }

    /// Says how the bytes are to be read, without touching them.
    void Mark(bool singleByte) { mIsSingleByte = singleByte; }
    /// Rewrites the text in the other encoding, enlarging the buffer if need be.
    void Recode(bool singleByte);

    /// Makes room for that many bytes of text. A buffer that is too small is replaced with an empty one.
    void Reserve(std::uint64_t bytes);
    /// Ends the text after that many bytes.
    void EndAt(std::uint64_t bytes);
    /// Zeroes all that follows the text.
    void ZeroTail() { mBytes.ZeroTail(); }

    /// The bytes may lie in this buffer.
    void Store(std::string_view bytes, bool singleByte);
    /// Stores `count` times the character in the present encoding.
    void Fill(UChar unit, unsigned int count);
    /// Stores the UTF-16 text that `write(begin, length)` writes, given the room for it; it returns the text's end.
    template <class Writer>
    void Write(Writer write) {
        mIsSingleByte = false;
        auto* const text = reinterpret_cast<UChar*>(begin());
        unsigned int const length = Room() / sizeof(UChar);
        EndAt(length == 0 ? 0 : static_cast<std::uint64_t>(write(text, length) - text) * sizeof(UChar));
    }

private:
    unsigned int WholeChars(unsigned int bytes) const { return bytes & ~(charSize() - 1); }

    ByteBuffer mBytes;
    bool mIsSingleByte = false;
};

}  // namespace qmx
