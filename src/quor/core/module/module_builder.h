#pragma once

#include <forward_list>

#include "quor/core/class/builders/method_builder.h"
#include "quor/core/class/builders/property_builder.h"

namespace quor::internal {

/// Declares functions and properties of a module:
///
///     void define_functions(module_builder& m) {
///         m.function<&is_none>("is_none", "obj").doc("...");
///     }
///     module_registration const registration("quor", define_functions);
class module_builder {
public:
    template <auto Function>
    method_builder& function(method_name const& name, char const* signature = nullptr) {
        return function(name, closure<Function>(), signature);
    }
    method_builder& function(method_name const& name, I_Callable_Generic function, char const* signature = nullptr);

    template <auto Getter>
    property_builder& property(property_name const& name) {
        return property(name).getter(closure<Getter>());
    }
    property_builder& property(property_name const& name);

    /// Adds what has been declared to the module of that dotted name, which is made if missing.
    void add_to(String const& module);

private:
    // Newest first.
    std::forward_list<method_builder> functions_;
    std::forward_list<property_builder> properties_;
};

// These two make the module if it is missing, and leave out a member that it refuses. Only the error handler
// hears of that.
void register_function(String const& module, String const& name, I_Callable_Generic const& function);
void register_property(String const& module, String const& name, Property const& property);

enum InitLevel : int32_t { INIT_ALL = 0, INIT_CLASSES = 2, INIT_PROPERTIES = 4, INIT_FUNCTIONS = 5 };

/// Has `quor_init` run the handler, after those of lower levels. One added after start-up never runs.
void add_init_handler(InitLevel level, void (*handler)());

// One of these two at namespace scope is the only dynamic initialisation that a runtime file has.

/// Has `quor_init` add members to a module.
struct module_registration {
    module_registration(char const* module, void (*define)(module_builder&), InitLevel level = INIT_FUNCTIONS);
};

/// Has `quor_init` define a class, which so enters its parent module.
struct class_registration {
    explicit class_registration(native_class& cls);
};

}  // namespace quor::internal
