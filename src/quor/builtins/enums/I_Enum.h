#pragma once

#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/builtins/scalars/Integer.h"

namespace quor {

/// A value of an enumeration: an integer that knows its class and its name.
class I_Enum : public internal::handle<I_Enum, Integer, I_HasName> {
public:
    using handle::handle;

    // These ask the class's method of the same name. A miss and a failure are both None.
    static Option<I_Enum> tryFromValue(int64_t number, Class_Generic const& enumeration);
    static Option<I_Enum> tryFromName(String const& name, Class_Generic const& enumeration);

    // In the order of declaration. They throw `bad_option_access` for a class that lists no constants.
    static I_Sequence<String> labels(Class_Generic const& enumeration);
    static I_Sequence<String> names(Class_Generic const& enumeration);
    static I_Sequence<I_Enum> values(Class_Generic const& enumeration);

    static inline constinit meta_method<Option<I_Enum>> const $tryFromName{"tryFromName"};
    static inline constinit meta_method<Option<I_Enum>> const $tryFromValue{"tryFromValue"};
    static inline constinit meta_property<I_Sequence<String>> const $$labels{"labels"};
    static inline constinit meta_property<I_Sequence<String>> const $$names{"names"};
    static inline constinit meta_property<I_Sequence<I_Enum>> const $$values{"values"};

    static bool is_enum_value(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{.test = is_enum_value};
    static internal::native_class definition;
};

namespace internal {

/// The base of the two interfaces whose classes have a value for every number. `Bit` marks those classes.
template <class Self, builtin_class Bit>
class unbounded_enum : public handle<Self, I_Enum> {
public:
    using handle<Self, I_Enum>::handle;

    static Option<Self> tryFromValue(int64_t number, Class_Generic const& enumeration);
    static Option<Self> tryFromName(String const& name, Class_Generic const& enumeration);

    /// Asks the class's `fromValue`, and throws its Error. Throws `bad_option_access` when there is no such method.
    static Self fromValue(int64_t number, Class_Generic const& enumeration);

    static inline constinit meta_method<Self> const $fromValue{"fromValue"};

    /// Unlike the Type, it accepts no instance of a derived class, which would have no number.
    static Self cast(Any const& value);

    static bool is_own_value(Any const& value) noexcept;
    static constexpr cast_rule kCast{.bit = Bit, .test = is_own_value};
};

/// The constant with that number; else a new, unnamed value of the class.
Any make_enum_instance(Class_Generic const& enumeration, int64_t number);

/// A value of the class as it is, or any other integer as the constant with its number; else an empty handle.
Any enum_cast(Any const& value, Class_Generic const& enumeration);

/// The same, but a number that no constant has gives an unnamed value.
Any open_enum_cast(Any const& value, Class_Generic const& enumeration);
inline Any flags_cast(Any const& value, Class_Generic const& flags) { return open_enum_cast(value, flags); }

/// A new Type of the class's own values. The Type that a generated class starts with accepts any integer.
Type enum_type(Class_Generic const& enumeration);

}  // namespace internal
}  // namespace quor
