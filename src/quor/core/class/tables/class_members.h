#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "quor/core/class/Class.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/tables/field_info.h"
#include "quor/core/support/member_table.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

/// A getter or a setter; empty when the property has none.
struct stored_function {
    stored_function() noexcept : function(empty_handle<I_Callable_Generic>()) {}
    stored_function(I_Callable_Generic callable, bool is_independent) noexcept
        : function(std::move(callable)), independent(is_independent) {}

    explicit operator bool() const noexcept { return static_cast<bool>(function); }

    I_Callable_Generic function;
    bool independent = false;
};

/// A method or a property as a class has it.
template <class Value>
struct class_member {
    Value value;
    object_value_class* definer = nullptr;  ///< The class itself or an ancestor.
    bool is_final = false;
};

enum accessor_role : uint8_t { kGetter, kSetter };

/// A property's accessors as they were when it entered the class.
class property_accessors {
public:
    explicit property_accessors(Property const& property);

    stored_function operator[](accessor_role role) const noexcept { return {functions_[role], independent_[role]}; }

private:
    I_Callable_Generic functions_[2];
    bool independent_[2];
};

/// For a function that stays for ever: threads that call it need not share its counts.
void stop_counting(I_Callable_Generic const& function) noexcept;

using method_table = member_table<meta_method_untyped, class_member<I_Callable_Generic>>;
using property_table = member_table<meta_property_untyped, class_member<Property>>;
using callable_list = std::vector<I_Callable_Generic>;

/// A generic from whose instantiations those of another generic derive.
struct generic_parent {
    Class_Generic generic;
    Option<I_Callable_Generic> map_arguments;  ///< Makes the parent's type arguments; None passes them on.
};

/// A class's members, own and inherited, in the order of declaration. A published snapshot never changes and lives
/// as long as its class, so it is read without a lock. An instantiation shares its generic's.
struct class_members {
    /// Fills the derived tables. Called last before publishing.
    void build_caches();

    /// For a class that stays for ever, as they do then.
    void stop_counting_functions() const noexcept;

    /// The implementation of the well-known method in that slot, or null.
    I_Callable_Generic const* method_in_slot(int slot) const noexcept {
        uint32_t const position = method_slots_[slot];
        return position ? &methods.at_position(position).value : nullptr;
    }

    /// Null for a name that is not in `properties`.
    property_accessors const* accessors_of(meta_property_untyped name) const noexcept {
        uint32_t const position = properties.position_of(name);
        return position ? &accessors_[position - 1] : nullptr;
    }

    Any doc;  ///< A String or nothing.

    method_table methods;
    method_table abstract_methods;
    property_table properties;  ///< As defined; `object_value_class::properties` has the later changes too.
    property_table abstract_properties;

    std::vector<field_info> fields;  ///< In slot order.
    member_table<meta_field_untyped, uint32_t> field_indices;

    // The class's own come first, then its parents'.
    callable_list finalizers;
    callable_list post_initializers;
    callable_list validators;
    callable_list watchers;

    Any type_mask_function;  ///< Makes the Type of the class or of an instantiation of it.
    std::vector<generic_parent> generic_parents;
    std::vector<Type> parameter_defaults;
    std::vector<String> parameter_names;

    int32_t items_slot = -1;         ///< Derived: the slot of the field that `holds_items`.
    bool intercepts_fields = false;  ///< Derived: `__fieldValue__` or `__setFieldValue__` stands before the slots.

private:
    void cache_methods();
    void cache_fields();
    void collect_getters();

    std::array<uint32_t, std::size(kMethodSlots)> method_slots_{};  // Positions in `methods`, from 1; 0 for none.
    std::vector<property_accessors> accessors_;                     // In the order of `properties`.
};

}  // namespace quor::internal
