#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// An object that carries named values about itself. Callables and classes keep them in the runtime; an instance is
/// asked through its methods, and an operation whose method is missing or fails does nothing.
class I_HasAnnotations : public internal::handle<I_HasAnnotations, Any> {
public:
    using handle::handle;

    /// None when there is no such annotation. For an instance, what its method gives, which may be an Error.
    Option<Any> annotationValue(String const& name) const;
    bool hasAnnotation(String const& name) const;

    /// An instantiation goes on showing the annotation of its generic.
    void removeAnnotation(String const& name) const;

    /// An empty name is ignored.
    void setAnnotation(String const& name, Any const& value) const;

    /// For a callable or a class, a new map.
    HashMap<String, Any> annotations() const;

    /// Takes callables, classes and instances of the interface.
    static I_HasAnnotations cast(Any const& value);

    static inline constinit meta_method<Any> const $annotationValue{"annotationValue"};
    static inline constinit meta_method<Boolean> const $hasAnnotation{"hasAnnotation"};
    static inline constinit meta_method<None> const $removeAnnotation{"removeAnnotation"};
    static inline constinit meta_method<None> const $setAnnotation{"setAnnotation"};
    static inline constinit meta_property<HashMap<String, Any>> const $$annotations{"annotations"};

    static internal::native_class definition;
};

template <class Base>
class internal::protocol_operations<I_HasAnnotations, Base> : public Base {
public:
    protocol_operations(unchecked_t, Any value) noexcept : Base(unchecked, std::move(value)) {}

    Option<Any> annotationValue(String const& name) const { return annotated()->annotationValue(name); }
    bool hasAnnotation(String const& name) const { return annotated()->hasAnnotation(name); }
    void removeAnnotation(String const& name) const { annotated()->removeAnnotation(name); }
    void setAnnotation(String const& name, Any const& value) const { annotated()->setAnnotation(name, value); }

    /// Include "quor/builtins/collections/HashMap.h" to use it.
    template <std::same_as<I_HasAnnotations> Protocol = I_HasAnnotations>
    auto annotations() const {
        return borrowed<Protocol>(this->get())->annotations();
    }

private:
    borrowed<I_HasAnnotations> annotated() const noexcept { return borrowed<I_HasAnnotations>(this->get()); }
};

}  // namespace quor
