#pragma once

#include <array>
#include <cstddef>
#include <string_view>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// The text form of a number, a date or a time: a few 8-bit characters that need no allocation.
/// Whatever is appended beyond the capacity is dropped.
class ShortText {
public:
    static constexpr std::size_t kCapacity = 40;

    ShortText() = default;
    explicit ShortText(std::string_view inText) { Append(inText); }

    std::string_view view() const { return {mChars.data(), mLength}; }
    std::size_t size() const { return mLength; }

    ShortText& Append(std::string_view inText);
    ShortText& Append(char inChar, std::size_t inCount = 1);
    /// Appends a number, with leading zeros up to `inMinDigits` digits.
    ShortText& AppendPadded(int inNumber, std::size_t inMinDigits);

    /// At most `inLimit` characters; all of them when the limit is negative.
    String ToString(int inLimit = -1) const;

    /// Writes at most `inMaxChars` characters and a terminator, and returns the terminator's position.
    char* CopyTo(char* outBuf, std::size_t inMaxChars = kCapacity) const;
    UChar* CopyTo(UChar* outBuf, std::size_t inMaxChars = kCapacity) const;

private:
    std::array<char, kCapacity> mChars{};
    std::size_t mLength = 0;
};

}  // namespace qmx
