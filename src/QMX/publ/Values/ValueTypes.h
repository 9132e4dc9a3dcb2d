#pragma once

namespace qmx {

/// Identifiers of value types. The same numbers name field types and are stored in files; hosts may
/// register further ones, so interfaces pass them as `unsigned int`.
enum VALUE_TYPE : unsigned int {
    kTypeEmpty = 0,
    kTypeEnum = 1,
    kTypeBoolean = 2,
    kTypeByte = 3,
    kTypeShort = 4,
    kTypeUShort = 5,
    kTypeMedium = 6,
    kTypeUMedium = 7,
    kTypeLong = 8,
    kTypeULong = 9,
    kTypeLLong = 10,
    kTypeULLong = 11,
    kTypeFloat = 12,
    kTypeDouble = 13,
    kTypeLDouble = 14,
    kTypeDecimal = 15,
    kTypeDate = 16,
    kTypeTime = 17,
    kTypeDateTime = 18,
    kTypeString = 19,
    kTypeVarChar = 20,
    kTypeFixedBinary = 21,
    kTypeVarBinary = 22,
    kTypeBLOB = 23,
    kTypeText = 24,
    kTypePicture = 25,
    kTypeSound = 26,
    kTypeMovie = 27,
    kTypeRecID = 28,
    kTypeOID = 29,
    kTypeObjectPtr = 30,
    kTypeObjectsPtr = 31,
    kTypeTimeStamp = 32,
    kTypeEnum8 = 33,
    kTypeEnum16 = 34,
    kTypeSerial32 = 35,
    kTypeSerial64 = 36,
    kTypeMoney = 37,
    kTypeVariant = 38,
    kTypeArray = 39,
    kTypeJSON = 40,
    kTypeJSONB = 41,
    kTypeCompound = 99,
    kTypeUserDefined = 100,
};

/// The family of a value. Not the category of a database type, whose numbering differs.
enum class VALUE_CATEGORY : unsigned int {
    Undefined = 0,
    Integer = 1,
    UInteger = 2,
    Real = 3,
    String = 4,
    Date = 5,
    Time = 6,
    DateTime = 7,
    Binary = 8,
    Enum = 9,
    Compound = 10,
    Money = 11,
    Variant = 12,
    Array = 13,
};

/// How two values of one type are compared. Only text values tell the two apart.
enum COMPARE_TYPE : unsigned int {
    NatureCompare = 0,  ///< By the natural order of the type; text by collation.
    BinaryCompare = 1,  ///< Byte by byte.
};

}  // namespace qmx
