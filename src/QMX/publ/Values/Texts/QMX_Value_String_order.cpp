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

/// A limit of 0 bytes is none.
int CompareUpTo(std::size_t inMaxBytes, std::string_view inLeft, std::string_view inRight) {
    if (inMaxBytes == 0) return CompareByLength(inLeft, inRight);
    return CompareByLength(inLeft.substr(0, inMaxBytes), inRight.substr(0, inMaxBytes));
}

}  // namespace

/// What an index keeps of a text.
class Value_string::Key {
public:
    Key(Value_string const& inIndex, std::string_view inText, bool inSingleByte) : mBytes(inText) {
        if (inIndex.mNeedsConversion && !inSingleByte) {
            I_Localizable const& localizable = *inIndex.mLocalizable;
            // A character has two units at most, and takes a byte at least.
            std::size_t const length = std::min(inText.size() / sizeof(UChar), 2 * mEncoded.size());
            char const* const last = localizable.ConvertFromUnicode(
                reinterpret_cast<UChar const*>(inText.data()), ClampedCount(length), mEncoded.data(),
                ClampedCount(mEncoded.size()), localizable.get_IndexConverter());
            mBytes = {mEncoded.data(), last};
            inSingleByte = true;
        }
        if (mBytes.size() > kMaxIndexKeyBytes)
            mBytes = mBytes.substr(0, inSingleByte ? kCutSingleByteKeyBytes : kMaxIndexKeyBytes);
    }
    Key(Key const&) = delete;
    Key& operator=(Key const&) = delete;

    std::string_view bytes() const { return mBytes; }

private:
    /// The room for one more character shows that a text is too long.
    std::array<char, kMaxIndexKeyBytes + kWidestCharSize> mEncoded;
    std::string_view mBytes;
};

/// The text of a key, which may lie at any address, as aligned units on the stack.
class Value_string::KeyText {
public:
    KeyText(Value_string const& inIndex, std::string_view inKey) {
        // The collator reads only UTF-16.
        bool const isCollated = inIndex.mCompareType != BinaryCompare;
        if (inIndex.mNeedsConversion || (inIndex.get_IsSingleByte() && isCollated)) {
            I_Localizable const& localizable = *inIndex.mLocalizable;
            UChar const* const last =
                localizable.ConvertToUnicode(inKey.data(), ClampedCount(inKey.size()), mUnits.data(),
                                             ClampedCount(mUnits.size()), localizable.get_IndexConverter());
            mBytes = BytesOf(UStringView(mUnits.data(), last)).size();
        } else {
            mBytes = inKey.copy(reinterpret_cast<char*>(mUnits.data()), inKey.size());
        }
    }

    UStringView units() const { return {mUnits.data(), mBytes / sizeof(UChar)}; }
    std::string_view bytes() const { return {reinterpret_cast<char const*>(mUnits.data()), mBytes}; }

private:
    std::array<UChar, kMaxIndexKeyBytes + 1> mUnits;
    std::size_t mBytes;
};

int Value_string::Compare(I_Value const& inOther, COMPARE_TYPE inHow) const {
    if (inOther.get_IsNull()) return 1;

    bool const isBinary = get_IsRemote() || mCompareType == BinaryCompare || inHow == BinaryCompare;
    if (isBinary && get_IsSingleByte() && HoldsSingleByteText(inOther))
        return CompareByLength(mBuffer.view(), BytesOf(inOther));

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
    return static_cast<unsigned int>(Key(*this, mBuffer.view(), get_IsSingleByte()).bytes().size()) + 1;
}

unsigned int Value_string::CopyToIndex(void* outKey, bool) const {
    Key const key(*this, mBuffer.view(), get_IsSingleByte());
    char* const out = static_cast<char*>(outKey);
    out[0] = static_cast<char>(key.bytes().size());
    return static_cast<unsigned int>(std::ranges::copy(key.bytes(), out + 1).out - out);
}

void Value_string::CopyFromIndex(void const* inKey, bool) {
    if (mNeedsConversion && !get_IsSingleByte())
        DecodeText(TextKeyBytes(inKey), mLocalizable->get_IndexConverter());
    else
        mBuffer.Store(TextKeyBytes(inKey), get_IsSingleByte());
    put_IsNull(false);
}

int Value_string::CompareToIndexValue(I_Value const* inValue, void const* inKey, unsigned int inMaxChars, bool) const {
    std::string_view const text = BytesOf(*inValue).substr(0, inValue->get_ByteLength());
    Key const key(*this, text, HoldsSingleByteText(*inValue));
    return CompareKeyTexts({*this, key.bytes()}, {*this, TextKeyBytes(inKey)}, inMaxChars);
}

int Value_string::CompareIndexValues(void const* inKey1, void const* inKey2, bool) const {
    return CompareKeyTexts({*this, TextKeyBytes(inKey1)}, {*this, TextKeyBytes(inKey2)}, 0);
}

int Value_string::CompareKeyTexts(KeyText const& inLeft, KeyText const& inRight, unsigned int inMaxChars) const {
    std::size_t const charSize = mNeedsConversion ? sizeof(UChar) : mBuffer.charSize();
    if (mCompareType == BinaryCompare) return CompareUpTo(inMaxChars * charSize, inLeft.bytes(), inRight.bytes());
    return NaturalCompareToIndexValue_(inLeft.units().data(), ClampedCount(inLeft.units().size()),
                                       inRight.units().data(), ClampedCount(inRight.units().size()), inMaxChars);
}

void Value_string::SetupConversionFlag() {
    String const encoding = mLocalizable->get_StorageEncoding();
    mNeedsConversion = encoding.caseCompare("UTF-16") != 0 && encoding.caseCompare("UTF16") != 0;
}

int Value_string::BinaryCompareToIndexValue_(UChar const* inLeft, unsigned char inLeftBytes, UChar const* inRight,
                                             unsigned char inRightBytes, unsigned int inMaxChars) const {
    return CompareUpTo(std::size_t{inMaxChars} * mBuffer.charSize(),
                       {reinterpret_cast<char const*>(inLeft), inLeftBytes},
                       {reinterpret_cast<char const*>(inRight), inRightBytes});
}

int Value_string::NaturalCompareToIndexValue_(UChar const* inLeft, int inLeftLen, UChar const* inRight, int inRightLen,
                                              unsigned int inMaxChars) const {
    int const limit = inMaxChars == 0 ? INT_MAX : ClampedCount(inMaxChars);
    return pku_strcoll_uu(inLeft, std::min(inLeftLen, limit), inRight, std::min(inRightLen, limit),
                          mLocalizable->get_Collator());
}

}  // namespace qmx
