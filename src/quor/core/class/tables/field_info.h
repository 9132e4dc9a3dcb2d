#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "quor/core/text/String.h"

namespace quor::internal {

using annotation_list = std::vector<std::pair<String, Any>>;

/// The Type that a Type, a type text or a callable yielding one stands for; empty when there is none.
Option<Type> resolve_declared_type(Any const& declared);

/// A declared type in the form it was given, until it is first resolved. Any thread may use it.
class declared_type_cell {
public:
    enum class on_failure : bool { keep, forget };

    declared_type_cell() = default;
    explicit declared_type_cell(Any declared) noexcept : declared_(std::move(declared)) {}
    declared_type_cell(declared_type_cell const& other) noexcept : declared_(other.stored()) {}
    declared_type_cell& operator=(declared_type_cell const& other) noexcept;

    /// A Type, a type text, a callable that yields the Type, or nothing.
    Any stored() const noexcept;
    Option<Type> resolve(on_failure policy) const;

private:
    void store(Any declared) const noexcept;

    mutable spin_lock lock_;
    mutable Any declared_;
};

/// One field of a class.
struct field_info {
    explicit field_info(meta_field_untyped field) noexcept : name(field) {}

    /// The declared type, resolved. One that fails to resolve is forgotten.
    Option<Type> type() const;

    meta_field_untyped name;
    object_value_class* definer = nullptr;
    Option<String> doc;
    annotation_list annotations;

    declared_type_cell declared_type;
    declared_type_cell checked_type;  ///< The copy that assignments use, which survives a failure to resolve it.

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
