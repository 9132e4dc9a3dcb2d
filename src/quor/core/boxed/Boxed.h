#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// A runtime object that holds a native value.
class Boxed_Generic : public internal::handle<Boxed_Generic, Any> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = internal::object_kind::boxed,
                                               .bit = internal::builtin_class::Boxed};
    static internal::native_class definition;
};

/// A box that holds a T. Making and casting one needs no class.
template <class T>
class Boxed : public Boxed_Generic {
public:
    Boxed(internal::unchecked_t, Any value) noexcept : Boxed_Generic(internal::unchecked, std::move(value)) {}
    explicit Boxed(T value);

    /// A copy of the native value.
    T value() const;

    static Boxed cast(Any const& value);
};

}  // namespace quor
