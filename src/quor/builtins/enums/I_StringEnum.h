#pragma once

#include "quor/core/text/String.h"

namespace quor {

/// A value of an enumeration of texts.
class I_StringEnum : public internal::handle<I_StringEnum, String> {
public:
    using handle::handle;

    static I_Sequence<I_StringEnum> values(Class_Generic const& enumeration);

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::I_StringEnum};
    static internal::native_class definition;
};

}  // namespace quor
