#pragma once

#include "quor/builtins/objects/instance_annotations.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/class/Class.h"
#include "quor/core/text/String.h"

namespace quor {

/// A named container of classes, functions and properties, each of which can be read as a property of the module.
/// Modules come from `get_module` and live for the rest of the process. Members are added or replaced, never removed.
class Module : public internal::annotated_handle<Module, I_HasAnnotations, I_HasDoc, I_HasName, I_RuntimeOnly> {
public:
    using annotated_handle::annotated_handle;

    /// The whole dotted name.
    String name() const;
    String doc() const;
    void setDoc(String const& doc) const;

    /// It ranks the module when a bare class name is found in several.
    Importance importance() const;
    void setImportance(Importance const& importance) const;
    /// The importance as a number, which needs no class.
    int32_t importanceLevel() const;

    /// Adds the class under its own name, in place of any other. One without a declaring context gets this module.
    Result<None> addClass(Class_Generic const& cls) const;

    /// The module becomes the function's declaring context. Functions of one name become the overloads of a
    /// multimethod; if that refuses the function, its Error is returned and nothing changes.
    Result<None> addCallable(Intersection<I_HasName, I_Callable_Generic> const& function) const;
    Result<None> addCallable(String const& name, I_Callable_Generic const& function) const;

    /// The class added under the name, else the class that the module's property of that name gives.
    Option<Class_Generic> findClass(String const& name) const;
    Option<I_Callable_Generic> findCallable(String const& name) const;

    // New maps.
    HashMap<String, Class_Generic> classes() const;
    HashMap<String, I_Callable_Generic> callables() const;

    static inline constinit meta_field_fixed<String, 0> const $_name{"_name"};
    static inline constinit meta_field_fixed<String, 1> const $_doc{"_doc"};
    static inline constinit meta_field_fixed<Integer, 2> const $_importance{"_importance"};
    static inline constinit meta_field_fixed<Any, 3> const $_classes{"_classes"};
    static inline constinit meta_field_fixed<Any, 4> const $_funcs{"_funcs"};
    static inline constinit meta_field_fixed<Any, 5> const $_annotations{"_annotations"};

    static internal::native_class definition;
};

/// `Module::addClass` under a name that need not be the class's own.
Result<None> module_add_class(Module const& module, String const& name, Class_Generic const& cls);

namespace internal {

/// A new module, with a class of its own, that is in no registry.
Module create_module(String const& name);

/// Makes `child` readable as a property of `parent`, unless that has a property of the name already.
void module_add_child(Module const& parent, String const& name, Module const& child);

}  // namespace internal
}  // namespace quor
