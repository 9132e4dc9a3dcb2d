#pragma once

#include <algorithm>
#include <iterator>

#include "QMX/publ/Values/TypeFacts.h"
#include "kestrimor_bindings/frame/handles.h"
#include "quor/builtins/enums/Enum.h"

namespace quor {
namespace kestrimor {

/// The engine's type identifiers, which values and fields share.
inline constexpr char kValueTypeConstants[] =
    "Empty, Enum, Boolean, Byte, Short, UShort, Medium, UMedium, Long, ULong, LLong, ULLong, Float, Double, LDouble, "
    "Decimal, Date, Time, DateTime, String, VarChar, FixedBinary, VarBinary, BLOB, Text, Picture, Sound, Movie, RecID, "
    "OID, ObjectPtr, ObjectsPtr, TimeStamp, Enum8, Enum16, Serial32, Serial64, Money, Variant, Array, JSON, JSONB, "
    "Compound = 99, UserDefined = 100";
static_assert(std::ranges::count(kValueTypeConstants, ',') + 1 == std::ssize(qmx::kTypeFacts),
              "kValueTypeConstants names every value type.");

}  // namespace kestrimor

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::COMPARE_TYPE>{.name = "COMPARE_TYPE",
                                                                            .constants = "NatureCompare, BinaryCompare",
                                                                            .doc = "A method of comparing two values.",
                                                                            .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::VALUE_CATEGORY>{
    .name = "VALUE_CATEGORY",
    .constants =
        "Undefined, Integer, UInteger, Real, String, Date, Time, DateTime, Binary, Enum, Compound, Money, Variant, "
        "Array",
    .doc =
        "Any value belongs to some of this category.\nEach value must be able to return its category.\n"
        "Values of the same category can be compared without transformation to other format.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::VALUE_TYPE>{
    .name = "VALUE_TYPE",
    .constants = kestrimor::kValueTypeConstants,
    .doc = "Types of objects of a KERNEL which the user may develop.",
    .module = kestrimor::kModule};

namespace kestrimor {

using COMPARE_TYPE = Enum<qmx::COMPARE_TYPE>;
using VALUE_CATEGORY = Enum<qmx::VALUE_CATEGORY>;

struct VALUE_TYPE : quor::Enum<qmx::VALUE_TYPE> {
    using base = quor::Enum<qmx::VALUE_TYPE>;
    using base::base;
    VALUE_TYPE(base type) : base(std::move(type)) {}

    static constexpr Value Empty = qmx::kTypeEmpty, Enum = qmx::kTypeEnum, Boolean = qmx::kTypeBoolean,
                           Byte = qmx::kTypeByte, Short = qmx::kTypeShort, UShort = qmx::kTypeUShort,
                           Medium = qmx::kTypeMedium, UMedium = qmx::kTypeUMedium, Long = qmx::kTypeLong,
                           ULong = qmx::kTypeULong, LLong = qmx::kTypeLLong, ULLong = qmx::kTypeULLong,
                           Float = qmx::kTypeFloat, Double = qmx::kTypeDouble, LDouble = qmx::kTypeLDouble,
                           Decimal = qmx::kTypeDecimal, Date = qmx::kTypeDate, Time = qmx::kTypeTime,
                           DateTime = qmx::kTypeDateTime, String = qmx::kTypeString, VarChar = qmx::kTypeVarChar,
                           FixedBinary = qmx::kTypeFixedBinary, VarBinary = qmx::kTypeVarBinary, BLOB = qmx::kTypeBLOB,
                           Text = qmx::kTypeText, Picture = qmx::kTypePicture, Sound = qmx::kTypeSound,
                           Movie = qmx::kTypeMovie, RecID = qmx::kTypeRecID, OID = qmx::kTypeOID,
                           ObjectPtr = qmx::kTypeObjectPtr, ObjectsPtr = qmx::kTypeObjectsPtr,
                           TimeStamp = qmx::kTypeTimeStamp, Enum8 = qmx::kTypeEnum8, Enum16 = qmx::kTypeEnum16,
                           Serial32 = qmx::kTypeSerial32, Serial64 = qmx::kTypeSerial64, Money = qmx::kTypeMoney,
                           Variant = qmx::kTypeVariant, Array = qmx::kTypeArray, JSON = qmx::kTypeJSON,
                           JSONB = qmx::kTypeJSONB, Compound = qmx::kTypeCompound, UserDefined = qmx::kTypeUserDefined;
};

}  // namespace kestrimor
}  // namespace quor
