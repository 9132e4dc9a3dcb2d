#pragma once

#include "quor/core/handle/Union.h"
#include "quor/core/object/annotation_slot.h"

namespace quor::internal {

/// The annotations that a `Field` or a `Property` keeps in one of its slots. A change is announced to the descriptor's
/// watchers; one that a frozen descriptor or map refuses is dropped silently.
class descriptor_annotations {
public:
    descriptor_annotations(Any const& descriptor, fixed_field_key const& field) noexcept;

    Option<Any> value(String const& name) const { return slot().value(name); }
    bool contains(String const& name) const { return slot().contains(name); }
    HashMap<String, Any> copy() const;

    void set(String const& name, Any const& value) const;
    void remove(String const& name) const;

private:
    annotation_slot slot() const noexcept;

    Any const& descriptor_;
    fixed_field_key const& field_;
    mutable Any no_slot_;  // Stands in when the object only presents itself as a descriptor.
};

}  // namespace quor::internal
