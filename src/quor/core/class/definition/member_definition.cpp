#include "quor/core/class/definition/member_definition.h"

#include <algorithm>
#include <string>

#include "quor/builtins/objects/identity.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor::internal {
namespace {

template <member_kind Kind>
struct member_policy;

template <>
struct member_policy<member_kind::method> {
    static constexpr char const* kNoun = "method";
    static constexpr char const* kCapitalNoun = "Method";
    static constexpr char const* kDeleteEntry = "methods_delete";
    static constexpr char const* kNothingToDelete = "[methods_delete] [{}] The method not found: {}.";

    static constexpr auto kImplemented = &class_members::methods;
    static constexpr auto kAbstract = &class_members::abstract_methods;

    static method_table const& implemented(object_value_class const& cls) { return cls.members().methods; }

    static Any find(object_value_class const& cls, meta_method_untyped name) {
        I_Callable_Generic const* method = cls.find_method(name);
        return method ? Any(*method) : Any();
    }
    static object_value_class* definer(object_value_class const& cls, meta_method_untyped name) {
        return cls.defining_class_of_method(name);
    }

    static bool are_equal(Any const& a, Any const& b) { return is_same(a, b); }
    static constexpr auto update_child = update_child_method;

    static Option<Error> check_overridable(class_info const& definition, meta_method_untyped name,
                                           I_Callable_Generic const& child, I_Callable_Generic const& parent) {
        auto const* native = parent.object_if<object_value_callable>();
        if (native && native->is_method_pointer())
            return definition.error(
                "[{}] It's too dangerous to override method created from pointer to a C++ method: {}.", name.name());
        if (child.isIndependent() != parent.isIndependent() && name != Any::$__init__ &&
            !is_function_with_variadic_args(child) && !is_function_with_variadic_args(parent))
            return definition.error("[{}] Independent method must not override regular and vise versa: {}.",
                                    name.name());
        return {};
    }

    static bool is_function_with_variadic_args(I_Callable_Generic const& function) {
        auto const* native = function.object_if<object_value_callable>();
        return (native && native->is_value()) || function.parameterCount() < 0;
    }
};

template <>
struct member_policy<member_kind::property> {
    static constexpr char const* kNoun = "property";
    static constexpr char const* kCapitalNoun = "Property";
    static constexpr char const* kDeleteEntry = "properties_delete";
    static constexpr char const* kNothingToDelete =
        "[{}] The property marked as 'deleted' but not presents into parent classes: {}.";

    static constexpr auto kImplemented = &class_members::properties;
    static constexpr auto kAbstract = &class_members::abstract_properties;

    static property_table implemented(object_value_class const& cls) { return cls.properties(); }

    static Any find(object_value_class const& cls, meta_property_untyped name) { return cls.find_property(name); }
    static object_value_class* definer(object_value_class const& cls, meta_property_untyped name) {
        return cls.defining_class_of_property(name);
    }

    static bool are_equal(Any const& a, Any const& b) { return compare_objects_value(a, b) == 0; }
    static constexpr auto update_child = update_child_property;

    static Option<Error> check_overridable(class_info const&, meta_property_untyped, Property const&, Property const&) {
        return {};
    }
};

/// The class's member of that name, implemented or else abstract; empty when it has none.
template <member_kind Kind>
Any find_declared(object_value_class const& cls, member_name<Kind> name) {
    if (Any implemented = member_policy<Kind>::find(cls, name)) return implemented;
    auto const* abstract = (cls.members().*member_policy<Kind>::kAbstract).find(name);
    return abstract ? Any(abstract->value) : Any();
}

void append_listed(std::string& list, String const& item) {
    if (!list.empty()) list += ", ";
    list += item.viewUtf8();
}

String names_of(std::span<Class_Generic const> classes) {
    std::string names;
    for (Class_Generic const& cls : classes) append_listed(names, class_object(cls).name());
    return names;
}

}  // namespace

template <member_kind Kind, class Value>
void member_definition<Kind, Value>::reserve(size_t count) {
    own.reserve(own.size() + count);
    all.reserve(all.size() + count);
}

