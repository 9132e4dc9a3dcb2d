#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// No object. An empty handle and the shared none object are the same value.
class None : public internal::handle<None, Any> {
public:
    using handle::handle;
    None() noexcept : handle(internal::unchecked, Any::adopt(internal::g_value_none)) {}

    /// The shared none object for either form of None, else an empty handle.
    static None cast(Any const& value) {
        return internal::unwrap(value).is(internal::object_kind::none) ? None() : internal::empty_handle<None>();
    }

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::none}};
    static internal::native_class definition;
};

/// Whether the value, unwrapped, is either form of None.
inline bool is_none(Any const& value) { return None::cast(value).get() != nullptr; }

}  // namespace quor
