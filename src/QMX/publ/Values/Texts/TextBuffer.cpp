/*
 * Keeps a byte buffer, its encoding flag and its terminator in step. Changes of the text finish in
 * `EndAt`, which caps the length at `Room()` and writes the terminator.
 */
#include "QMX/publ/Values/Texts/TextBuffer.h"

#include <algorithm>

#include "QMX/publ/Util_classes/Conversions/StConverters.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {

String TextBuffer::ToString(int limit) const {
    if (!mIsSingleByte) return String(WholeCharacters(units(), limit));
    return String(view().substr(0, limit < 0 ? std::string_view::npos : static_cast<std::size_t>(limit)));
}

void TextBuffer::Recode(bool singleByte) {
    if (singleByte == mIsSingleByte) return;
    auto const replace = [&](std::string_view bytes) {
        Reserve(bytes.size());
        Store(bytes, singleByte);
    };
    // The copy must come first, since `Reserve` may drop the old bytes and `Store` changes the
    // flag by which they are read.
    String const text = ToString();
    if (singleByte)
        replace(StFromUTF16(text).view());
    else
        replace(BytesOf(text.view()));
}

void TextBuffer::Reserve(std::uint64_t bytes) {
    // The terminator counts as two bytes in either encoding: with a capacity of 10, a need of 8
    // keeps the buffer and a need of 9 replaces it.
    std::uint64_t const needed = bytes + sizeof(UChar);
    if (needed > capacity()) mBytes = ByteBuffer(needed);
}

void TextBuffer::EndAt(std::uint64_t bytes) {
    mBytes.Resize(std::min<std::uint64_t>(bytes, Room()));
    mBytes.ZeroTail(sizeof(UChar));
}

void TextBuffer::Store(std::string_view bytes, bool singleByte) {
    // `Room()` and `view()` depend on the flag, so it is set before either is used.
    mIsSingleByte = singleByte;
    mBytes.Assign(bytes.substr(0, Room()));
    EndAt(view().size());
    // Where the text is cut, the first half of a character goes with the second.
    bool const isCut = !singleByte && mBytes.size() < bytes.size() && !units().empty();
    if (isCut && (units().back() & 0xFC00) == 0xD800) EndAt(mBytes.size() - sizeof(UChar));
}

// The characters are written before `EndAt` caps the length, so room for `count` of them must
// exist beforehand.
void TextBuffer::Fill(UChar unit, unsigned int count) {
    if (mIsSingleByte)
        std::fill_n(begin(), count, static_cast<char>(unit));
    else
        std::fill_n(reinterpret_cast<UChar*>(begin()), count, unit);
    EndAt(std::uint64_t{count} * charSize());
}

}  // namespace qmx
