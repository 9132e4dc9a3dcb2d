#pragma once

#include <algorithm>
#include <array>

#include "QMX/publ/Values/TypeFacts.h"
#include "kestrimor_bindings/frame/handles.h"
#include "quor/builtins/enums/Enum.h"

namespace quor {
namespace kestrimor {

// The value types after Empty, as scripts and C++ name them, with a number where it is not the next one.
// clang-format off
#define KESTRIMOR_VALUE_TYPES(TYPE) \
    TYPE(Enum) TYPE(Boolean) TYPE(Byte) TYPE(Short) TYPE(UShort) TYPE(Medium) TYPE(UMedium) TYPE(Long) TYPE(ULong) \
    TYPE(LLong) TYPE(ULLong) TYPE(Float) TYPE(Double) TYPE(LDouble) TYPE(Decimal) TYPE(Date) TYPE(Time) \
    TYPE(DateTime) TYPE(String) TYPE(VarChar) TYPE(FixedBinary) TYPE(VarBinary) TYPE(BLOB) TYPE(Text) TYPE(Picture) \
    TYPE(Sound) TYPE(Movie) TYPE(RecID) TYPE(OID) TYPE(ObjectPtr) TYPE(ObjectsPtr) TYPE(TimeStamp) TYPE(Enum8) \
    TYPE(Enum16) TYPE(Serial32) TYPE(Serial64) TYPE(Money) TYPE(Variant) TYPE(Array) TYPE(JSON) TYPE(JSONB) \
    TYPE(Compound, = 99) TYPE(UserDefined, = 100)
// clang-format on
#define KESTRIMOR_SCRIPT_CONSTANT(name, ...) ", " #name #__VA_ARGS__
#define KESTRIMOR_CPP_CONSTANT(name, ...) , name = qmx::kType##name
#define KESTRIMOR_NUMBER(name, ...) , qmx::kType##name

/// The engine's type identifiers, which values and fields share.
inline constexpr char kValueTypeConstants[] = "Empty" KESTRIMOR_VALUE_TYPES(KESTRIMOR_SCRIPT_CONSTANT);
static_assert(std::ranges::equal(std::array{qmx::kTypeEmpty KESTRIMOR_VALUE_TYPES(KESTRIMOR_NUMBER)}, qmx::kTypeFacts,
                                 {}, {}, &qmx::TypeFacts::type),
              "KESTRIMOR_VALUE_TYPES names every value type, in the order of their numbers.");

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

    static constexpr Value Empty = qmx::kTypeEmpty KESTRIMOR_VALUE_TYPES(KESTRIMOR_CPP_CONSTANT);
};

}  // namespace kestrimor
}  // namespace quor

#undef KESTRIMOR_CPP_CONSTANT
#undef KESTRIMOR_NUMBER
#undef KESTRIMOR_SCRIPT_CONSTANT
#undef KESTRIMOR_VALUE_TYPES
