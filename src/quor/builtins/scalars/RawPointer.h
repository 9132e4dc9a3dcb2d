#pragma once

#include "quor/builtins/scalars/Integer.h"

namespace quor {

/// A native address: an Integer that says of itself that it is a pointer. The runtime never follows or frees it.
class RawPointer : public internal::handle<RawPointer, Integer> {
public:
    using handle::handle;
    explicit RawPointer(void const* address = nullptr);

    void* toVoidPtr() const noexcept { return reinterpret_cast<void*>(value()); }

    static bool is_pointer(Any const& value) noexcept {
        auto const* integer = value.object_if<internal::object_value_integer_base>();
        return integer && integer->is_pointer();
    }

    static constexpr internal::cast_rule kCast{.test = is_pointer, .walks_prototypes = false};
    static internal::native_class definition;
};

}  // namespace quor
