#include "QMX/publ/Values/Enums/EnumNames.h"

#include <cstdint>

#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"
#include "QMX/publ/Values/ValueTypes.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "qmx_engine_interfaces/I_Type_Enumerated.h"

namespace qmx {
namespace {

bool MeansNoValue(String const& inText) { return inText.isEmpty() || inText == "0"; }

unsigned short NumberIn(String const& inText) { return static_cast<unsigned short>(inText.parseUInt()); }

/// The default names of a type, or those of one locale. A missing type has no names.
struct Names {
    I_Type_Enumerated const* type;
    String const* locale = nullptr;

    unsigned short ValueOf(String const& inName) const {
        if (!type) return 0;
        return locale ? type->get_ValueByLocaleName(*locale, inName) : type->get_ValueByName(inName);
    }

    bool Has(unsigned short inValue) const {
        if (!type) return false;
        return !(locale ? type->get_LocaleValueName(*locale, inValue) : type->get_ValueName(inValue)).isEmpty();
    }

    [[noreturn]] void Refuse(String const& inText) const {
        throw xValueError(kErrUnknownEnumerator, inText.c_str(), GetEnumTypeName(type).c_str());
    }

    void Check(unsigned short inValue) const {
        if (inValue != 0 && !Has(inValue)) Refuse(PrintNumber(inValue).ToString());
    }

    unsigned short Resolve(String const& inText) const {
        if (unsigned short const named = ValueOf(inText)) return named;
        if (MeansNoValue(inText)) return 0;

        unsigned short const number = NumberIn(inText);
        if (number == 0) Refuse(inText);
        Check(number);
        return number;
    }
};

}  // namespace

unsigned short GetEnumValueAsInt(String const& inText, smart_ptr<I_Type_Enumerated> const& inType) {
    return Names{inType.get()}.Resolve(inText);
}

unsigned short GetLocaleEnumValueAsInt(String const& inLocale, String const& inText,
                                       smart_ptr<I_Type_Enumerated> const& inType) {
    return Names{inType.get(), &inLocale}.Resolve(inText);
}

String const& GetEnumValueAsString(String const& inText, smart_ptr<I_Type_Enumerated> const& inType) {
    Names const names{inType.get()};
    if (names.ValueOf(inText) != 0 || MeansNoValue(inText)) return inText;

    unsigned short const number = NumberIn(inText);
    if (number == 0 || !names.Has(number))
        throw xTypeError(kErrUnnamedEnumerator, GetEnumTypeName(inType.get()).c_str(), inText.c_str());
    return inType->get_ValueName(number);
}

void CheckValue(unsigned short inValue, smart_ptr<I_Type_Enumerated> const& inType) {
    Names{inType.get()}.Check(inValue);
}

String const& ConvertEnumValueTo(String const& inLocale, String const& inText,
                                 smart_ptr<I_Type_Enumerated> const& inType) {
    return inType->get_LocaleValueName(inLocale, GetEnumValueAsInt(inText, inType));
}

String const& ConvertEnumValueFrom(String const& inLocale, String const& inText,
                                   smart_ptr<I_Type_Enumerated> const& inType) {
    return inType->get_ValueName(GetLocaleEnumValueAsInt(inLocale, inText, inType));
}

String GetEnumTypeName(I_Type_Enumerated const* inType) {
    I_Type const* const type = query<I_Type>(inType);
    return type ? type->get_Name() : String("Unknown");
}

unsigned int GetEnumValueType(I_Type_Enumerated const* inType) {
    switch (inType ? inType->get_MaxValue() : 0) {
        case UINT8_MAX: return kTypeEnum8;
        case UINT16_MAX: return kTypeEnum16;
        default: throw xFeatureError(kErrFeatureNotSupported, "Not enum8 or enum16");
    }
}

}  // namespace qmx
