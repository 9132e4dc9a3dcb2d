#include "QMX/publ/Values/Texts/TextConverters.h"

#include <algorithm>

#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"
#include "QMX/publ/Values/Texts/TextViews.h"
#include "QMX/publ/Values/Texts/Value_JSON.h"

namespace qmx {

// A host may register text classes of its own; those are written through `put_String`.

void StoreConvertedText(ShortText const& text, I_Value* target) {
    if (auto* const string = dynamic_cast<Value_string*>(target))
        string->StoreConverted(text);
    else
        target->put_String(text.ToString());
}

void Convert_str_str(I_Value const* source, I_Value* target) {
    WideText const text(*source);
    if (auto* const string = dynamic_cast<Value_string*>(target))
        string->StoreConverted(text.terminated());
    else
        target->put_String(String(text.terminated()));
}

void Convert_str_enum(I_Value const* source, I_Value* target) { target->put_String(source->get_String()); }

void Convert_str_json(I_Value const* source, I_Value* target) {
    String const text = source->get_String();
    bool const isDocument = source->get_Type() == kTypeJSON || Value_JSON_null::CheckIsValid(text);
    target->put_String(isDocument ? text : LiteralText(source->get_Type(), source, kJsonForm));
}

void Convert_bin_str(I_Value const* source, I_Value* target) {
    auto const* const text = dynamic_cast<Value_string const*>(target);
    if (text && !text->get_Localizable()->get_IOConverter()) return Convert_str_str(source, target);

    // A source without a buffer is empty, but a null text would make the target NULL.
    if (source->begin())
        target->put_String(source->begin(), source->end());
    else
        target->put_String("");
}

unsigned int ConvertedLength(I_Value const& source) {
    if (auto const* const variant = query<I_ValueVariant>(&source)) {
        I_Value_Ptr const held = variant->get_VariantValue();
        return held ? ConvertedLength(*held) : 0;
    }
    switch (source.get_Category()) {
        case VALUE_CATEGORY::String:
        case VALUE_CATEGORY::Binary:
        case VALUE_CATEGORY::Array: return source.get_Length();
        // An enumeration value converts to its number, which may be longer than any name.
        case VALUE_CATEGORY::Enum:
            return std::max(source.get_MaxChars(), static_cast<unsigned int>(PrintNumber(source.get_Long()).size()));
        default: return source.get_MaxChars();
    }
}

}  // namespace qmx
