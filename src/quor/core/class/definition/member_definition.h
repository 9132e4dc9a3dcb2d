#pragma once

#include "quor/core/class/tables/class_state.h"
#include "quor/core/error/Error.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

class class_info;

/// The methods, or the properties, of a class being defined, with the rules by which they are inherited, deleted and
/// overridden. The two kinds differ only at the points that `member_policy` names.
template <member_kind Kind, class Value>
class member_definition {
public:
    using name_type = member_name<Kind>;
    using table = member_table<name_type, class_member<Value>>;

    explicit member_definition(class_info const& definition) noexcept : definition_(definition) {}

    /// Makes room for that many declarations.
    void reserve(size_t count);

    /// The first declaration of a name wins.
    void declare(name_type name, Value const& value);
    void declare_abstract(name_type name, Value const& value);

    /// Adds what the parents have and the definition leaves alone.
    Option<Error> collect_all();
    void collect_all_abstract();

    /// Has `members`, those of an existing class, follow the definition's one parent, which an extension has changed
    /// and which had `before`. Returns whether they changed. The definition is unchecked.
    bool follow_parent(class_members& members, class_members const& before);

    Option<Error> check_delete() const;

    /// Also completes each overriding member from the one it overrides.
    Option<Error> check_override() const;

    /// "Shape.area, Shape.perimeter"
    String list_unimplemented() const;

    /// Makes `cls` the definer of every member that has none.
    void assign_definer(object_value_class& cls);

    member_table<name_type, Value> own;
    member_table<name_type, Value> own_abstract;

    // The parent that the entry named.
    member_table<name_type, Class_Generic> deleted;
    member_table<name_type, Class_Generic> redeclared;

    table all;
    table abstract;

private:
    Option<Error> inherit(name_type name, class_member<Value> const& member, object_value_class const& parent);
    Option<Error> check_redeclared(name_type name, Class_Generic const& named_parent) const;

    /// The classes along which the member is inherited: from a parent down to its definer.
    small_vector<Class_Generic, 6> find_override_targets(name_type name) const;

    /// The first parent that has the member, abstract or not; else null.
    object_value_class const* first_parent_with(name_type name) const;

    class_info const& definition_;
};

using method_definition = member_definition<member_kind::method, I_Callable_Generic>;
using property_definition = member_definition<member_kind::property, Property>;

/// An overriding method takes the signature, defaults, documentation and importance that it does not have itself.
void update_child_method(I_Callable_Generic const& child, I_Callable_Generic const& parent);

/// An overriding property takes the documentation and importance that it does not have itself.
void update_child_property(Property const& child, Property const& parent);

}  // namespace quor::internal
