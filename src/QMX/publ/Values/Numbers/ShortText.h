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
    explicit ShortText(std::string_view text) { Append(text); }

    std::string_view view() const { return {mChars.data(), mLength}; }
    std::size_t size() const { return mLength; }

    ShortText& Append(std::string_view text);
    ShortText& Append(char character, std::size_t count = 1);
    /// Appends a number, with leading zeros up to `minDigits` digits.
    ShortText& AppendPadded(int number, std::size_t minDigits);

    /// At most `limit` characters; all of them when the limit is negative.
    String ToString(int limit = -1) const;

    /// Writes at most `maxChars` characters and a terminator, and returns the terminator's position.
    char* CopyTo(char* buffer, std::size_t maxChars = kCapacity) const;
    UChar* CopyTo(UChar* buffer, std::size_t maxChars = kCapacity) const;

private:
    std::array<char, kCapacity> mChars{};
    std::size_t mLength = 0;
};

}  // namespace qmx
