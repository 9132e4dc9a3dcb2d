#pragma once

#include "quor/builtins/protocols/I_Sequence.h"
#include "quor/builtins/scalars/Integer.h"

namespace quor {

/// A value of an enumeration of integers.
class I_Enum : public internal::handle<I_Enum, Integer> {
public:
    using handle::handle;

    static I_Sequence<I_Enum> values(Class_Generic const& enumeration);

    static internal::native_class definition;
};

}  // namespace quor
