#pragma once

#include <array>
#include <cstddef>
#include <string_view>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"

namespace qmx {

/// The text up to its terminator, or up to `end` if that is given and comes first. Empty for a null text.
inline std::string_view BoundedText(char const* begin, char const* end = nullptr) {
    if (!begin) return {};
    if (!end) return begin;
    std::string_view const range(begin, end > begin ? static_cast<std::size_t>(end - begin) : 0);
    return range.substr(0, range.find('\0'));
}

/// The first `Limit` units of a UTF-16 text, bounded as by `BoundedText`, as 8-bit characters.
template <std::size_t Limit>
class NarrowedText {
public:
    NarrowedText(UChar const* begin, UChar const* end) {
        if (!begin) return;
        while (mLength < Limit && (!end || begin + mLength < end) && begin[mLength]) ++mLength;
        pku_u2a(begin, mChars.data(), static_cast<int>(mLength), true);
    }

    char const* c_str() const { return mChars.data(); }
    std::string_view view() const { return {mChars.data(), mLength}; }

private:
    std::array<char, Limit + 1> mChars{};
    std::size_t mLength = 0;
};

}  // namespace qmx
