#pragma once

#include <cstdint>

#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/core/object/annotation_slot.h"

namespace quor::internal {

/// A view of the annotations that an instance keeps in one of its fields, as a map made with the first of them.
/// A change is announced as one of the property `annotations`. A value without such a slot has no annotations.
class instance_annotations {
public:
    instance_annotations(Any const& self, uint32_t slot) noexcept;
    instance_annotations(Any const& self, fixed_field_key const& field) noexcept
        : instance_annotations(self, field.index()) {}

    Option<Any> value(String const& name) const;
    bool contains(String const& name) const;

    /// A new map with all the annotations.
    HashMap<String, Any> copy() const;

    /// An empty name is ignored. Returns false when the map is frozen, or there is none and the instance is frozen.
    bool set(String const& name, Any const& value) const;

    /// The same, but a value equal to the present one is not announced.
    bool set_unless_equal(String const& name, Any const& value) const;

    void remove(String const& name) const;

private:
    annotation_slot store() const noexcept;

    object_value_instance* const instance_;  // Null when there is no slot.
    uint32_t const slot_;
};

/// A handle whose instances keep their annotations in its field `$_annotations`.
/// Include "quor/builtins/collections/HashMap.h" to use `annotations`, which gives a new map.
template <class Self, class Base, class... Protocols>
class annotated_handle : public handle<Self, Base, Protocols...> {
public:
    using annotated_handle::handle::handle;

    Option<Any> annotationValue(String const& name) const { return kept().value(name); }
    bool hasAnnotation(String const& name) const { return kept().contains(name); }
    void removeAnnotation(String const& name) const { kept().remove(name); }
    void setAnnotation(String const& name, Any const& value) const { kept().set(name, value); }
    auto annotations() const { return kept().copy(); }

private:
    auto kept() const noexcept { return instance_annotations(*this, Self::$_annotations); }
};

/// Declares the handle's four annotation methods as the overrides of those of the parent.
template <class Handle, class Parent = I_HasAnnotations>
void override_annotation_methods(auto& c) {
    c.template method<&Handle::annotationValue>(I_HasAnnotations::$annotationValue).template overrides<Parent>();
    c.template method<&Handle::hasAnnotation>(I_HasAnnotations::$hasAnnotation).template overrides<Parent>();
    c.template method<&Handle::removeAnnotation>(I_HasAnnotations::$removeAnnotation).template overrides<Parent>();
    c.template method<&Handle::setAnnotation>(I_HasAnnotations::$setAnnotation).template overrides<Parent>();
}

}  // namespace quor::internal
