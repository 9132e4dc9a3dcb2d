#pragma once

#include "quor/core/text/String.h"

namespace quor {

/// A value of an enumeration of texts. It is accepted wherever a string is, and compares as its text.
class I_StringEnum : public internal::handle<I_StringEnum, String> {
public:
    using handle::handle;

    /// Asks the class's method of the same name. A miss and a failure are both None.
    static Option<I_StringEnum> tryFromString(String const& text, Class_Generic const& enumeration);

    // In the order of declaration. They throw `bad_option_access` for a class that lists no constants.
    static I_Sequence<String> labels(Class_Generic const& enumeration);
    static I_Sequence<I_StringEnum> values(Class_Generic const& enumeration);

    String label() const;

    static inline constinit meta_field_fixed<String, 0> const $_value{"_value"};
    static inline constinit meta_field_fixed<String, 1> const $_label{"_label"};
    static inline constinit meta_method<Option<I_StringEnum>> const $tryFromString{"tryFromString"};
    static inline constinit meta_property<I_Sequence<String>> const $$labels{"labels"};
    static inline constinit meta_property<I_Sequence<I_StringEnum>> const $$values{"values"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::I_StringEnum};
    static internal::native_class definition;
};

namespace internal {

/// A new value of the class, whose text and label are `text`.
Any make_string_enum_instance(Class_Generic const& enumeration, String const& text);

/// The class's constant for that text; else a new value.
Any make_string_enum_item(Class_Generic const& enumeration, String const& text);

/// Names a value of the string enumeration `Enumeration` in native code, at no cost until it is used:
///
///     static constexpr internal::string_enum_item<Family> PYTHON{"Python"};
template <class Enumeration>
struct string_enum_item {
    operator Enumeration() const {
        return as_handle<Enumeration>(make_string_enum_item(Enumeration::getClass(), text));
    }

    char const* text;
};

}  // namespace internal
}  // namespace quor
