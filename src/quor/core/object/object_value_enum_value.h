#pragma once

#include "quor/core/object/object_value_scalars.h"
#include "quor/core/text/String.h"

namespace quor::internal {

/// An integer that belongs to an enumeration class. Such classes are static, so the value needs no reference to it.
class object_value_enum_value final : public object_value_integer_base {
public:
    /// The enumeration value that `value` holds, or null.
    static object_value_enum_value const* of(Any const& value) noexcept {
        auto const* integer = value.object_if<object_value_integer_base>();
        return integer && integer->is_enum() ? static_cast<object_value_enum_value const*>(integer) : nullptr;
    }

    object_value_enum_value(object_value_class* cls, int64_t number, String name, String description) noexcept
        : object_value_integer_base(number, integer_flavor::enumeration),
          class_(cls),
          name_(std::move(name)),
          description_(std::move(description)) {}

    object_value_class& class_value() const noexcept { return *class_; }

    /// Empty for a value that is not a named constant.
    String const& name() const noexcept { return name_; }
    String const& description() const noexcept { return description_; }

private:
    object_value_class* const class_;
    String const name_;
    String const description_;
};

}  // namespace quor::internal
