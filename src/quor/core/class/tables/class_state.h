#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "quor/core/class/tables/class_members.h"

namespace quor::internal {

class enum_table;

using class_list = std::vector<Class_Generic>;

/// Whether that very class is among them.
bool contains_object(std::span<Class_Generic const> classes, Any const& cls) noexcept;

/// Computes the first value of a slot for each new instance.
struct field_initializer {
    uint32_t index;
    I_Callable_Generic initializer;
    bool independent;  ///< It is called without the instance.

    /// When no declaration gave the initialiser: the field's class, of which it makes an instance.
    object_value_class const* implied_by = nullptr;
};

/// How the slots of a new instance are filled: first the values, then the initialisers in order.
struct fields_initialization {
    std::vector<Any> initial_values;  ///< One for each slot.
    std::vector<field_initializer> initializers;
};

/// Holds a value that is computed on first need and published once. A copy starts empty.
template <class T>
class computed_cache {
public:
    computed_cache() = default;
    computed_cache(computed_cache const&) noexcept {}
    ~computed_cache() { delete value_.load(std::memory_order_relaxed); }

    /// Threads may compute it at the same time; the first one to end is heard.
    template <class Compute>
    T const& get(Compute const& compute) const {
        T const* value = value_.load(std::memory_order_acquire);
        if (value) [[likely]]
            return *value;
        auto fresh = std::make_unique<T const>(compute());
        return value_.compare_exchange_strong(value, fresh.get(), std::memory_order_acq_rel) ? *fresh.release()
                                                                                             : *value;
    }

private:
    mutable std::atomic<T const*> value_{nullptr};
};

/// The getter of a well-known property; empty when it must be found by name.
struct cached_getter {
    I_Callable_Generic function = empty_handle<I_Callable_Generic>();
};

/// Where a class's values come from. It is set piece by piece after the definition, and so is published by itself.
struct class_values {
    Any default_value = {};
    Any factory = {};
    std::shared_ptr<enum_table const> enum_values = {};
};

/// Everything else about one class that a definition, an extension or a validator can change. Like `class_members` it
/// is immutable once published, so undoing a change is publishing the previous state again.
struct class_state {
    /// Appends the class unless it is an ancestor already. Returns whether it did.
    bool add_ancestor(Class_Generic const& ancestor);

    /// Makes it a parent and an ancestor, and takes its bits.
    void add_parent(Class_Generic const& parent);

    class_members const* members;
    bool shares_members = false;  ///< They are the generic's.

    uint64_t builtin_mask = 0;
    uint32_t field_count = 0;
    int32_t parameter_count = 0;
    int32_t importance = -1;
    bool finalized = false;

    class_list parents = {};
    class_list ancestors = {};
    std::vector<object_value const*> ancestor_set = {};  ///< Also the generic of each that is an instantiation.
    class_list parents_by_validators = {};

    std::array<cached_getter, std::size(kPropertySlots)> property_slots = {};

    /// Those given by validators and by generic parents.
    std::vector<field_initializer> field_initializers = {};
    computed_cache<std::vector<field_type_cell>> field_types = {};
    computed_cache<fields_initialization> initialization = {};
};

}  // namespace quor::internal
