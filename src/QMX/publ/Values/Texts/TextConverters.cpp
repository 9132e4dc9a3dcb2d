#include "QMX/publ/Values/Texts/TextConverters.h"

#include <algorithm>

#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"
#include "QMX/publ/Values/Texts/TextViews.h"
#include "QMX/publ/Values/Texts/Value_JSON.h"

namespace qmx {

// A host may register text classes of its own; those are written through `put_String`.

void StoreConvertedText(ShortText const& inText, I_Value* outTarget) {
    if (auto* const text = dynamic_cast<Value_string*>(outTarget))
        text->StoreConverted(inText);
    else
        outTarget->put_String(inText.ToString());
}

void Convert_str_str(I_Value const* inSource, I_Value* outTarget) {
    WideText const source(*inSource);
    if (auto* const text = dynamic_cast<Value_string*>(outTarget))
        text->StoreConverted(source.terminated());
    else
        outTarget->put_String(String(source.terminated()));
}

void Convert_str_enum(I_Value const* inSource, I_Value* outTarget) { outTarget->put_String(inSource->get_String()); }

void Convert_str_json(I_Value const* inSource, I_Value* outTarget) {
    String const text = inSource->get_String();
    bool const isDocument = inSource->get_Type() == kTypeJSON || Value_JSON_null::CheckIsValid(text);
    outTarget->put_String(isDocument ? text : LiteralText(inSource->get_Type(), inSource, kJsonForm));
}

void Convert_bin_str(I_Value const* inSource, I_Value* outTarget) {
    auto const* const text = dynamic_cast<Value_string const*>(outTarget);
    if (text && !text->get_Localizable()->get_IOConverter()) return Convert_str_str(inSource, outTarget);

    // A source without a buffer is empty, but a null text would make the target NULL.
    if (inSource->begin())
        outTarget->put_String(inSource->begin(), inSource->end());
    else
        outTarget->put_String("");
}

unsigned int ConvertedLength(I_Value const& inSource) {
    if (auto const* const variant = query<I_ValueVariant>(&inSource)) {
        I_Value_Ptr const held = variant->get_VariantValue();
        return held ? ConvertedLength(*held) : 0;
    }
    switch (inSource.get_Category()) {
        case VALUE_CATEGORY::String:
        case VALUE_CATEGORY::Binary:
        case VALUE_CATEGORY::Array: return inSource.get_Length();
        // An enumeration value converts to its number, which may be longer than any name.
        case VALUE_CATEGORY::Enum:
            return std::max(inSource.get_MaxChars(),
                            static_cast<unsigned int>(PrintNumber(inSource.get_Long()).size()));
        default: return inSource.get_MaxChars();
    }
}

}  // namespace qmx
