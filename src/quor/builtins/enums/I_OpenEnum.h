#pragma once

#include "quor/builtins/enums/I_Enum.h"

namespace quor {

/// A value of an enumeration in which every number is a value, named or not.
class I_OpenEnum : public internal::unbounded_enum<I_OpenEnum, internal::builtin_class::I_OpenEnum> {
public:
    using unbounded_enum::unbounded_enum;

    static internal::native_class definition;
};

}  // namespace quor
