/*
 * Turns values into literals by walking them recursively and appending to one string.
 * LiteralWriter chooses the form from the type's WrittenAs entry and its own flags; for a variant
 * or an array, Inside makes another writer on the same string, one level deeper, which writes the
 * contents. Text already in the target stays in front, and when an exception ends the walk, what
 * was appended before it stays too.
 */
#include "QMX/publ/Values/Conversion/LiteralText.h"

#include <cmath>

#include "QMX/publ/Util_classes/Encodings/Base64.h"
#include "QMX/publ/Util_classes/Encodings/Hexadecimal.h"
#include "QMX/publ/Util_classes/Strings/Escaping.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Containers/I_ValueArray.h"
#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/TypeFacts.h"
#include "QMX/publ/Values/TypeNames.h"

namespace qmx {
namespace {

/// How many variants and arrays may lie within each other. Stored bytes can claim any depth.
constexpr unsigned int kMaxNesting = 64;

// Escaping can at most double the text, and one more unit is kept for a terminator. For it's, 4
// bytes long, the buffer has 9 units and 5 are appended, because only the returned length counts.
void AppendQuoted(String const& text, String& target) {
    UString escaped(2 * text.view().size() + 1, 0);
    unsigned int const length = EscapeStringU(escaped.data(), text.c_str(), static_cast<unsigned>(text.length()));
    target += "'";
    target.append(escaped.data(), static_cast<int>(length));
    target += "'";
}

/// Writes literals in one form, at one depth of nesting.
class LiteralWriter {
public:
    // JSON clears the other flags: 5, which is JSON with types, becomes 4. The tests for typed and
    // array forms below can therefore ignore JSON, and the typed flag that WriteVariant adds
    // disappears again there.
    LiteralWriter(unsigned short flags, String& target, unsigned int depth = 0)
        : mFlags(flags & kJsonForm ? +kJsonForm : flags), mText(target), mDepth(depth) {}

    void Write(unsigned int type, I_Value const* value) const {
        // Comes before the switch, so a NULL is written the same way for every type, even one that
        // has no literal.
        if (!value || value->get_IsNull()) return Append(Has(kJsonForm) ? "null" : "NULL");
        switch (FactsOf(type).writtenAs) {
            case WrittenAs::Nothing: return WriteNoForm();
            case WrittenAs::Boolean: return WriteWord(type, value->get_Boolean() ? "true" : "false");
            case WrittenAs::Number: return WriteNumber(type, *value);
            // Where a type is written at all, a pointer carries the name of kTypeULong and not
            // that of its own type.
            case WrittenAs::Pointer: return WriteWord(kTypeULong, value->get_String());
            case WrittenAs::Date: return WriteDate(type, value->get_String());
            case WrittenAs::Text: return WriteText(value->get_String());
            case WrittenAs::Bytes: return WriteBytes(type, BytesOf(*value));
            case WrittenAs::Variant: return WriteVariant(*value);
            case WrittenAs::Array: return WriteArray(*value);
        }
    }

    // Slots count from 0 but get_ValueAt counts from 1, so a size of 3 asks for items 1, 2 and 3.
    // An empty array writes nothing.
    void WriteItems(I_ValueArray const& array) const {
        for (unsigned int slot = 0; slot < array.get_DimSize(); ++slot) {
            if (slot > 0) Append(",");
            Write(array.get_ItemsType(), array.get_ValueAt(slot + 1).get());
        }
    }

private:
    // True when at least one of the given flags is set, not only when all are.
    bool Has(unsigned short anyOf) const { return (mFlags & anyOf) != 0; }
    void Append(char const* text) const { mText += text; }

    void WriteNoForm() const { Append(Has(kJsonForm) ? "null" : "nullptr"); }

    void WriteTyped(unsigned int type, String const& text) const {
        WriteValueWithType(GetInternalTypeCodeString(type), text, mText);
    }

    void WriteNumber(unsigned int type, I_Value const& value) const {
        if (Has(kTypedForm)) return WriteTyped(type, value.get_String());
        // JSON has no number for NaN or infinity, so these become null.
        if (Has(kJsonForm) && !std::isfinite(value.get_Double())) return Append("null");
        mText += value.get_String();
    }

    /// A literal that SQL would take for something else inside an array, unless it carries its type.
    void WriteWord(unsigned int type, String const& text) const {
        if (Has(kTypedForm | kSqlArrayForm)) return WriteTyped(type, text);
        mText += text;
    }

    void WriteDate(unsigned int type, String const& text) const {
        // Without its type a date is written as quoted text, since its bare digits and separators
        // would not read as one value.
        Has(kTypedForm) ? WriteTyped(type, text) : WriteText(text);
    }

    void WriteText(String text) const {
        if (!Has(kJsonForm)) return AppendQuoted(text, mText);
        mText << "\"" << text.addJsonEncoding() << "\"";
    }

    void WriteBytes(unsigned int type, std::string_view bytes) const {
        auto const size = static_cast<unsigned int>(bytes.size());
        // JSON carries bytes as a Base64 string; the other forms use hexadecimal digits, behind
        // either the type name or a plain X.
        if (Has(kJsonForm)) {
            mText << "\"" << DataToBase64(bytes.data(), size, false) << "\"";
            return;
        }
        String const digits = DataToHexString_Simple(reinterpret_cast<unsigned char const*>(bytes.data()), size);
        Has(kTypedForm | kSqlArrayForm) ? WriteTyped(type, digits) : WriteValueWithType("X", digits, mText);
    }

    LiteralWriter Inside(I_Value const& container, unsigned short flags) const {
        // The outermost container is met at depth 0, so 64 may lie within each other and the 65th
        // throws. This bounds the recursion whatever the stored bytes claim.
        if (mDepth == kMaxNesting) ThrowMalformedStorage(BytesOf(container));
        return {flags, mText, mDepth + 1};
    }

    void WriteVariant(I_Value const& value) const {
        auto const* const variant = query<I_ValueVariant>(&value);
        if (!variant) return WriteNoForm();
        I_Value_Ptr const held = variant->get_VariantValue();
        // The type is added because a variant's reader could not tell it otherwise: a held Long 42
        // is written as LONG'42' even in the plain form. When nothing is held, the null pointer
        // makes Write give NULL.
        Inside(value, mFlags | kTypedForm).Write(held ? held->get_Type() : kTypeEmpty, held.get());
    }

    void WriteArray(I_Value const& value) const {
        auto const* const array = query<I_ValueArray>(&value);
        if (!array) return WriteNoForm();
        Append(Has(kSqlArrayForm) ? "ARRAY[" : "[");
        // The flags pass on unchanged, so an array inside an SQL array gets its own ARRAY prefix.
        Inside(value, mFlags).WriteItems(*array);
        Append("]");
    }

    unsigned short mFlags;
    String& mText;
    unsigned int mDepth;
};

}  // namespace

void Value2StringAlg(unsigned int type, I_Value const* value, unsigned short flags, String& target) {
    LiteralWriter(flags, target).Write(type, value);
}

String LiteralText(unsigned int type, I_Value const* value, unsigned short flags) {
    String text;
    Value2StringAlg(type, value, flags, text);
    return text;
}

String ItemLiterals(I_ValueArray const& array) {
    String text;
    LiteralWriter(kPlainForm, text).WriteItems(array);
    return text;
}

// Only the text is escaped; the type name goes in as given.
void WriteValueWithType(String const& typeName, String const& text, String& target) {
    target += typeName;
    AppendQuoted(text, target);
}

}  // namespace qmx