template <member_kind Kind, class Value>
void member_definition<Kind, Value>::declare(name_type name, Value const& value) {
    if (own.insert(name, value)) all.insert(name, {value});
}

template <member_kind Kind, class Value>
void member_definition<Kind, Value>::declare_abstract(name_type name, Value const& value) {
    if (own_abstract.insert(name, value)) abstract.insert(name, {value});
}

template <member_kind Kind, class Value>
Option<Error> member_definition<Kind, Value>::collect_all() {
    for (Class_Generic const& parent : definition_.parents) {
        auto const& inherited = member_policy<Kind>::implemented(class_object(parent));
        all.reserve(all.size() + inherited.size());
        for (auto const& [name, member] : inherited)
            if (Option<Error> error = inherit(name, member, class_object(parent))) return error;
    }
    return {};
}

template <member_kind Kind, class Value>
Option<Error> member_definition<Kind, Value>::inherit(name_type name, class_member<Value> const& member,
                                                      object_value_class const& parent) {
    using policy = member_policy<Kind>;
    class_member<Value>* const present = all.find(name);
    if (present) present->is_final |= member.is_final;

    bool const redefined = own.contains(name) || own_abstract.contains(name);
    if (redefined || deleted.contains(name)) {
        if (!member.is_final) return {};
        return definition_.conflict("[{}] Method '{}' is finalized in parent class '{}' and can not be {}.",
                                    name.name(), parent.name(), redefined ? "overridden" : "deleted");
    }
    if (!member.definer)
        return definition_.conflict("[{}] Unable to get original parent of {} '{}'.", policy::kNoun, name.name());

    if (!present) {
        all.insert(name, member);
    } else if (member.definer->is_ancestor(present->definer)) {
        *present = {member.value, member.definer, present->is_final};
    } else if (!present->definer->is_or_derives_from(*member.definer) &&
               !policy::are_equal(present->value, member.value)) {
        return definition_.conflict("[{}] {} '{}' found in two parents - {} and {}, but not overridden.",
                                    policy::kCapitalNoun, name.name(), present->definer->name(),
                                    member.definer->name());
    }
    return {};
}

template <member_kind Kind, class Value>
void member_definition<Kind, Value>::collect_all_abstract() {
    for (Class_Generic const& parent : definition_.parents) {
        for (auto const& [name, member] : class_object(parent).members().*member_policy<Kind>::kAbstract) {
            if (deleted.contains(name) || all.contains(name) || abstract.insert(name, member)) continue;

            // Declaring an abstract member again does not change who introduced it.
            object_value_class*& definer = abstract.find(name)->definer;
            if (!definer) definer = member.definer;
        }
    }
}

template <member_kind Kind, class Value>
bool member_definition<Kind, Value>::follow_parent(class_members& members, class_members const& before) {
    using policy = member_policy<Kind>;
    table& held = members.*policy::kImplemented;
    table& unimplemented = members.*policy::kAbstract;
    Class_Generic const& parent = definition_.parents.front();

    // What the parent had all along, the class has deleted or made abstract again.
    for (auto const& [name, member] : before.*policy::kImplemented)
        if (!held.contains(name)) deleted.insert(name, parent);
    for (auto const& [name, member] : before.*policy::kAbstract)
        if (!held.contains(name) && !unimplemented.contains(name)) deleted.insert(name, parent);

    all = held;
    for (auto const& [name, member] : policy::implemented(class_object(parent)))
        if (class_member<Value>* present = all.find(name); present && present->definer == member.definer)
            *present = member;
    (void)collect_all();
    for (auto const& [name, member] : unimplemented)
        if (!all.contains(name)) abstract.insert(name, member);

    auto const value_of = [](auto const& entry) { return entry.second.value.get(); };
    bool const changed = !std::ranges::equal(all, held, {}, value_of, value_of);
    held = std::move(all);
    unimplemented = std::move(abstract);
    return changed;
}

