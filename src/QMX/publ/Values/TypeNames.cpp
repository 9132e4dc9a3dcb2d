#include "QMX/publ/Values/TypeNames.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Util_classes/Strings/AsciiLower.h"
#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "QMX/publ/Values/ValueTypes.h"

namespace qmx {
namespace {

struct TypeNames {
    VALUE_TYPE type;
    char const* canonical;
    char const* display;
    char const* literal;
};

constexpr TypeNames lTypeMap[] = {
    {kTypeEmpty, "Empty", "Empty", nullptr},
    {kTypeEnum, "Enum", "Enum", "ENUM"},
    {kTypeBoolean, "Boolean", "Boolean", "BOOLEAN"},
    {kTypeByte, "Byte", "Byte", "BYTE"},
    {kTypeShort, "Short", "Short", "SHORT"},
    {kTypeUShort, "UShort", "Unsigned Short", "USHORT"},
    {kTypeMedium, "Medium", "Medium", "MEDIUM"},
    {kTypeUMedium, "UMedium", "Unsigned Medium", "UMEDIUM"},
    {kTypeLong, "Long", "Long", "LONG"},
    {kTypeULong, "ULong", "Unsigned Long", "ULONG"},
    {kTypeLLong, "LLong", "Long Long", "LLONG"},
    {kTypeULLong, "ULLong", "Unsigned Long Long", "ULLONG"},
    {kTypeFloat, "Float", "Float", "FLOAT"},
    {kTypeDouble, "Double", "Double", "DOUBLE"},
    {kTypeLDouble, "LDouble", "Long Double", "LDOUBLE"},
    {kTypeDecimal, "Decimal", "Decimal", "DECIMAL"},
    {kTypeDate, "Date", "Date", "DATE"},
    {kTypeTime, "Time", "Time", "TIME"},
    {kTypeDateTime, "DateTime", "DateTime", "DATETIME"},
    {kTypeString, "String", "String", "STRING"},
    {kTypeVarChar, "VarChar", "VarChar", "VARCHAR"},
    {kTypeFixedBinary, "FixedBinary", "Fixed Binary", "FIXEDBINARY"},
    {kTypeVarBinary, "VarBinary", "VarBinary", "VARBINARY"},
    {kTypeBLOB, "BLOB", "BLOB", "BLOB"},
    {kTypeText, "Text", "Text", "TEXT"},
    {kTypePicture, "Picture", "Picture", "PICTURE"},
    {kTypeSound, "Sound", "Sound", "SOUND"},
    {kTypeMovie, "Movie", nullptr, "MOVIE"},
    {kTypeRecID, "RecID", "RecID", "RECID"},
    {kTypeOID, "OID", "OID", "OID"},
    {kTypeObjectPtr, "ObjectPtr", "ObjectPtr", "OBJECTPTR"},
    {kTypeObjectsPtr, "ObjectsPtr", "ObjectsPtr", "OBJECTSPTR"},
    {kTypeTimeStamp, "TimeStamp", "TimeStamp", "TIMESTAMP"},
    {kTypeEnum8, "Enum8", "Enum8", "ENUM8"},
    {kTypeEnum16, "Enum16", "Enum16", "ENUM16"},
    {kTypeSerial32, "Serial32", nullptr, nullptr},
    {kTypeSerial64, "Serial64", nullptr, nullptr},
    {kTypeMoney, "Money", "Money", "MONEY"},
    {kTypeVariant, "Variant", "Variant", "VARIANT"},
    {kTypeArray, "Array", "Array", "ARRAY"},
    {kTypeJSON, "JSON", "JSON", "JSON"},
    {kTypeJSONB, "JSONB", "JSONB", "JSONB"},
    {kTypeCompound, "Compound", "Compound", nullptr},
    {kTypeUserDefined, "UserDefined", nullptr, nullptr},
};

char const* NameOf(unsigned int inType, char const* TypeNames::* inColumn) {
    auto const row = std::ranges::find(lTypeMap, inType, &TypeNames::type);
    return row == std::end(lTypeMap) ? nullptr : (*row).*inColumn;
}

/// The engine's comparison may ignore letter case, but the initial of a display name counts as written,
/// except in two names.
bool MayStartWith(TypeNames const& inNames, UChar inInitial) {
    return inNames.display[0] == inInitial || inNames.type == kTypeRecID || inNames.type == kTypePicture;
}

}  // namespace

String Type2String(unsigned int inType) {
    char const* const name = NameOf(inType, &TypeNames::canonical);
    return name ? String(name) : String();
}

unsigned int String2Type(String const& inName) {
    for (TypeNames const& names : lTypeMap)
        if (inName.caseCompare(names.canonical, -1, 0) == 0) return names.type;
    return kTypeEmpty;
}

String TypeCode2String(unsigned int inType, char const*) {
    char const* const name = NameOf(inType, &TypeNames::display);
    return String(name ? name : std::to_string(inType).c_str());
}

unsigned int String2TypeCode(UChar const* inName, char const*) {
    if (!inName) return kUnknownTypeCode;
    for (TypeNames const& names : lTypeMap) {
        if (!names.display || names.type == kTypeCompound) continue;
        if (MayStartWith(names, inName[0]) && pku_strcmp_ua(inName, names.display) == 0) return names.type;
    }
    return kUnknownTypeCode;
}

char const* GetInternalTypeCodeString(unsigned int inType) { return NameOf(inType, &TypeNames::literal); }

String const& GetSqliteAffinityTypeByName(char const* inDeclaredType) {
    struct Affinities {
        String text{"text"}, numeric{"numeric"}, integer{"integer"}, real{"real"}, blob{"blob"};
    };
    static Eternal<Affinities> const affinities;

    std::string const declared = AsciiLower(inDeclaredType ? inDeclaredType : "");
    auto const has = [&](std::string_view inWord) { return declared.find(inWord) != std::string::npos; };
    if (has("int")) return affinities->integer;
    if (has("blob")) return affinities->blob;
    if (has("char") || has("clob") || has("text")) return affinities->text;
    if (has("real") || has("floa") || has("doub")) return affinities->real;
    return affinities->numeric;
}

}  // namespace qmx
