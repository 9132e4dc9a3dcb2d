/*
 * Writes a string to a binary stream and reads it back. The length in units goes first, as an int;
 * unless it is zero, a flag for one-byte units and the units themselves follow, with no
 * terminator. Both operators must keep to this order, and the reader replaces the target text even
 * when the length is zero or negative.
 */
#include <algorithm>
#include <array>
#include <string>

#include "QMX/publ/Util_classes/Streams/I_IStream.h"
#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {
namespace {

/// Reads block by block, so that a damaged length costs no more memory than the stream has data.
template <class Text>
Text ReadUpTo(I_IStream& stream, int length) {
    using Char = typename Text::value_type;
    constexpr int kBlockLength = 4096;

    Text text;
    std::array<Char, kBlockLength> block;
    while (length > 0) {
        int const wanted = std::min(length, kBlockLength);
        int const read = std::min<int>(stream.get(block.data(), wanted).get_LastCount() / sizeof(Char), wanted);
        text.append(block.data(), read);
        // A short block ends the loop. For a length of 5000 the requests are 4096 and 904 units;
        // if the first yields only 4000, the text ends there.
        length = read == wanted ? length - read : 0;
    }
    return text;
}

}  // namespace

I_OStream& operator<<(I_OStream& stream, String const& text) {
    int const length = text.length();
    stream.put(length);
    if (length == 0) return stream;

    bool const isSingleByte = text.isSingleByte();
    auto const units = static_cast<unsigned>(length);
    stream.put(isSingleByte);
    if (isSingleByte) return stream.put(static_cast<void const*>(text.getBufferA()), units);
    return stream.put(static_cast<void const*>(text.c_str()), units * sizeof(UChar));
}

I_IStream& operator>>(I_IStream& stream, String& text) {
    int length = 0;
    stream.get(length);
    if (length <= 0) {
        text.clear();
        return stream;
    }

    bool isSingleByte = false;
    stream.get(isSingleByte);
    text = isSingleByte ? String(ReadUpTo<std::string>(stream, length)) : String(ReadUpTo<UString>(stream, length));
    return stream;
}

}  // namespace qmx
