#include "QMX/publ/Values/Texts/TextViews.h"

#include <cstring>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"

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
    unsigned int const length = inValue.get_Length();
    return length > 0 && length == inValue.get_ByteLength();
}

WideText::WideText(I_Value const& inValue) {
    if (HoldsSingleByteText(inValue))
        mView = mWidened.emplace(inValue.get_String()).view();
    else
        mView = {reinterpret_cast<UChar const*>(inValue.begin()), inValue.get_ByteLength() / sizeof(UChar)};
}

}  // namespace qmx
