#include "QMX/publ/Values/Numbers/ShortText.h"

#include <algorithm>
#include <cstdlib>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"

namespace qmx {

ShortText& ShortText::Append(std::string_view text) {
    mLength += text.copy(mChars.data() + mLength, kCapacity - mLength);
    return *this;
}

ShortText& ShortText::Append(char character, std::size_t count) {
    std::size_t const fitting = std::min(count, kCapacity - mLength);
    std::fill_n(mChars.data() + mLength, fitting, character);
    mLength += fitting;
    return *this;
}

ShortText& ShortText::AppendPadded(int number, std::size_t minDigits) {
    ShortText const digits = PrintNumber(std::llabs(number));
    if (number < 0) Append('-');
    if (digits.size() < minDigits) Append('0', minDigits - digits.size());
    return Append(digits.view());
}

String ShortText::ToString(int limit) const {
    std::array<UChar, kCapacity + 1> units;
    UChar const* const end = CopyTo(units.data(), limit < 0 ? kCapacity : static_cast<std::size_t>(limit));
    return String(units.data(), end);
}

char* ShortText::CopyTo(char* buffer, std::size_t maxChars) const {
    char* const end = buffer + view().copy(buffer, maxChars);
    *end = 0;
    return end;
}

UChar* ShortText::CopyTo(UChar* buffer, std::size_t maxChars) const {
    std::size_t const count = std::min(mLength, maxChars);
    return pku_a2u(mChars.data(), buffer, static_cast<int>(count), true);
}

}  // namespace qmx
