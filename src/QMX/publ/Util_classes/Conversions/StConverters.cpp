#include "QMX/publ/Util_classes/Conversions/StConverters.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <cstring>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Strings/TextHooks.h"

namespace qmx {

ConverterBase::ConverterBase(char const* encoding)
    : mOwned(encoding ? CreateConverter(encoding) : nullptr),
      mLender(encoding ? nullptr : GetLocalizableSys_Exclusive()),
      mConverter(mLender ? mLender->get_IOConverter() : mOwned.get()) {}

ConverterBase::ConverterBase(I_Converter* converter) : mConverter(converter) {}

ConverterBase::~ConverterBase() = default;

template <class Char>
template <class Conversion>
void ConvertedText<Char>::Produce(int sourceLength, int growthFactor, Conversion convert) {
    for (std::int64_t capacity = sourceLength + 1LL; capacity <= INT_MAX;) {
        auto block = capacity > kInlineCapacity ? std::make_unique_for_overwrite<Char[]>(capacity) : nullptr;
        Char* const target = block ? block.get() : mInline.data();
        int status = kConversionDone;
        int const length = std::max(convert(target, static_cast<int>(capacity), status), 0);

        if (length >= capacity) {
            capacity = length + 1LL;
        } else if (status == kConversionTargetTooSmall) {
            capacity = capacity * std::max(growthFactor, 2) + 1;
        } else if (status > kConversionDone) {
            break;
        } else {
            target[length] = 0;
            mBlock = std::move(block);
            mLength = length;
            return;
        }
    }
    Free();
    ThrowInternalError(kErrInternal, __FILE__, __func__, __LINE__);
}

StFromUTF16::StFromUTF16(String const& text, char const* encoding) : ConvertedText(encoding) { Convert(text); }

StFromUTF16::StFromUTF16(String const& text, I_Converter* converter) : ConvertedText(converter) { Convert(text); }

StFromUTF16::StFromUTF16(UChar const* text, int length, char const* encoding) : ConvertedText(encoding) {
    Convert(text, length);
}

StFromUTF16::StFromUTF16(UChar const* text, int length, I_Converter* converter) : ConvertedText(converter) {
    Convert(text, length);
}

StFromUTF16::StFromUTF16(UChar const* begin, UChar const* end, char const* encoding)
    : StFromUTF16(begin, TextLength(end - begin), encoding) {}

StFromUTF16::StFromUTF16(UChar const* begin, UChar const* end, I_Converter* converter)
    : StFromUTF16(begin, TextLength(end - begin), converter) {}

void StFromUTF16::Convert(UChar const* text, int length) {
    Free();
    if (!text) return;
    if (length < 0) length = pku_strlen(text);
    Produce(length, converter().get_MaxCharSize(), [&](char* target, int capacity, int& status) {
        return converter().FromUnicode(target, capacity, text, length, status);
    });
}

StToUTF16::StToUTF16(char const* text, int length, char const* encoding) : ConvertedText(encoding) {
    Convert(text, length);
}

StToUTF16::StToUTF16(char const* text, int length, I_Converter* converter) : ConvertedText(converter) {
    Convert(text, length);
}

StToUTF16::StToUTF16(char const* begin, char const* end, char const* encoding)
    : StToUTF16(begin, TextLength(end - begin), encoding) {}

StToUTF16::StToUTF16(char const* begin, char const* end, I_Converter* converter)
    : StToUTF16(begin, TextLength(end - begin), converter) {}

void StToUTF16::Convert(char const* text, int length) {
    constexpr int kMaxUnitsPerByte = 2;
    Free();
    if (!text) return;
    if (length < 0) length = TextLength(std::strlen(text));
    Produce(length, kMaxUnitsPerByte, [&](UChar* target, int capacity, int& status) {
        return converter().ToUnicode(target, capacity, text, length, status);
    });
}

}  // namespace qmx
