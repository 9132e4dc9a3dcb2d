#pragma once

#include "quor/builtins/enums/I_Enum.h"

namespace quor {

/// A value of an enumeration whose constants combine as bits.
class I_Flags : public internal::unbounded_enum<I_Flags, internal::builtin_class::I_Flags> {
public:
    using unbounded_enum::unbounded_enum;

    static internal::native_class definition;
};

}  // namespace quor
