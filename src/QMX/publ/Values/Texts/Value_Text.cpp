#include "QMX/publ/Values/Texts/Value_Text.h"

#include <utility>

#include "QMX/publ/Values/Texts/TextConverters.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {
namespace {

constexpr int kInitialChars = 128;

}  // namespace

Value_text_null::Value_text_null(smart_ptr<I_Localizable> inLocalizable)
    : Value_string_null(kInitialChars, std::move(inLocalizable)) {}

I_Value_Ptr Value_text_null::Clone(bool inCopyData) const { return CloneText(*this, inCopyData, NatureCompare); }

unsigned int Value_text_null::get_Type() const { return kTypeText; }

void Value_text_null::ResizeChars(int inChars) {
    FitBuffer(inChars == -1 ? 0 : BufferSizeFor(static_cast<unsigned int>(inChars)));
}

void Value_text_null::Resize(unsigned int inBytes) { FitBuffer(inBytes); }

TextBuffer Value_text_null::FitBuffer(std::uint64_t inBytes) {
    if (inBytes <= mBuffer.capacity() && mBuffer.capacity() <= 2 * inBytes) return {};
    return std::exchange(mBuffer, TextBuffer(inBytes, get_IsSingleByte()));
}

void Value_text_null::put_String(char const* inBegin, char const* inEnd, I_Converter* inConverter) {
    if (!inBegin || get_IsRemote()) return Value_string::put_String(inBegin, inEnd, inConverter);

    std::string_view const narrow = TextRange(inBegin, inEnd);
    UString text(narrow.size() + 1, 0);
    UChar const* const last =
        get_Localizable()->ConvertToUnicode(narrow.data(), ClampedCount(narrow.size()), text.data(),
                                            ClampedCount(text.size()), InputConverter(inConverter));
    Assign(text.data(), last);
}

bool Value_text_null::AssignDatum(I_Value const& inSource) {
    // Text of the same type, which may be this value's own, is sized for while it is stored.
    if (inSource.get_Type() != get_Type()) FitBuffer(BufferSizeFor(ConvertedLength(inSource)));
    return Value_string::AssignDatum(inSource);
}

}  // namespace qmx
