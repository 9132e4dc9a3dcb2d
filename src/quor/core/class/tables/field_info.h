#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "quor/core/text/String.h"

namespace quor::internal {

using annotation_list = std::vector<std::pair<String, Any>>;

/// The Type that a Type, a type text or a callable yielding one stands for; empty when there is none.
Option<Type> resolve_declared_type(Any const& declared);

/// The type of one field in one class, which is resolved on first need. Any thread may use it.
class field_type_cell {
public:
    /// The type arguments of `instantiation`, which outlives the cell, replace type variables. It may be null.
    field_type_cell(Any declared, object_value_class const* instantiation) noexcept
        : declared_(std::move(declared)), instantiation_(instantiation) {}
    field_type_cell(field_type_cell&& other) noexcept
        : declared_(std::move(other.declared_)), instantiation_(other.instantiation_) {}

    /// None for an untyped field. What fails to resolve is tried again the next time.
    Option<Type> resolve() const;

private:
    mutable std::atomic<object_value const*> lasting_{nullptr};  // The resolved Type, if it lives for ever.
    mutable spin_lock lock_;
    mutable Any declared_;                             // The Type, once it is resolved.
    mutable object_value_class const* instantiation_;  // Null by then.
};

/// One field of a class.
struct field_info {
    explicit field_info(meta_field_untyped field) noexcept : name(field) {}

    meta_field_untyped name;
    object_value_class* definer = nullptr;
    Option<String> doc;
    annotation_list annotations;

    Any declared_type;  ///< A Type, a type text, a callable that yields the Type, or nothing.

    Any initial_value;
    Any initializer;

    std::optional<int64_t> fixed_index;
    bool holds_items = false;  ///< An instance tells its watchers of the changes of the container in this field.
    bool is_indexed = false;
    bool is_local = false;
    bool is_persistent = false;
    bool is_versioned = false;

    /// The members that read the field directly, and so change with it.
    std::vector<meta_method_untyped> getter_methods;
    std::vector<meta_property_untyped> getter_properties;
};

}  // namespace quor::internal
