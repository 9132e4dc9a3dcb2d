#pragma once

#include <cstdint>

namespace quor {

/// What a notification tells an object's watchers. It reaches them as a plain Integer.
enum class MessageId : uint32_t {
    DESTROYING = 1,
    FIELD_CHANGED = 2,
    METHOD_CALLED = 3,
    METHOD_CHANGED = 4,
    PROPERTY_CHANGED = 5,
    REMOVE = 6,
    RESET = 7,
    MAP_CLEARED = 8,
    MAP_INSERTED = 9,
    MAP_REMOVED = 10,
    SEQUENCE_CLEARED = 11,
    SEQUENCE_EXTENDED = 12,
    SEQUENCE_INSERTED = 13,
    SEQUENCE_REMOVED = 14,
    SEQUENCE_UPDATED = 15,
    SET_CLEARED = 16,
    SET_INSERTED = 17,
    SET_REMOVED = 18,
    HISTORY_ADD_REVISION = 19,
    HISTORY_CLEAR = 20,
    HISTORY_FREEZE = 21,
    HISTORY_SET_AUTO_SQUASH_KEY = 22,
    HISTORY_THAW = 23,
    TRANSACTION_BEGIN = 24,
    TRANSACTION_END = 25,
    USER_NOTICE = 255,
};

}  // namespace quor
