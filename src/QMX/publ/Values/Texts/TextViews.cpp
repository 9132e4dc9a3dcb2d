/*
 * Turns pointer pairs and values into text views. The views own nothing, so the storage behind
 * them must stay in place while they are used.
 */
#include "QMX/publ/Values/Texts/TextViews.h"

#include <cstring>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"

namespace qmx {

// An end that lies before the beginning gives an empty text.
std::string_view TextRange(char const* begin, char const* end) {
    if (!begin) return {};
    return {begin, end ? std::max(begin, end) : begin + std::strlen(begin)};
}

UStringView TextRange(UChar const* begin, UChar const* end) {
    if (!begin) return {};
    return {begin, end ? std::max(begin, end) : begin + pku_strlen(begin)};
}

UStringView WholeCharacters(UStringView text, int limit) {
    auto const isHalf = [text](std::size_t at, unsigned int first) { return (text[at] & 0xFC00) == first; };
    if (limit < 0 || text.size() <= static_cast<std::size_t>(limit)) return text;
    auto const count = static_cast<std::size_t>(limit);
    // With a limit of 3 and a pair at units 2 and 3, the result has 2 units. Reading unit `count`
    // is within bounds because shorter texts have already returned.
    bool const splitsPair = count > 0 && isHalf(count - 1, 0xD800) && isHalf(count, 0xDC00);
    return text.substr(0, count - splitsPair);
}

bool HoldsSingleByteText(I_Value const& value) {
    if (value.get_Category() != VALUE_CATEGORY::String) return false;
    // Spares nearly every text the cast: only 8-bit text is as long in bytes as in characters.
    if (value.get_Length() != value.get_ByteLength()) return false;
    // Equal lengths alone prove nothing, since an empty UTF-16 text has them too.
    auto const* const text = dynamic_cast<Value_string const*>(&value);
    return text && text->get_IsSingleByte();
}

// The widened string is kept in a member because the view points into it.
WideText::WideText(I_Value const& value) {
    if (HoldsSingleByteText(value))
        mView = mWidened.emplace(value.get_String()).view();
    else
        mView = {reinterpret_cast<UChar const*>(value.begin()), value.get_ByteLength() / sizeof(UChar)};
}

}  // namespace qmx
