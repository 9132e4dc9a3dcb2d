/*
 * Collects declarations of functions and properties and later registers them with a module in the
 * order they were declared, properties before functions. Callers go on configuring a builder
 * through the returned reference, so members are built only in `add_to`. A builder leaves its list
 * after its member has been handled, so a call that an exception ended can be repeated for the
 * rest.
 */
#include "quor/core/module/module_builder.h"

#include "quor/builtins/members/properties.h"
#include "quor/core/class/Property.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/module/modules.h"

namespace quor::internal {
namespace {

/// When `take` throws, that builder and the newer ones stay as they were.
template <class Builder, class Take>
void take_oldest_first(std::forward_list<Builder>& builders, Take const& take) {
    // New builders go to the front, so the list is turned round to start with the oldest.
    // Reversing only relinks nodes and cannot throw, so the handler below can restore the order.
    builders.reverse();
    try {
        for (; !builders.empty(); builders.pop_front()) take(builders.front());
    } catch (...) {
        builders.reverse();
        throw;
    }
}

}  // namespace

method_builder& module_builder::function(method_name const& name, I_Callable_Generic function, char const* signature) {
    // List nodes do not move, so this reference stays valid while more functions are declared.
    method_builder& builder = functions_.emplace_front(name).func(std::move(function)).independent();
    return signature ? builder.signature(String::fromRawDataUnsafe(signature)) : builder;
}

property_builder& module_builder::property(property_name const& name) { return properties_.emplace_front(name); }

void module_builder::add_to(String const& module) {
    take_oldest_first(properties_, [&](property_builder const& property) {
        register_property(module, property.name(), property.build());
    });
    take_oldest_first(functions_, [&](method_builder const& declared) {
        I_Callable_Generic const function = declared.build();
        register_function(module, as_handle<I_HasName>(function).name(), function);
    });
}

void register_function(String const& module, String const& name, I_Callable_Generic const& function) {
    if (Option<Module> const target = unless_out_of_memory(get_module(module)).toOption())
        (void)unless_out_of_memory(target.unwrap().addCallable(name, function));
}

void register_property(String const& module, String const& name, Property const& property) {
    if (Option<Module> const target = unless_out_of_memory(get_module(module)).toOption())
        (void)unless_out_of_memory(insert_property(target, name, property));
}

}  // namespace quor::internal
