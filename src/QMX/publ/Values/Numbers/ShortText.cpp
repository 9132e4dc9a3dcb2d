#include "QMX/publ/Values/Numbers/ShortText.h"

#include <algorithm>
#include <cstdlib>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"

namespace qmx {

ShortText& ShortText::Append(std::string_view inText) {
    mLength += inText.copy(mChars.data() + mLength, kCapacity - mLength);
    return *this;
}

ShortText& ShortText::Append(char inChar, std::size_t inCount) {
    std::size_t const count = std::min(inCount, kCapacity - mLength);
    std::fill_n(mChars.data() + mLength, count, inChar);
    mLength += count;
    return *this;
}

ShortText& ShortText::AppendPadded(int inNumber, std::size_t inMinDigits) {
    ShortText const digits = PrintNumber(std::llabs(inNumber));
    if (inNumber < 0) Append('-');
    if (digits.size() < inMinDigits) Append('0', inMinDigits - digits.size());
    return Append(digits.view());
}

String ShortText::ToString(int inLimit) const {
    std::array<UChar, kCapacity + 1> units;
    UChar const* const end = CopyTo(units.data(), inLimit < 0 ? kCapacity : static_cast<std::size_t>(inLimit));
    return String(units.data(), end);
}

char* ShortText::CopyTo(char* outBuf, std::size_t inMaxChars) const {
    char* const end = outBuf + view().copy(outBuf, inMaxChars);
    *end = 0;
    return end;
}

UChar* ShortText::CopyTo(UChar* outBuf, std::size_t inMaxChars) const {
    std::size_t const count = std::min(mLength, inMaxChars);
    return pku_a2u(mChars.data(), outBuf, static_cast<int>(count), true);
}

}  // namespace qmx
