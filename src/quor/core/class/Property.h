#pragma once

#include "quor/builtins/objects/instance_annotations.h"
#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/text/String.h"

namespace quor {

/// Describes a property: its getter, its setter and its documentation.
class Property : public internal::annotated_handle<Property, I_Cloneable, I_HasAnnotations, I_HasDoc, I_RuntimeOnly> {
public:
    using annotated_handle::annotated_handle;
    Property(I_Callable_Generic getter, String doc);

    /// An empty `setter` makes the property read-only.
    Property(I_Callable_Generic getter, I_Callable_Generic setter, String doc);

    /// Empty only in an instance that was never initialised.
    I_Callable_Generic getter() const;
    Option<I_Callable<None>> setter() const;

    /// What the getter gives for `object`.
    Any getValue(Any const& object) const;

    /// The property's own text, else its getter's.
    String doc() const;
    void setDoc(String doc) const;

    Importance importance() const;
    void setImportance(Importance const& importance) const;

    /// The importance as a number, which needs no class.
    int32_t importanceLevel() const;
    void setImportanceLevel(int32_t level) const;

    /// The first class that had the property; empty when there is none or it is gone.
    Class_Generic definingClass() const;

    /// The copy shares the accessors and the map of annotations. Throws the Error of a failed copy.
    Property clone() const;
    Result<Property> deepClone() const;

    static inline constinit meta_method<Any> const $getValue{"getValue"};
    static inline constinit meta_property<Any> const $$getter{"getter"};
    static inline constinit meta_property<Importance> const $$importance{"importance"};
    static inline constinit meta_property<Any> const $$setter{"setter"};
    static inline constinit meta_field_fixed<Any, 0> const $_getter{"_getter"};
    static inline constinit meta_field_fixed<Any, 1> const $_setter{"_setter"};
    static inline constinit meta_field_fixed<Any, 2> const $_doc{"_doc"};
    static inline constinit meta_field_fixed<Any, 3> const $_class{"_class"};
    static inline constinit meta_field_fixed<Any, 4> const $_importance{"_importance"};
    static inline constinit meta_field_fixed<Any, 5> const $_annotations{"_annotations"};

    static internal::native_class definition;
};

}  // namespace quor
