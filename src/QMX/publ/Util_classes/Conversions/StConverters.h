#pragma once

#include <array>
#include <memory>
#include <string_view>

#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Util_classes/Conversions/I_Localizable.h"

// Scoped conversions between UTF-16 and 8-bit text:
//
//     ::open(StFromUTF16(path, GetConverter_UTF8()).c_str(), flags);
//
// The result belongs to the object, is always terminated, and lives until the next conversion.
// Results of up to 63 characters allocate nothing. A length of -1 means "up to the terminator" and a
// null text gives an empty result. A failed conversion throws `xInternalError`.

namespace qmx {

/// The converter of a scoped conversion, owned or borrowed.
class ConverterBase {
public:
    /// Makes a converter for the encoding; null stands for the system's input/output converter.
    explicit ConverterBase(char const* encoding);
    /// Borrows the converter.
    explicit ConverterBase(I_Converter* converter);
    ConverterBase(ConverterBase const&) = delete;
    ConverterBase& operator=(ConverterBase const&) = delete;
    virtual ~ConverterBase();

protected:
    I_Converter const& converter() const { return *mConverter; }

private:
    std::unique_ptr<I_Converter> mOwned;
    smart_ptr<I_Localizable> mLender;
    I_Converter const* mConverter;
};

/// A scoped conversion whose result is text of `Char`.
template <class Char>
class ConvertedText : public ConverterBase {
public:
    using ConverterBase::ConverterBase;

    Char const* c_str() const { return mBlock ? mBlock.get() : mInline.data(); }
    /// In bytes or UTF-16 units, without the terminator.
    int length() const { return mLength; }
    Char const* begin() const { return c_str(); }
    Char const* end() const { return c_str() + mLength; }

    /// Drops the result.
    void Free() {
        mBlock.reset();
        mInline[0] = 0;
        mLength = 0;
    }

protected:
    /// Makes the result with `convert(target, capacity, status)`, in ever larger targets until it fits.
    template <class Conversion>
    void Produce(int sourceLength, int growthFactor, Conversion convert);

private:
    static constexpr int kInlineCapacity = 64;

    std::array<Char, kInlineCapacity> mInline{};
    std::unique_ptr<Char[]> mBlock;
    int mLength = 0;
};

/// UTF-16 text in an 8-bit encoding, given by name (null: the system's) or by converter.
class StFromUTF16 : public ConvertedText<char> {
public:
    /// Converts nothing yet.
    using ConvertedText::ConvertedText;

    explicit StFromUTF16(String const& text, char const* encoding = nullptr);
    StFromUTF16(String const& text, I_Converter* converter);
    explicit StFromUTF16(UChar const* text, int length = -1, char const* encoding = nullptr);
    StFromUTF16(UChar const* text, int length, I_Converter* converter);
    StFromUTF16(UChar const* begin, UChar const* end, char const* encoding = nullptr);
    StFromUTF16(UChar const* begin, UChar const* end, I_Converter* converter);

    void Convert(UChar const* text, int length = -1);
    void Convert(UChar const* begin, UChar const* end) { Convert(begin, TextLength(end - begin)); }
    void Convert(String const& text) { Convert(text.c_str(), text.length()); }

    std::string_view view() const { return {begin(), end()}; }
};

/// 8-bit text, in an encoding given by name (null: the system's) or by converter, as UTF-16. A name follows a length,
/// as in `(text, -1, "UTF-8")`: a second pointer is the text's end.
class StToUTF16 : public ConvertedText<UChar> {
public:
    /// Converts nothing yet; the number is not used.
    StToUTF16(unsigned, char const* encoding) : ConvertedText(encoding) {}
    StToUTF16(unsigned, I_Converter* converter) : ConvertedText(converter) {}

    explicit StToUTF16(char const* text, int length = -1, char const* encoding = nullptr);
    StToUTF16(char const* text, int length, I_Converter* converter);
    StToUTF16(char const* begin, char const* end, char const* encoding = nullptr);
    StToUTF16(char const* begin, char const* end, I_Converter* converter);

    void Convert(char const* text, int length = -1);

    UStringView view() const { return {begin(), end()}; }
};

}  // namespace qmx
