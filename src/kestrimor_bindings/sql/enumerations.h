#pragma once

#include "QMX/publ/Sql/Results/QueryResult.h"
#include "kestrimor_bindings/frame/handles.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "quor/builtins/enums/Enum.h"

namespace quor {

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::ksql::ECursorDirection>{
    .name = "CURSOR_DIRECTION",
    .constants = "ForwardOnly = 1, Random",
    .doc = "Specifies cursor direction.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::ksql::ECursorLocation>{
    .name = "CURSOR_LOCATION",
    .constants = "Client = 1, Server, ServerBulk",
    .doc = "Specifies cursor location.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::ksql::ELockType>{
    .name = "LOCK_TYPE",
    .constants = "NoLocks = 1, ReadOnly, ReadWrite",
    .doc = "Specifies cursor lock type.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::ksql::EQueryFlags>{
    .name = "QUERY_FLAGS",
    .kind = internal::enum_kind::flags,
    .constants = "NoQueryFlags = 0, SchemaWasModified = 1, DatabaseWasChanged = 2, XMLResult = 4",
    .doc = "Specifies additional information about SqlQuery execution.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::ksql::EQueryResultEx>{
    .name = "QUERY_RESULT",
    .constants = "Empty = 0, Cursor = 1, Boolean = 2, ULong = 4, String = 8",
    .doc = "Specifies the SqlQuery() result type.",
    .module = kestrimor::kModule};

namespace kestrimor {

using CURSOR_DIRECTION = Enum<qmx::ksql::ECursorDirection>;
using CURSOR_LOCATION = Enum<qmx::ksql::ECursorLocation>;
using LOCK_TYPE = Enum<qmx::ksql::ELockType>;
using QUERY_FLAGS = Enum<qmx::ksql::EQueryFlags>;
using QUERY_RESULT = Enum<qmx::ksql::EQueryResultEx>;

}  // namespace kestrimor
}  // namespace quor
