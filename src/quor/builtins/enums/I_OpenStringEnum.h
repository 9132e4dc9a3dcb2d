#pragma once

#include "quor/builtins/enums/I_StringEnum.h"

namespace quor {

/// A value of an enumeration in which every text is a value, declared or not.
class I_OpenStringEnum : public internal::handle<I_OpenStringEnum, I_StringEnum> {
public:
    using handle::handle;

    /// Asks the class's `fromString`, and throws its Error. Throws `bad_option_access` when there is no such method.
    static I_OpenStringEnum fromString(String const& text, Class_Generic const& enumeration);

    static inline constinit meta_method<I_OpenStringEnum> const $fromString{"fromString"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::I_OpenStringEnum};
    static internal::native_class definition;
};

}  // namespace quor
