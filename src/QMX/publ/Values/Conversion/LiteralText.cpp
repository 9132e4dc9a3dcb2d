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

void AppendQuoted(String const& inText, String& ioText) {
    UString escaped(2 * inText.view().size() + 1, 0);
    unsigned int const length = EscapeStringU(escaped.data(), inText.c_str(), static_cast<unsigned>(inText.length()));
    ioText += "'";
    ioText.append(escaped.data(), static_cast<int>(length));
    ioText += "'";
}

/// Writes literals in one form, at one depth of nesting.
class LiteralWriter {
public:
    LiteralWriter(unsigned short inFlags, String& ioText, unsigned int inDepth = 0)
        : mFlags(inFlags & kJsonForm ? +kJsonForm : inFlags), mText(ioText), mDepth(inDepth) {}

    void Write(unsigned int inType, I_Value const* inValue) const {
        if (!inValue || inValue->get_IsNull()) return Append(Has(kJsonForm) ? "null" : "NULL");
        switch (FactsOf(inType).writtenAs) {
            case WrittenAs::Nothing: return WriteNoForm();
            case WrittenAs::Boolean: return WriteWord(inType, inValue->get_Boolean() ? "true" : "false");
            case WrittenAs::Number: return WriteNumber(inType, *inValue);
            case WrittenAs::Pointer: return WriteWord(kTypeULong, inValue->get_String());
            case WrittenAs::Date: return WriteDate(inType, inValue->get_String());
            case WrittenAs::Text: return WriteText(inValue->get_String());
            case WrittenAs::Bytes: return WriteBytes(inType, BytesOf(*inValue));
            case WrittenAs::Variant: return WriteVariant(*inValue);
            case WrittenAs::Array: return WriteArray(*inValue);
        }
    }

    void WriteItems(I_ValueArray const& inArray) const {
        for (unsigned int slot = 0; slot < inArray.get_DimSize(); ++slot) {
            if (slot > 0) Append(",");
            Write(inArray.get_ItemsType(), inArray.get_ValueAt(slot + 1).get());
        }
    }

private:
    bool Has(unsigned short inAnyOf) const { return (mFlags & inAnyOf) != 0; }
    void Append(char const* inText) const { mText += inText; }

    void WriteNoForm() const { Append(Has(kJsonForm) ? "null" : "nullptr"); }

    void WriteTyped(unsigned int inType, String const& inText) const {
        WriteValueWithType(GetInternalTypeCodeString(inType), inText, mText);
    }

    void WriteNumber(unsigned int inType, I_Value const& inValue) const {
        if (Has(kTypedForm)) return WriteTyped(inType, inValue.get_String());
        if (Has(kJsonForm) && !std::isfinite(inValue.get_Double())) return Append("null");
        mText += inValue.get_String();
    }

    /// A literal that SQL would take for something else inside an array, unless it carries its type.
    void WriteWord(unsigned int inType, String const& inText) const {
        if (Has(kTypedForm | kSqlArrayForm)) return WriteTyped(inType, inText);
        mText += inText;
    }

    void WriteDate(unsigned int inType, String const& inText) const {
        Has(kTypedForm) ? WriteTyped(inType, inText) : WriteText(inText);
    }

    void WriteText(String inText) const {
        if (!Has(kJsonForm)) return AppendQuoted(inText, mText);
        mText << "\"" << inText.addJsonEncoding() << "\"";
    }

    void WriteBytes(unsigned int inType, std::string_view inBytes) const {
        auto const size = static_cast<unsigned int>(inBytes.size());
        if (Has(kJsonForm)) {
            mText << "\"" << DataToBase64(inBytes.data(), size, false) << "\"";
            return;
        }
        String const digits = DataToHexString_Simple(reinterpret_cast<unsigned char const*>(inBytes.data()), size);
        Has(kTypedForm | kSqlArrayForm) ? WriteTyped(inType, digits) : WriteValueWithType("X", digits, mText);
    }

    LiteralWriter Inside(I_Value const& inContainer, unsigned short inFlags) const {
        if (mDepth == kMaxNesting) ThrowMalformedStorage(BytesOf(inContainer));
        return {inFlags, mText, mDepth + 1};
    }

    void WriteVariant(I_Value const& inValue) const {
        auto const* const variant = query<I_ValueVariant>(&inValue);
        if (!variant) return WriteNoForm();
        I_Value_Ptr const held = variant->get_VariantValue();
        Inside(inValue, mFlags | kTypedForm).Write(held ? held->get_Type() : kTypeEmpty, held.get());
    }

    void WriteArray(I_Value const& inValue) const {
        auto const* const array = query<I_ValueArray>(&inValue);
        if (!array) return WriteNoForm();
        Append(Has(kSqlArrayForm) ? "ARRAY[" : "[");
        Inside(inValue, mFlags).WriteItems(*array);
        Append("]");
    }

    unsigned short mFlags;
    String& mText;
    unsigned int mDepth;
};

}  // namespace

void Value2StringAlg(unsigned int inType, I_Value const* inValue, unsigned short inFlags, String& ioText) {
    LiteralWriter(inFlags, ioText).Write(inType, inValue);
}

String LiteralText(unsigned int inType, I_Value const* inValue, unsigned short inFlags) {
    String text;
    Value2StringAlg(inType, inValue, inFlags, text);
    return text;
}

String ItemLiterals(I_ValueArray const& inArray) {
    String text;
    LiteralWriter(kPlainForm, text).WriteItems(inArray);
    return text;
}

void WriteValueWithType(String const& inTypeName, String const& inText, String& ioText) {
    ioText += inTypeName;
    AppendQuoted(inText, ioText);
}

}  // namespace qmx
