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
int CompareUpTo(std::size_t maxBytes, std::string_view left, std::string_view right) {
    if (maxBytes == 0) return CompareByLength(left, right);
    return CompareByLength(left.substr(0, maxBytes), right.substr(0, maxBytes));
}

}  // namespace

/// What an index keeps of a text.
class Value_string::Key {
public:
    Key(Value_string const& index, std::string_view text, bool singleByte) : mBytes(text) {
        if (index.mNeedsConversion && !singleByte) {
            I_Localizable const& localizable = *index.mLocalizable;
            // A character has two units at most, and takes a byte at least.
            std::size_t const length = std::min(text.size() / sizeof(UChar), 2 * mEncoded.size());
            char const* const last = localizable.ConvertFromUnicode(
                reinterpret_cast<UChar const*>(text.data()), ClampedCount(length), mEncoded.data(),
                ClampedCount(mEncoded.size()), localizable.get_IndexConverter());
            mBytes = {mEncoded.data(), last};
            singleByte = true;
        }
        if (mBytes.size() > kMaxIndexKeyBytes)
            mBytes = mBytes.substr(0, singleByte ? kCutSingleByteKeyBytes : kMaxIndexKeyBytes);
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
    KeyText(Value_string const& index, std::string_view key) {
        // The collator reads only UTF-16.
        bool const isCollated = index.mCompareType != BinaryCompare;
        if (index.mNeedsConversion || (index.get_IsSingleByte() && isCollated)) {
            I_Localizable const& localizable = *index.mLocalizable;
            UChar const* const last =
                localizable.ConvertToUnicode(key.data(), ClampedCount(key.size()), mUnits.data(),
                                             ClampedCount(mUnits.size()), localizable.get_IndexConverter());
            mBytes = BytesOf(UStringView(mUnits.data(), last)).size();
        } else {
            mBytes = key.copy(reinterpret_cast<char*>(mUnits.data()), key.size());
        }
    }

    UStringView units() const { return {mUnits.data(), mBytes / sizeof(UChar)}; }
    std::string_view bytes() const { return {reinterpret_cast<char const*>(mUnits.data()), mBytes}; }

private:
    std::array<UChar, kMaxIndexKeyBytes + 1> mUnits;
    std::size_t mBytes;
};

int Value_string::Compare(I_Value const& other, COMPARE_TYPE how) const {
    if (other.get_IsNull()) return 1;

    bool const isBinary = get_IsRemote() || mCompareType == BinaryCompare || how == BinaryCompare;
    if (isBinary && get_IsSingleByte() && HoldsSingleByteText(other))
        return CompareByLength(mBuffer.view(), BytesOf(other));

    WideText const leftText(*this);
    WideText const rightText(other);
    UStringView const left = leftText.view();
    UStringView const right = rightText.view();
    if (isBinary) return CompareByLength(BytesOf(left), BytesOf(right));
    if (how != NatureCompare) return 0;
    return NaturalCompareToIndexValue_(left.data(), ClampedCount(left.size()), right.data(), ClampedCount(right.size()),
                                       0);
}

unsigned int Value_string::get_ByteLengthForIndex() const {
    return static_cast<unsigned int>(Key(*this, mBuffer.view(), get_IsSingleByte()).bytes().size()) + 1;
}

unsigned int Value_string::CopyToIndex(void* key, bool) const {
    Key const form(*this, mBuffer.view(), get_IsSingleByte());
    char* const out = static_cast<char*>(key);
    out[0] = static_cast<char>(form.bytes().size());
    return static_cast<unsigned int>(std::copy_n(form.bytes().data(), form.bytes().size(), out + 1) - out);
}

void Value_string::CopyFromIndex(void const* key, bool) {
    std::string_view const bytes = TextKeyBytes(key);
    if (mNeedsConversion && !get_IsSingleByte()) {
        FitBuffer(BufferSizeFor(bytes.size()));
        DecodeText(bytes, mLocalizable->get_IndexConverter());
    } else {
        StoreText(bytes, get_IsSingleByte());
    }
    put_IsNull(false);
}

int Value_string::CompareToIndexValue(I_Value const* value, void const* key, unsigned int maxChars, bool) const {
    std::string_view const text = BytesOf(*value).substr(0, value->get_ByteLength());
    Key const sought(*this, text, HoldsSingleByteText(*value));
    return CompareKeyTexts({*this, sought.bytes()}, {*this, TextKeyBytes(key)}, maxChars);
}

int Value_string::CompareIndexValues(void const* key1, void const* key2, bool) const {
    return CompareKeyTexts({*this, TextKeyBytes(key1)}, {*this, TextKeyBytes(key2)}, 0);
}

int Value_string::CompareKeyTexts(KeyText const& left, KeyText const& right, unsigned int maxChars) const {
    std::size_t const charSize = mNeedsConversion ? sizeof(UChar) : mBuffer.charSize();
    if (mCompareType == BinaryCompare) return CompareUpTo(maxChars * charSize, left.bytes(), right.bytes());
    return NaturalCompareToIndexValue_(left.units().data(), ClampedCount(left.units().size()), right.units().data(),
                                       ClampedCount(right.units().size()), maxChars);
}

void Value_string::SetupConversionFlag() {
    String const encoding = mLocalizable->get_StorageEncoding();
    mNeedsConversion = encoding.caseCompare("UTF-16") != 0 && encoding.caseCompare("UTF16") != 0;
}

int Value_string::BinaryCompareToIndexValue_(UChar const* left, unsigned char leftBytes, UChar const* right,
                                             unsigned char rightBytes, unsigned int maxChars) const {
    return CompareUpTo(std::size_t{maxChars} * mBuffer.charSize(), {reinterpret_cast<char const*>(left), leftBytes},
                       {reinterpret_cast<char const*>(right), rightBytes});
}

int Value_string::NaturalCompareToIndexValue_(UChar const* left, int leftLength, UChar const* right, int rightLength,
                                              unsigned int maxChars) const {
    int const limit = maxChars == 0 ? INT_MAX : ClampedCount(maxChars);
    return pku_strcoll_uu(left, std::min(leftLength, limit), right, std::min(rightLength, limit),
                          mLocalizable->get_Collator());
}

}  // namespace qmx
