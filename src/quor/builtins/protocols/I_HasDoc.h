#pragma once

#include "quor/core/text/String.h"

namespace quor {

/// An object with documentation.
class I_HasDoc : public internal::handle<I_HasDoc, Any> {
public:
    using handle::handle;

    /// Empty when there is none.
    String doc() const;

    /// Takes callables, classes, instances of the interface and objects with a `doc` property of their own.
    static I_HasDoc cast(Any const& value);

    static inline constinit meta_property<String> const $$doc{"doc"};

    static internal::native_class definition;
};

template <class Base>
class internal::protocol_operations<I_HasDoc, Base> : public Base {
public:
    protocol_operations(unchecked_t, Any value) noexcept : Base(unchecked, std::move(value)) {}

    String doc() const { return borrowed<I_HasDoc>(this->get())->doc(); }
};

}  // namespace quor
