#include "QMX/publ/Values/Texts/TextViews.h"

#include <cstring>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"

namespace qmx {

std::string_view TextRange(char const* inBegin, char const* inEnd) {
    if (!inBegin) return {};
    return {inBegin, inEnd ? std::max(inBegin, inEnd) : inBegin + std::strlen(inBegin)};
}

UStringView TextRange(UChar const* inBegin, UChar const* inEnd) {
    if (!inBegin) return {};
    return {inBegin, inEnd ? std::max(inBegin, inEnd) : inBegin + pku_strlen(inBegin)};
}

bool HoldsSingleByteText(I_Value const& inValue) {
    if (inValue.get_Category() != VALUE_CATEGORY::String) return false;
    // Spares nearly every text the cast: only 8-bit text is as long in bytes as in characters.
    if (inValue.get_Length() != inValue.get_ByteLength()) return false;
    auto const* const text = dynamic_cast<Value_string const*>(&inValue);
    return text && text->get_IsSingleByte();
}

WideText::WideText(I_Value const& inValue) {
    if (HoldsSingleByteText(inValue))
        mView = mWidened.emplace(inValue.get_String()).view();
    else
        mView = {reinterpret_cast<UChar const*>(inValue.begin()), inValue.get_ByteLength() / sizeof(UChar)};
}

}  // namespace qmx
