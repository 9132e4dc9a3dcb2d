#pragma once

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// The element type of a container: a Type, a function that gives one when asked, or nothing.
/// A typed container can so be made while classes are still being defined.
class content_type {
public:
    content_type() noexcept = default;
    content_type(type_getter getter) noexcept : getter_(getter) {}
    content_type(Type const& type) noexcept;

    /// False when no type was given.
    explicit operator bool() const noexcept { return getter_ || type_; }

    /// The Type; an empty handle when none was given.
    Type get() const;
    Type get_or(type_getter fallback) const;

private:
    Any type_;
    type_getter getter_ = nullptr;
};

}  // namespace quor::internal
