#pragma once

#include "quor/core/class/builders/member_builder.h"

namespace quor::internal {

/// Declares a field.
class field_builder : public described<field_builder> {
public:
    /// An untyped field.
    explicit field_builder(String name);

    /// A field with the key's type, which is resolved on first use, and its fixed index if it has one.
    explicit field_builder(field_reference const& field);

    field_builder& type(Type type);
    field_builder& type(I_Callable<Boolean> const& predicate);

    /// The text of a type, parsed on first use.
    field_builder& type_text(String type);

    /// The later of these two wins. A mutable value is copied for each instance.
    field_builder& initial_value(Any value);
    field_builder& initializer(I_Callable_Generic initializer);

    field_builder& indexed();
    field_builder& persistent();

    /// The field holds the instance's items, in a container whose changes the instance's watchers hear of.
    field_builder& holds_items();

    Field build() const;

private:
    friend class class_builder;

    void warn_if_typed(Any const& type) const;

    String name_;
    Any type_;  // A Type, its text, or a callable that gives it.
    Any initial_value_;
    Any initializer_;
    std::optional<uint32_t> fixed_index_;
    bool indexed_ = false;
    bool persistent_ = false;
    bool holds_items_ = false;
};

}  // namespace quor::internal
