#pragma once

#include "quor/builtins/enums/enumeration.h"

namespace quor {
namespace internal {

inline constexpr enum_declaration kMessageId{
    .name = "MessageId",
    .constants =
        "DESTROYING = 1, FIELD_CHANGED = 2, METHOD_CHANGED = 4, PROPERTY_CHANGED = 5, REMOVE = 6, RESET = 7, "
        "MAP_CLEARED = 8, MAP_INSERTED = 9, MAP_REMOVED = 10, "
        "SEQUENCE_CLEARED = 11, SEQUENCE_EXTENDED = 12, SEQUENCE_INSERTED = 13, SEQUENCE_REMOVED = 14, "
        "SEQUENCE_UPDATED = 15, SET_CLEARED = 16, SET_INSERTED = 17, SET_REMOVED = 18, "
        "HISTORY_ADD_REVISION = 19, HISTORY_CLEAR = 20, HISTORY_FREEZE = 21, HISTORY_SET_AUTO_SQUASH_KEY = 22, "
        "HISTORY_THAW = 23, TRANSACTION_BEGIN = 24, TRANSACTION_END = 25, USER_NOTICE = 255",
    .doc = "Messages to notify about changes in objects.",
    .module = "quor"};

inline constexpr enum_declaration kWarningID{
    .name = "WarningID",
    .kind = enum_kind::flags,
    .constants =
        "ANONYMOUS_ASYNC_FUNC = 128, CLASS_ABSTRACT_METHOD_WITHOUT_SIGNATURE = 1, CLASS_MISSING_DOC = 2, "
        "CLASS_NAME_FIRST_NOT_UPPER = 4, CLASS_PERSISTENT_FIELD_DEFAULT_OPTIONAL_TYPE = 512, "
        "CLASS_PERSISTENT_FIELD_PUBLIC = 8, LAZY_EVALUATION_IN_MAIN_THREAD = 64, WARNING_IS_ERROR = 256",
    .doc = "Runtime warnings.",
    .module = "quor"};

}  // namespace internal

/// The classes through which scripts name the runtime's notifications and warnings. Native code has the plain C++
/// enumerations of the same names, so these handles serve only to hold the classes.
namespace enums {

class MessageId : public internal::enumeration<MessageId, internal::kMessageId> {};
class WarningID : public internal::enumeration<WarningID, internal::kWarningID> {};

}  // namespace enums
}  // namespace quor