template <member_kind Kind, class Value>
small_vector<Class_Generic, 6> member_definition<Kind, Value>::find_override_targets(name_type name) const {
    small_vector<Class_Generic, 6> targets;
    auto const add = [&](Class_Generic const& cls) {
        if (!contains_object(targets, cls)) targets.push_back(cls);
    };
    for (Class_Generic const& parent : definition_.parents) {
        object_value_class const* definer = member_policy<Kind>::definer(class_object(parent), name);
        if (!definer) continue;
        add(definer->handle());
        add(parent);
        for (Class_Generic const& ancestor : class_object(parent).ancestors())
            if (class_object(ancestor).is_ancestor(definer)) add(ancestor);
    }
    return targets;
}

template <member_kind Kind, class Value>
object_value_class const* member_definition<Kind, Value>::first_parent_with(name_type name) const {
    for (Class_Generic const& parent : definition_.parents)
        if (find_declared(class_object(parent), name)) return &class_object(parent);
    return nullptr;
}

template <member_kind Kind, class Value>
Option<Error> member_definition<Kind, Value>::check_delete() const {
    using policy = member_policy<Kind>;
    for (auto const& [name, named_parent] : deleted) {
        object_value_class const& parent = class_object(named_parent);
        if (!definition_.derives_from(parent) || !find_declared(parent, name))
            return definition_.error(policy::kNothingToDelete, name.name());

        if (auto const targets = find_override_targets(name); !contains_object(targets, named_parent)) {
            return definition_.error(
                "[defclass] [{1}] [{0}] The {2} '{3}' marked as child method of '{4}', but really is child {2} of: "
                "{5}.",
                policy::kDeleteEntry, policy::kNoun, name.name(), parent.name(), names_of(targets));
        }
    }
    return {};
}

template <member_kind Kind, class Value>
Option<Error> member_definition<Kind, Value>::check_redeclared(name_type name,
                                                               Class_Generic const& named_parent) const {
    using policy = member_policy<Kind>;
    object_value_class const& parent = class_object(named_parent);
    auto const overridden = as_handle<Value>(definition_.derives_from(parent) ? find_declared(parent, name) : Any());
    if (!overridden)
        return definition_.error("[{}] The {} marked as 'overridden' but not override: {}.", policy::kNoun,
                                 name.name());

    Value const& child = *own.find(name);
    if (Option<Error> error = policy::check_overridable(definition_, name, child, overridden)) return error;
    policy::update_child(child, overridden);

    auto const targets = find_override_targets(name);
    if (contains_object(targets, named_parent)) return {};
    return definition_.error(
        targets.empty()
            ? "[defclass] [{0}] The {1} '{2}' marked as overridden from '{3}', but really defined in the class itself."
            : "[defclass] [{0}] The {1} '{2}' marked as overridden from '{3}', but really overrides {1} from: {4}.",
        policy::kNoun, name.name(), parent.name(), names_of(targets));
}

template <member_kind Kind, class Value>
Option<Error> member_definition<Kind, Value>::check_override() const {
    using policy = member_policy<Kind>;
    for (auto const& [name, named_parent] : redeclared)
        if (Option<Error> error = check_redeclared(name, named_parent)) return error;

    for (auto const& [name, member] : own) {
        if (object_value_class const* parent = redeclared.contains(name) ? nullptr : first_parent_with(name))
            return definition_.error("[{}] The {} not marked as 'overridden': {}.{}.", policy::kNoun, parent->name(),
                                     name.name());
    }

    for (auto const& [name, member] : own_abstract)
        if (object_value_class const* parent = first_parent_with(name))
            policy::update_child(member, as_handle<Value>(find_declared(*parent, name)));
    return {};
}

template <member_kind Kind, class Value>
String member_definition<Kind, Value>::list_unimplemented() const {
    std::string list;
    for (auto const& [name, member] : abstract)
        append_listed(list, member.definer ? "{}.{}"_string.arg(member.definer->name(), name.name()) : name.name());
    return list;
}

template <member_kind Kind, class Value>
void member_definition<Kind, Value>::assign_definer(object_value_class& cls) {
    for (auto const& [name, member] : own) all.find(name)->definer = &cls;
    for (auto const& [name, member] : own_abstract)
        if (object_value_class*& definer = abstract.find(name)->definer; !definer) definer = &cls;
}

template class member_definition<member_kind::method, I_Callable_Generic>;
template class member_definition<member_kind::property, Property>;

}  // namespace quor::internal
