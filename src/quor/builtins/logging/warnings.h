#pragma once

#include <cstdint>

namespace quor {

/// The kinds of warning, one bit each. All are off when the process starts.
enum class WarningID : uint32_t {
    CLASS_ABSTRACT_METHOD_WITHOUT_SIGNATURE = 1,
    CLASS_MISSING_DOC = 2,
    CLASS_NAME_FIRST_NOT_UPPER = 4,
    CLASS_PERSISTENT_FIELD_PUBLIC = 8,
    CLASS_INHERITED_CLONE = 16,
    CLASS_INHERITED_DEEP_CLONE = 32,
    WARNING_IS_ERROR = 256,
};

/// For an id of several bits, true when any of them is on. Any thread may call these two.
bool is_warning_enabled(WarningID id) noexcept;
void set_warning_enabled(WarningID id, bool on) noexcept;

}  // namespace quor
