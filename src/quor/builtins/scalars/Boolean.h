#pragma once

#include "quor/builtins/protocols/I_Immutable.h"

namespace quor {

/// TRUE or FALSE.
class Boolean : public internal::handle<Boolean, I_Immutable> {
public:
    using handle::handle;
    Boolean() noexcept : Boolean(false) {}
    template <std::same_as<bool> T>
    Boolean(T value) noexcept : handle(internal::unchecked, value) {}

    /// What any value means as a truth value: FALSE for None, Undefined, an Error, zero and whatever is empty.
    static Boolean from(Any const& source) noexcept;

    bool value() const noexcept { return isTrue(); }

    /// Deleted because it could mean either `value()` or that the handle holds an object, which `get()` tells.
    explicit operator bool() const = delete;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::boolean}};
    static internal::native_class definition;
};

/// "TRUE" and "FALSE", the texts of the two values.
extern String const& g_str_true;
extern String const& g_str_false;

}  // namespace quor
