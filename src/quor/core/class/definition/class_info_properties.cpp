#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/members/accessors.h"
#include "quor/core/class/builders/property_builder.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/display.h"

namespace quor::internal {
namespace {

constexpr char const* kEmptyName = "[{}::properties] Expected non-empty name of a property.";

/// An item of a property entry, in whichever form. Both members are empty for an item of no known form.
struct property_item {
    enum class form { unknown, text, pair, value };

    explicit property_item(Any const& item) {
        if (Property const value = Property::cast(item)) {
            shape = form::value;
            name = name_of(value);
            property = value;
        } else if (String const text = String::cast(item)) {
            shape = form::text;
            name = text;
        } else if (auto const pair = named_pair(item)) {
            shape = form::pair;
            name = pair->first;
            property = Property::cast(pair->second);
        }
    }

    bool is_text() const noexcept { return shape == form::text; }
    bool is_complete_pair() const noexcept { return shape == form::pair && property; }

    /// A bare name stands for a property without accessors of its own.
    Property declared() const { return is_text() ? property_builder(name).build() : property; }

    form shape = form::unknown;
    String name;
    Property property = empty_handle<Property>();
};

/// The copy shares the original's annotations.
Property copy_described_like(Property const& original, Property const& model) {
    Property copy = original.clone();
    if (!model) return copy;
    if (String const doc = model.doc(); !doc.isEmpty()) copy.setDoc(doc);
    if (model.importanceLevel() != kImportanceDefault) copy.setImportanceLevel(model.importanceLevel());
    return copy;
}

}  // namespace

void class_info::declare_property(meta_property_untyped property, Property const& value, Any const& overridden) {
    properties.declare(property, value);
    if (overridden) properties.redeclared.insert(property, as_handle<Class_Generic>(overridden));
}

Option<Error> class_info::read_properties(arguments items) {
    for (Any const& item : items) {
        property_item const entry(item);
        if (entry.shape != property_item::form::unknown && entry.name.isEmpty()) return error(kEmptyName);
        Property const property = entry.declared();
        if (!property) return error("[{}::properties] Invalid entry: {}.", item);
        declare_property(entry.name, property, {});
    }
    return {};
}

Option<Error> class_info::read_properties_abstract(arguments items) {
    for (Any const& item : items) {
        property_item const entry(item);
        if (!entry.property) return error("[{}::properties_abstract] Invalid entry.");
        if (entry.name.isEmpty()) return error("[{}::properties_abstract] Expected non-anonymous property.");
        properties.declare_abstract(entry.name, entry.property);
    }
    return {};
}

Option<Error> class_info::read_properties_delete(arguments items) {
    static constexpr char const* kInvalid = "[{}::properties_delete] Invalid entry.";
    return read_by_parent(items, kInvalid, [this](Class_Generic const& parent, Any const& item) -> Option<Error> {
        property_item const entry(item);
        if (!entry.is_text() && entry.shape != property_item::form::pair) return error(kInvalid);
        properties.deleted.insert(entry.name, parent);
        return {};
    });
}

Option<Error> class_info::read_properties_inherit(arguments items) {
    auto const read_one = [this](Class_Generic const& parent, Any const& item) -> Option<Error> {
        property_item const entry(item);
        if (!entry.is_text() && !entry.is_complete_pair())
            return error("[{}::properties_inherit] Expected property but found: {}.", display(item));
        if (entry.is_text() && entry.name.isEmpty())
            return error("[{}::properties_inherit] Expected non-empty name of a property.");

        Property const inherited = class_object(parent).find_property(entry.name);
        if (!inherited)
            return error("[{}::properties_inherit] Property '{}' not found in parent class '{}'.", entry.name,
                         class_object(parent).name());
        declare_property(entry.name, copy_described_like(inherited, entry.property), parent);
        return {};
    };
    return read_by_parent(items, "[{}::properties_inherit] Invalid entry.", read_one);
}

Option<Error> class_info::read_properties_override(arguments items) {
    auto const read_one = [this](Class_Generic const& parent, Any const& item) -> Option<Error> {
        property_item const entry(item);
        if (!entry.is_text() && !entry.is_complete_pair())
            return error("[{}::properties_override] Expected property but found: {}.", display(item));
        if (entry.is_text() && entry.name.isEmpty()) return error(kEmptyName);
        declare_property(entry.name, entry.declared(), parent);
        return {};
    };
    return read_by_parent(items, "[{}::properties_override] Invalid entry.", read_one);
}

Option<Error> class_info::collect_all_class_properties() {
    auto const own = class_properties;
    for (Class_Generic const& handle : parents) {
        object_value_class const& parent = class_object(handle);
        if (!parent.has_dynamic_properties()) continue;

        for (auto const& [key, value] :
             parent.dynamic_properties().object<object_value_hash_map>().copy_pairs_unsafe()) {
            meta_property_untyped const property = as_handle<String>(key);
            if (own.contains(property) || !parent.find_property(property)) continue;
            if (class_properties.insert(property, as_handle<Property>(value))) continue;
            if (!is_unchecked && compare_objects_value(*class_properties.find(property), value) != 0)
                return error("[{}] Class property '{}' found in some parents but not overridden.", key);
        }
    }
    return {};
}

bool class_info::is_valid_getter(I_Callable_Generic const& getter) const {
    if (!getter) return false;
    if (!getter.is(object_kind::class_)) {
        int32_t const count = getter.parameterCount();
        if (count >= 0 && count != (getter.isIndependent() ? 0 : 1)) return false;
    }
    if (auto const field = field_read_by(getter)) return members_.field_indices.contains(*field);
    auto const method = method_read_by(getter);
    return !method || methods.all.contains(*method) || methods.abstract.contains(*method);
}

bool class_info::is_valid_setter(I_Callable_Generic const& setter) const {
    if (!setter) return true;
    int32_t const count = setter.parameterCount();
    auto const field = field_written_by(setter);
    return count != 0 && count <= 2 && (!field || members_.field_indices.contains(*field));
}

Option<Error> class_info::check_properties() const {
    for (auto const& [key, property] : properties.own) {
        if (!is_valid_getter(property.getter())) return error("[{}] The property has invalid getter: {}.", key.name());
        if (!is_valid_setter(as_handle<I_Callable_Generic>(property.setter())))
            return error("[{}] The property has invalid setter: {}.", key.name());
    }
    return {};
}

}  // namespace quor::internal
