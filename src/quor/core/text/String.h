#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/protocols/I_Sequence.h"

namespace quor {

/// Immutable text, indexed by UTF-16 code units.
class String : public internal::handle<String, I_Sequence_Generic, I_Cloneable, I_Immutable> {
public:
    using handle::handle;
    String() noexcept;
    template <internal::native_text T>
    String(T const& text) : handle(internal::unchecked, text) {}

    static String fromUtf32(char32_t const* text, size_t length);
    static String fromWideString(wchar_t const* text, size_t length);

    char const* c_str() const;
    char const* dataUtf8() const;
    size_t lengthUtf8() const;
    bool isEmpty() const;

    /// The plain string that the handle stands for.
    String toString() const;

    /// Fills the placeholders "{}" and "{0}".
    template <class... Args>
    String arg(Args const&... arguments) const {
        return argImplBuiltin({Any(arguments)...});
    }
    String argImplBuiltin(std::initializer_list<Any> arguments) const;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::string},
                                               .bit = internal::builtin_class::String};
    static internal::native_class definition;
};

/// A String over the literal itself.
String operator""_string(char const* text, size_t length);

}  // namespace quor
