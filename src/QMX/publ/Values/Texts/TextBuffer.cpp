#include "QMX/publ/Values/Texts/TextBuffer.h"

#include <algorithm>

#include "QMX/publ/Util_classes/Conversions/StConverters.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"

namespace qmx {

String TextBuffer::ToString(int inLimit) const {
    std::size_t const limit = inLimit < 0 ? UStringView::npos : static_cast<std::size_t>(inLimit);
    return mIsSingleByte ? String(view().substr(0, limit)) : String(units().substr(0, limit));
}

void TextBuffer::Recode(bool inSingleByte) {
    if (inSingleByte == mIsSingleByte) return;
    auto const replace = [&](std::string_view inBytes) {
        Reserve(inBytes.size());
        Store(inBytes, inSingleByte);
    };
    String const text = ToString();
    if (inSingleByte)
        replace(StFromUTF16(text).view());
    else
        replace(BytesOf(text.view()));
}

void TextBuffer::Reserve(std::uint64_t inBytes) {
    std::uint64_t const needed = inBytes + sizeof(UChar);
    if (needed > capacity()) mBytes = ByteBuffer(needed);
}

void TextBuffer::EndAt(std::uint64_t inBytes) {
    mBytes.Resize(std::min<std::uint64_t>(inBytes, Room()));
    mBytes.ZeroTail(sizeof(UChar));
}

void TextBuffer::Store(std::string_view inBytes, bool inSingleByte) {
    mIsSingleByte = inSingleByte;
    mBytes.Assign(inBytes.substr(0, Room()));
    EndAt(view().size());
}

void TextBuffer::Fill(UChar inUnit, unsigned int inCount) {
    if (mIsSingleByte)
        std::fill_n(begin(), inCount, static_cast<char>(inUnit));
    else
        std::fill_n(reinterpret_cast<UChar*>(begin()), inCount, inUnit);
    EndAt(std::uint64_t{inCount} * charSize());
}

}  // namespace qmx
