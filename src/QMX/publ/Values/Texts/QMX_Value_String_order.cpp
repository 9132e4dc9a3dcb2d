#include <algorithm>
#include <array>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {
namespace {

/// What a single-byte text that is too long for a key contributes to it.
constexpr unsigned int kCutSingleByteKeyBytes = 127;

}  // namespace

/// The text of a key, which may lie at any address, as aligned units on the stack.
class Value_string::KeyText {
public:
    KeyText(Value_string const& inOwner, std::string_view inBytes, bool inIsStoredKey) {
        // The collator reads only UTF-16, and a converted key can only be compared with UTF-16.
        bool const mustBeWide = inOwner.mNeedsConversion || inOwner.mCompareType != BinaryCompare;
        bool const isNarrow = inOwner.mIsSingleByte || (inIsStoredKey && inOwner.mNeedsConversion);
        inBytes = inBytes.substr(0, kMaxIndexKeyBytes);

        if (isNarrow && mustBeWide && !inBytes.empty()) {
            I_Localizable const& localizable = *inOwner.mLocalizable;
            UChar const* const last =
                localizable.ConvertToUnicode(inBytes.data(), ClampedCount(inBytes.size()), mUnits.data(),
                                             ClampedCount(mUnits.size()), localizable.get_IndexConverter());
            mBytes = BytesOf(UStringView(mUnits.data(), last)).size();
        } else {
            mBytes = inBytes.copy(reinterpret_cast<char*>(mUnits.data()), inBytes.size());
        }
    }

    UChar const* units() const { return mUnits.data(); }
    int length() const { return ClampedCount(mBytes / sizeof(UChar)); }
    unsigned char bytes() const { return static_cast<unsigned char>(std::min<std::size_t>(mBytes, kMaxIndexKeyBytes)); }

private:
    std::array<UChar, kMaxIndexKeyBytes + 1> mUnits;
    std::size_t mBytes;
};

int Value_string::Compare(I_Value const& inOther, COMPARE_TYPE inHow) const {
    if (inOther.get_IsNull()) return 1;

    bool const isBinary = get_IsRemote() || mCompareType == BinaryCompare || inHow == BinaryCompare;
    if (isBinary && mIsSingleByte && HoldsSingleByteText(inOther)) return CompareByLength(Datum(), BytesOf(inOther));

    WideText const leftText(*this);
    WideText const rightText(inOther);
    UStringView const left = leftText.view();
    UStringView const right = rightText.view();
    if (isBinary) return CompareByLength(BytesOf(left), BytesOf(right));
    if (inHow != NatureCompare) return 0;
    return NaturalCompareToIndexValue_(left.data(), ClampedCount(left.size()), right.data(), ClampedCount(right.size()),
                                       0);
}

unsigned int Value_string::get_ByteLengthForIndex() const {
    unsigned int const bytes = get_ByteLength();
    if (bytes <= kMaxIndexKeyBytes) return bytes + 1;
    return (mIsSingleByte ? kCutSingleByteKeyBytes : kMaxIndexKeyBytes) + 1;
}

unsigned int Value_string::CopyToIndex(void* outKey, bool) const {
    unsigned int const bytes = get_ByteLengthForIndex() - 1;
    char* const key = static_cast<char*>(outKey);
    key[0] = static_cast<char>(bytes);
    Datum().copy(key + 1, bytes);
    return bytes + 1;
}

void Value_string::CopyFromIndex(void const* inKey, bool) {
    CopyText(TextKeyBytes(inKey), mIsSingleByte);
    put_IsNull(false);
}

int Value_string::CompareToIndexValue(I_Value const* inValue, void const* inKey, unsigned int inMaxChars, bool) const {
    std::string_view const asKey = BytesOf(*inValue).substr(0, inValue->get_ByteLengthForIndex() - 1);
    return CompareKeyTexts({*this, asKey, false}, {*this, TextKeyBytes(inKey), true}, inMaxChars);
}

int Value_string::CompareIndexValues(void const* inKey1, void const* inKey2, bool) const {
    return CompareKeyTexts({*this, TextKeyBytes(inKey1), true}, {*this, TextKeyBytes(inKey2), true}, 0);
}

int Value_string::CompareKeyTexts(KeyText const& inLeft, KeyText const& inRight, unsigned int inMaxChars) const {
    if (mCompareType == BinaryCompare)
        return BinaryCompareToIndexValue_(inLeft.units(), inLeft.bytes(), inRight.units(), inRight.bytes(), inMaxChars);
    return NaturalCompareToIndexValue_(inLeft.units(), inLeft.length(), inRight.units(), inRight.length(), inMaxChars);
}

void Value_string::SetupConversionFlag() {
    String const encoding = mLocalizable->get_StorageEncoding();
    mNeedsConversion = encoding.caseCompare("UTF-16") != 0 && encoding.caseCompare("UTF16") != 0;
}

int Value_string::BinaryCompareToIndexValue_(UChar const* inLeft, unsigned char inLeftBytes, UChar const* inRight,
                                             unsigned char inRightBytes, unsigned int inMaxChars) const {
    std::size_t const limit = inMaxChars == 0 ? kMaxIndexKeyBytes : std::size_t{inMaxChars} * CharSize();
    auto const limited = [limit](UChar const* inText, std::size_t inBytes) {
        return std::string_view(reinterpret_cast<char const*>(inText), std::min(inBytes, limit));
    };
    return CompareByLength(limited(inLeft, inLeftBytes), limited(inRight, inRightBytes));
}

int Value_string::NaturalCompareToIndexValue_(UChar const* inLeft, int inLeftLen, UChar const* inRight, int inRightLen,
                                              unsigned int inMaxChars) const {
    int const limit = inMaxChars == 0 ? INT_MAX : ClampedCount(inMaxChars);
    return pku_strcoll_uu(inLeft, std::min(inLeftLen, limit), inRight, std::min(inRightLen, limit),
                          mLocalizable->get_Collator());
}

}  // namespace qmx
