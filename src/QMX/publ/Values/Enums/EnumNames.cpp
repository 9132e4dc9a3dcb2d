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

bool MeansNoValue(String const& text) { return text.isEmpty() || text == "0"; }

unsigned short NumberIn(String const& text) { return static_cast<unsigned short>(text.parseUInt()); }

/// The default names of a type, or those of one locale. A missing type has no names.
struct Names {
    I_Type_Enumerated const* type;
    String const* locale = nullptr;

    unsigned short ValueOf(String const& name) const {
        if (!type) return 0;
        return locale ? type->get_ValueByLocaleName(*locale, name) : type->get_ValueByName(name);
    }

    bool Has(unsigned short value) const {
        if (!type) return false;
        return !(locale ? type->get_LocaleValueName(*locale, value) : type->get_ValueName(value)).isEmpty();
    }

    [[noreturn]] void Refuse(String const& text) const {
        throw xValueError(kErrUnknownEnumerator, text.c_str(), GetEnumTypeName(type).c_str());
    }

    void Check(unsigned short value) const {
        if (value != 0 && !Has(value)) Refuse(PrintNumber(value).ToString());
    }

    unsigned short Resolve(String const& text) const {
        if (unsigned short const named = ValueOf(text)) return named;
        if (MeansNoValue(text)) return 0;

        unsigned short const number = NumberIn(text);
        if (number == 0) Refuse(text);
        Check(number);
        return number;
    }
};

}  // namespace

unsigned short GetEnumValueAsInt(String const& text, smart_ptr<I_Type_Enumerated> const& type) {
    return Names{type.get()}.Resolve(text);
}

unsigned short GetLocaleEnumValueAsInt(String const& locale, String const& text,
                                       smart_ptr<I_Type_Enumerated> const& type) {
    return Names{type.get(), &locale}.Resolve(text);
}

String const& GetEnumValueAsString(String const& text, smart_ptr<I_Type_Enumerated> const& type) {
    Names const names{type.get()};
    if (names.ValueOf(text) != 0 || MeansNoValue(text)) return text;

    unsigned short const number = NumberIn(text);
    if (number == 0 || !names.Has(number))
        throw xTypeError(kErrUnnamedEnumerator, GetEnumTypeName(type.get()).c_str(), text.c_str());
    return type->get_ValueName(number);
}

void CheckValue(unsigned short value, smart_ptr<I_Type_Enumerated> const& type) { Names{type.get()}.Check(value); }

String const& ConvertEnumValueTo(String const& locale, String const& text, smart_ptr<I_Type_Enumerated> const& type) {
    return type->get_LocaleValueName(locale, GetEnumValueAsInt(text, type));
}

String const& ConvertEnumValueFrom(String const& locale, String const& text, smart_ptr<I_Type_Enumerated> const& type) {
    return type->get_ValueName(GetLocaleEnumValueAsInt(locale, text, type));
}

String GetEnumTypeName(I_Type_Enumerated const* type) {
    I_Type const* const named = query<I_Type>(type);
    return named ? named->get_Name() : String("Unknown");
}

unsigned int GetEnumValueType(I_Type_Enumerated const* type) {
    switch (type ? type->get_MaxValue() : 0) {
        case UINT8_MAX: return kTypeEnum8;
        case UINT16_MAX: return kTypeEnum16;
        default: throw xFeatureError(kErrFeatureNotSupported, "Not enum8 or enum16");
    }
}

}  // namespace qmx
