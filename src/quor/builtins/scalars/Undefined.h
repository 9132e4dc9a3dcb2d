#pragma once

#include "quor/builtins/protocols/I_Immutable.h"

namespace quor {

/// The absence of a value, as JavaScript knows it. It is one shared object, and never None.
class Undefined : public internal::handle<Undefined, I_Immutable> {
public:
    using handle::handle;
    Undefined() noexcept : handle(internal::unchecked, Any::adopt(internal::g_value_undefined)) {}

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::undefined}, .walks_prototypes = false};
    static internal::native_class definition;
};

/// Whether the value, unwrapped, is the undefined object.
inline bool is_undefined(Any const& value) { return Undefined::cast(value).get() != nullptr; }

}  // namespace quor
