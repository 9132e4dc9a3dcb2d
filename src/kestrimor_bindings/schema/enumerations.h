#pragma once

#include "kestrimor_bindings/frame/handles.h"
#include "kestrimor_bindings/values/enumerations.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "quor/builtins/enums/Enum.h"

namespace quor {
namespace kestrimor {

/// A field's type code, which the engine passes as a plain number.
enum class field_type : unsigned int {};

}  // namespace kestrimor

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::ELinkKind>{
    .name = "LINK_KIND",
    .constants = "ObjectPtr, ObjectsPtr, BinaryRelation, RdbRelation, PredicateRelation, BinaryWithOrderRelation",
    .doc = "Kind of a Link object.",
    .module = kestrimor::kModule};

/// A number with two names reads back as the first.
template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::EOnDeletion>{
    .name = "ON_DELETION",
    .constants = "NoAction = 3, SetNull = 1, Cascade = 2, Restrict = 3, Default = 4, NoCascade = 1",
    .doc = "Set of constants that specify behaviour of deletion of records.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::EOnUpdate>{
    .name = "ON_UPDATE",
    .constants = "NoAction = 3, SetNull = 1, Cascade = 2, Restrict = 3, Default = 4",
    .doc = "Set of constants that specify behaviour of update of records.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::ERecursionDirection>{
    .name = "RECURSION_DIRECTION",
    .constants = "FromParentToChild, FromChildToParent",
    .doc = "Recursion direction for search operations.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::ETableKind>{
    .name = "TABLE_KIND",
    .constants = "Permanent, Temporary, System, ResultTable",
    .doc = "This enum is used in the Database.createTable() method.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<kestrimor::field_type>{
    .name = "FIELD_TYPE",
    .constants = kestrimor::kValueTypeConstants,
    .doc = "Types of objects of a KERNEL which the user may develop.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::EValueAccess>{
    .name = "VALUE_ACCESS",
    .constants = "Undefined, ForAdd, ForUpdate",
    .doc = "Specifies 2 constant to be used with get_Value() that return non-const I_Value object.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::KeyValueAttributes>{
    .name = "KEYVALUE_ATTRIBUTES",
    .kind = internal::enum_kind::flags,
    .constants = "None = 0, Compressed = 2, Temporary = 4, RAM = 8",
    .doc = "The following constants can be used in CreateKeyValue() methods, Set/Get/Clear Flags() methods.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::EKeyValueKind>{
    .name = "KEYVALUE_KIND",
    .constants = "Unknown, Default, WithKey, ForTables, ForTable, ForLink",
    .doc = "Kind of a KeyValue object.",
    .module = kestrimor::kModule};

namespace kestrimor {

using FIELD_TYPE = Enum<field_type>;
using KEYVALUE_ATTRIBUTES = Enum<qmx::KeyValueAttributes>;
using KEYVALUE_KIND = Enum<qmx::EKeyValueKind>;
using LINK_KIND = Enum<qmx::ELinkKind>;
using ON_DELETION = Enum<qmx::EOnDeletion>;
using ON_UPDATE = Enum<qmx::EOnUpdate>;
using RECURSION_DIRECTION = Enum<qmx::ERecursionDirection>;
using TABLE_KIND = Enum<qmx::ETableKind>;
using VALUE_ACCESS = Enum<qmx::EValueAccess>;

}  // namespace kestrimor
}  // namespace quor
