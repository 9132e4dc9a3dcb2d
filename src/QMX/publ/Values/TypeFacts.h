#pragma once

#include <iterator>

#include "QMX/publ/Values/StandardCreators.h"
#include "QMX/publ/Values/ValueTypes.h"

namespace qmx {

/// What a value of a type holds. Types with the same datum convert alike.
enum class Datum : unsigned char {
    None,
    Enum,
    Boolean,
    Byte,
    Short,
    UShort,
    Long,
    ULong,
    LLong,
    ULLong,
    Float,
    Double,
    LDouble,
    Money,
    Date,
    Time,
    DateTime,
    Text,
    Json,
    Bytes,
    Blob,  ///< Bytes that a field keeps apart from its value.
    Variant,
    Array,
    UserDefined,
};

/// How a value is written in SQL and JSON.
enum class WrittenAs : unsigned char { Nothing, Boolean, Number, Pointer, Date, Text, Bytes, Variant, Array };

/// All that depends on the type of a value alone.
struct TypeFacts {
    VALUE_TYPE type;
    /// See `TypeNames.h`. Any but the first may be null.
    char const* name;
    char const* displayName;
    char const* literalName;

    Datum datum = Datum::None;
    WrittenAs writtenAs = WrittenAs::Nothing;
    /// The value factory's own creator, or null.
    ValueCreator create = nullptr;
    /// What variants and arrays call the type when they refuse to hold it; null for one that they hold.
    char const* refusedByVariants = nullptr;
    char const* refusedByArrays = nullptr;
};

/// One row for each type, in the order of their numbers.
inline constexpr TypeFacts kTypeFacts[] = {
    {kTypeEmpty, "Empty", "Empty", nullptr, Datum::None, WrittenAs::Nothing, nullptr, nullptr, "Empty"},
    {kTypeEnum, "Enum", "Enum", "ENUM", Datum::Enum, WrittenAs::Nothing, nullptr, "Enum", "Enum"},
    {kTypeBoolean, "Boolean", "Boolean", "BOOLEAN", Datum::Boolean, WrittenAs::Boolean, CreateValueBoolean},
    {kTypeByte, "Byte", "Byte", "BYTE", Datum::Byte, WrittenAs::Number, CreateValueByte},
    {kTypeShort, "Short", "Short", "SHORT", Datum::Short, WrittenAs::Number, CreateValueShort},
    {kTypeUShort, "UShort", "Unsigned Short", "USHORT", Datum::UShort, WrittenAs::Number, CreateValueUShort},
    {kTypeMedium, "Medium", "Medium", "MEDIUM", Datum::Long, WrittenAs::Number, CreateValueMedium},
    {kTypeUMedium, "UMedium", "Unsigned Medium", "UMEDIUM", Datum::ULong, WrittenAs::Number, CreateValueUMedium},
    {kTypeLong, "Long", "Long", "LONG", Datum::Long, WrittenAs::Number, CreateValueLong},
    {kTypeULong, "ULong", "Unsigned Long", "ULONG", Datum::ULong, WrittenAs::Number, CreateValueULong},
    {kTypeLLong, "LLong", "Long Long", "LLONG", Datum::LLong, WrittenAs::Number, CreateValueLLong},
    {kTypeULLong, "ULLong", "Unsigned Long Long", "ULLONG", Datum::ULLong, WrittenAs::Number, CreateValueULLong},
    {kTypeFloat, "Float", "Float", "FLOAT", Datum::Float, WrittenAs::Number, CreateValueFloat},
    {kTypeDouble, "Double", "Double", "DOUBLE", Datum::Double, WrittenAs::Number, CreateValueDouble},
    {kTypeLDouble, "LDouble", "Long Double", "LDOUBLE", Datum::LDouble, WrittenAs::Number},
    {kTypeDecimal, "Decimal", "Decimal", "DECIMAL", Datum::Double, WrittenAs::Number},
    {kTypeDate, "Date", "Date", "DATE", Datum::Date, WrittenAs::Date, CreateValueDate},
    {kTypeTime, "Time", "Time", "TIME", Datum::Time, WrittenAs::Date, CreateValueTime},
    {kTypeDateTime, "DateTime", "DateTime", "DATETIME", Datum::DateTime, WrittenAs::Date, CreateValueDateTime},
    {kTypeString, "String", "String", "STRING", Datum::Text, WrittenAs::Text, CreateValueString},
    {kTypeVarChar, "VarChar", "VarChar", "VARCHAR", Datum::Text, WrittenAs::Text, CreateValueVarChar},
    {kTypeFixedBinary, "FixedBinary", "Fixed Binary", "FIXEDBINARY", Datum::Bytes, WrittenAs::Bytes,
     CreateValueFixedBinary},
    {kTypeVarBinary, "VarBinary", "VarBinary", "VARBINARY", Datum::Bytes, WrittenAs::Bytes, CreateValueVarBinary},
    {kTypeBLOB, "BLOB", "BLOB", "BLOB", Datum::Blob, WrittenAs::Nothing, CreateValueBLOB},
    {kTypeText, "Text", "Text", "TEXT", Datum::Text, WrittenAs::Text, CreateValueText},
    {kTypePicture, "Picture", "Picture", "PICTURE", Datum::Blob, WrittenAs::Bytes, CreateValuePicture},
    {kTypeSound, "Sound", "Sound", "SOUND", Datum::Blob},
    {kTypeMovie, "Movie", nullptr, "MOVIE", Datum::Blob},
    {kTypeRecID, "RecID", "RecID", "RECID", Datum::ULong, WrittenAs::Nothing, CreateValueULong},
    {kTypeOID, "OID", "OID", "OID", Datum::ULLong, WrittenAs::Nothing, CreateValueULLong},
    {kTypeObjectPtr, "ObjectPtr", "ObjectPtr", "OBJECTPTR", Datum::ULong, WrittenAs::Pointer, CreateValueObjectPtr,
     "ObjectPtr", "ObjectPtr"},
    {kTypeObjectsPtr, "ObjectsPtr", "ObjectsPtr", "OBJECTSPTR", Datum::ULLong, WrittenAs::Nothing, nullptr, "ObjectPtr",
     "ObjectPtr"},
    {kTypeTimeStamp, "TimeStamp", "TimeStamp", "TIMESTAMP", Datum::ULLong},
    {kTypeEnum8, "Enum8", "Enum8", "ENUM8", Datum::Enum, WrittenAs::Text, nullptr, "Enum", "Enum"},
    {kTypeEnum16, "Enum16", "Enum16", "ENUM16", Datum::Enum, WrittenAs::Text, nullptr, "Enum", "Enum"},
    {kTypeSerial32, "Serial32", nullptr, nullptr, Datum::None, WrittenAs::Nothing, nullptr, nullptr, "Serial"},
    {kTypeSerial64, "Serial64", nullptr, nullptr, Datum::None, WrittenAs::Nothing, nullptr, nullptr, "Serial"},
    {kTypeMoney, "Money", "Money", "MONEY", Datum::Money, WrittenAs::Number, CreateValueMoney},
    {kTypeVariant, "Variant", "Variant", "VARIANT", Datum::Variant, WrittenAs::Variant, CreateValueVariant, "Variant"},
    {kTypeArray, "Array", "Array", "ARRAY", Datum::Array, WrittenAs::Array, CreateValueArray, nullptr, "Array"},
    {kTypeJSON, "JSON", "JSON", "JSON", Datum::Json, WrittenAs::Nothing, CreateValueJSON},
    {kTypeJSONB, "JSONB", "JSONB", "JSONB", Datum::None, WrittenAs::Nothing, CreateValueJSONB},
    {kTypeCompound, "Compound", "Compound", nullptr, Datum::None, WrittenAs::Nothing, nullptr, "Compound", "Compound"},
    {kTypeUserDefined, "UserDefined", nullptr, nullptr, Datum::UserDefined, WrittenAs::Nothing, nullptr, "UserDefined",
     "UserDefined"},
};

inline constexpr TypeFacts kNoTypeFacts{};

/// The facts of a type; none, not even a name, for one that a host has added.
constexpr TypeFacts const& FactsOf(unsigned int type) {
    // Only the last types do not stand at their number.
    if (type < std::size(kTypeFacts) && kTypeFacts[type].type == type) return kTypeFacts[type];
    for (TypeFacts const& facts : kTypeFacts)
        if (facts.type == type) return facts;
    return kNoTypeFacts;
}

/// String, VarChar, Text and JSON: the types that share one flat form and whose text is converted for a peer.
constexpr bool IsTextType(unsigned int type) {
    Datum const datum = FactsOf(type).datum;
    return datum == Datum::Text || datum == Datum::Json;
}

}  // namespace qmx
