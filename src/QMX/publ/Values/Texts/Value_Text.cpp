/*
 * Fits the buffer of a text value to what is stored in it. Sizing goes through `FitBuffer`, which
 * hands back the buffer it replaced so that a failed assignment can restore it.
 */
#include "QMX/publ/Values/Texts/Value_Text.h"

#include <utility>

#include "QMX/publ/Values/Texts/TextConverters.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {
namespace {

constexpr int kInitialChars = 128;

}  // namespace

Value_text_null::Value_text_null(smart_ptr<I_Localizable> localizable)
    : Value_string_null(kInitialChars, std::move(localizable)) {}

I_Value_Ptr Value_text_null::Clone(bool copyData) const { return CloneText(*this, copyData, NatureCompare); }

unsigned int Value_text_null::get_Type() const { return kTypeText; }

void Value_text_null::ResizeChars(int chars) {
    FitBuffer(chars == -1 ? 0 : BufferSizeFor(static_cast<unsigned int>(chars)));
}

void Value_text_null::Resize(unsigned int bytes) { FitBuffer(bytes); }

TextBuffer Value_text_null::FitBuffer(std::uint64_t bytes) {
    // A capacity of 100 serves needs from 50 to 100 bytes; 49 or 101 brings a new, empty buffer.
    // An empty result means that no buffer with storage was replaced.
    if (bytes <= mBuffer.capacity() && mBuffer.capacity() <= 2 * bytes) return {};
    return std::exchange(mBuffer, TextBuffer(bytes, get_IsSingleByte()));
}

void Value_text_null::put_String(char const* begin, char const* end, I_Converter* converter) {
    if (!begin || get_IsRemote()) return Value_string::put_String(begin, end, converter);

    std::string_view const narrow = TextRange(begin, end);
    int const length = TextLength(narrow.size());
    // One unit for each byte and one more. The decoded length is known only after the conversion,
    // so the text is built here before it is assigned.
    UString text(narrow.size() + 1, 0);
    UChar const* const last = get_Localizable()->ConvertToUnicode(narrow.data(), length, text.data(),
                                                                  ClampedCount(text.size()), InputConverter(converter));
    Assign(text.data(), last);
}

bool Value_text_null::AssignDatum(I_Value const& source) {
    // Text of the same type, which may be this value's own, is sized for while it is stored.
    TextBuffer replaced;
    if (source.get_Type() != get_Type()) replaced = FitBuffer(BufferSizeFor(ConvertedLength(source)));
    if (Value_string::AssignDatum(source)) return true;
    // The conversion failed, so the old buffer returns with its text.
    if (replaced.capacity() > 0) mBuffer = std::move(replaced);
    return false;
}

}  // namespace qmx
