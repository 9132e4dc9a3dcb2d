/*
 * Turns a definition list into the fields of a `class_info` record. The leading item fixes the
 * name, or the class to extend; after that `read_items` sends the remaining items through
 * `read_item`, which takes a text as documentation and passes a list on to `read_entry`. There the
 * kind at the front of the list picks a reader from a table, and the reader gets the arguments
 * behind it. Readers share nothing but the record, and an empty `Option` means success. The first
 * Error ends the reading and leaves the record partly filled. The leading item has to be read
 * first, because later readers depend on `extended_class` and `parents`.
 */
#include "quor/core/class/definition/definition_reader.h"

#include <algorithm>
#include <limits>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/I_Enum.h"
#include "quor/builtins/enums/I_StringEnum.h"
#include "quor/builtins/iteration/collect_vector.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/class/builders/method_builder.h"
#include "quor/core/class/builders/property_builder.h"
#include "quor/core/class/conversion.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/display.h"
#include "quor/core/module/Module.h"
#include "quor/core/module/modules.h"
#include "quor/core/object/example_list.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {
namespace {

/// The items of an entry after its kind.
using arguments = std::span<Any const>;

// An entry without arguments yields an empty `Any`, so readers can cast the result without
// checking the size first.
Any first_item(arguments items) { return items.empty() ? Any() : items.front(); }

// Says what happens to a callable that the hook list already holds: `kept` appends it again,
// `dropped` leaves the list as it is.
enum class repeats : bool { dropped, kept };

/// Appends the entry's callable. False when it has none.
bool add_hook(callable_list& hooks, arguments items, repeats policy) {
    // Just the first argument is looked at; further ones are ignored.
    auto const hook = I_Callable_Generic::cast(first_item(items));
    // Repeats are found by object identity, so two separate callables that do the same work both
    // stay.
    if (hook && (policy == repeats::kept || std::ranges::find(hooks, hook.get(), &Any::get) == hooks.end()))
        hooks.push_back(hook);
    // A dropped repeat still counts as success, so declaring the same hook twice is no error.
    return static_cast<bool>(hook);
}

/// Follows the parents themselves: an instantiation's list of ancestors can lag behind an extension of one of them.
bool leads_to(Class_Generic const& start, object_value_class const& ancestor) {
    // The vector is both the queue of classes to visit and the set of those already seen. Since a
    // class is added once at most, shared ancestors are walked once and the loop ends. It runs by
    // index because `push_back` can move the elements.
    class_list reached{start};
    for (size_t i = 0; i < reached.size(); ++i) {
        for (Class_Generic const& parent : class_object(reached[i]).parents())
            if (!contains_object(reached, parent)) reached.push_back(parent);
    }
    // `start` is in the list from the beginning, so a class also leads to itself.
    return contains_object(reached, ancestor.handle());
}

// Splits a name such as `Map<K, V>` into the plain name and its parameter names. It relies on
// `declares_parameters` having found a '<'.
Option<Error> read_generic_name(class_info& definition) {
    // This handle keeps the characters alive for `text`, which is still read when
    // `definition.name` is assigned below.
    String const full_name = definition.name;
    std::string_view const text = full_name.viewUtf8();
    if (!text.ends_with('>')) return Error("Expected '>' at the end of name of a generic."_string);

    std::vector<String>& names = definition.members.parameter_names;
    size_t const opening = text.find('<');
    // With `Map<K, V>` the size is 9 and `opening` is 3. The first round takes 4 to 5, "K"; the
    // second takes 6 to 8, " V", which is trimmed to "V"; then `start` is 9 and the loop stops.
    for (size_t start = opening + 1; start < text.size();) {
        // Without a further comma, `find` gives `npos` and the minimum falls back to the closing
        // '>'.
        size_t const end = std::min(text.find(',', start), text.size() - 1);
        names.push_back(String(text.substr(start, end - start)).trimmed());
        // Covers `Box<>` and also `Box<T,>`, where the last round starts right at the '>' and cuts
        // out nothing.
        if (names.back().isEmpty()) return Error("Empty generic's parameter name."_string);
        start = end + 1;
    }
    // A lone `...` leaves no names and is recorded as a count of -1. The loop refuses empty names,
    // so an empty list here can't come from anything else.
    if (names.size() == 1 && names.front() == "...") names.clear();
    definition.parameters_count = names.empty() ? -1 : static_cast<int32_t>(names.size());

    definition.name = text.substr(0, opening);
    // Reached by a name like `<T>`, which has parameters but nothing before them.
    if (definition.name.isEmpty()) return Error("Expected non-empty generic's name."_string);
    return {};
}

// The presence of the entry is enough; its arguments are not looked at.
Option<Error> read_abstract(class_info& definition, arguments) {
    definition.is_abstract = true;
    return {};
}

Option<Error> read_finalized(class_info& definition, arguments) {
    definition.is_finalized = true;
    return {};
}

// A later documentation entry replaces an earlier one. The text is stored untrimmed, unlike a bare
// text in `read_item`.
Option<Error> read_doc(class_info& definition, arguments items) {
    String const text = String::cast(first_item(items));
    if (!text) return definition.error("[{}::doc] Expected string in a documentation's entry.");
    definition.members.doc = text.toString();
    return {};
}

// Arguments alternate between key and value.
Option<Error> read_annotation(class_info& definition, arguments items) {
    for (size_t i = 0; i < items.size(); i += 2) {
        String const key = items[i].asOr<String>();
        if (key.isEmpty()) return definition.error("[{}::annotations] Expected non-empty name of a property.");
        // A last key without a value gets an empty `Any`: with three items, `i` is 2 and
        // `subspan(3)` is empty but still valid.
        Any const value = first_item(items.subspan(i + 1));
        // An Error given as a value fails the definition with that same Error instead of being
        // stored.
        if (is_error_result(value)) return as_handle<Error>(value);
        // The search covers the whole record, so a key repeated in a separate annotation entry is
        // refused too.
        if (std::ranges::any_of(definition.annotations, [&](auto const& declared) { return declared.first == key; }))
            return definition.error("[{}::annotation] Duplicated annotation: {}.", key);
        definition.annotations.emplace_back(key, value);
    }
    return {};
}

// Defaults from several entries add up in the order in which they are read.
Option<Error> read_default_parameters(class_info& definition, arguments items) {
    for (Any const& item : items) {
        // The converted type is appended before it is tested. On failure the empty element stays
        // in the record, which is acceptable because the error ends the reading.
        definition.members.parameter_defaults.push_back(as_type_argument(item));
        if (!definition.members.parameter_defaults.back())
            return definition.error("[{}::default_parameters] Expected list of types.");
    }
    return {};
}

Option<Error> read_example(class_info& definition, arguments items) {
    if (items.size() != 2 || !String::cast(items[0]) || !String::cast(items[1]))
        return definition.error("[{}::example] Invalid entry.");
    example_list::assign(definition.examples, String::cast(items[0]), String::cast(items[1]));
    return {};
}

// Appends to `parents`, keeping the order in which the classes are listed.
Option<Error> read_extends(class_info& definition, arguments items) {
    for (Any const& item : items) {
        auto const parent = Class_Generic::cast(item);
        if (!parent) return definition.error("[{}::extends] Expected list of classes.");
        object_value_class const& cls = class_object(parent);
        // For an extension `parents` already holds the extended class, so naming that class as its
        // own parent is refused here as a duplicate.
        if (contains_object(definition.parents, parent))
            return definition.error("[{}::extends] Duplicated parent class: {}.", cls.name());
        // Guards against a cycle. If B derives from A, extending A with parent B would make A its
        // own ancestor. A new class can't have descendants yet, so the test is needed for
        // extensions alone.
        if (definition.extended_class && leads_to(parent, *definition.extended_class))
            return definition.error("[{}::extends] Unable to use a descendant as parent: {}.", cls.name());
        definition.parents.push_back(parent);
    }
    return {};
}

Option<Error> read_importance(class_info& definition, arguments items) {
    using limits = std::numeric_limits<int32_t>;
    Integer const level = Integer::cast(first_item(items));
    // The range is checked before the narrowing cast below; 2147483648 is refused here, where the
    // cast alone would turn it into a different number.
    if (!level || compare_objects_value(level, limits::min()) < 0 || compare_objects_value(level, limits::max()) > 0)
        return definition.error("[{}::importance] Expected integer value.");
    definition.importance = static_cast<int32_t>(level.value());
    return {};
}

// Takes a generic class and, optionally, a callable that goes with it as the mapping.
Option<Error> read_instantiates(class_info& definition, arguments items) {
    auto const generic = Class_Generic::cast(first_item(items));
    I_Callable_Generic const mapping =
        items.size() > 1 ? I_Callable<List<Type>>::cast(items[1]) : empty_handle<I_Callable<List<Type>>>();
    // A parameter count of 0 marks a class that is not generic, while -1 passes. A missing second
    // item leaves the mapping empty, but one that is present and of the wrong type is an error.
    if (!generic || class_object(generic).parameter_count() == 0 || (items.size() > 1 && !mapping))
        return definition.error("[{}::instantiates] Invalid entry.");
    definition.declare_generic_parent({generic, mapping});
    return {};
}

// Items may mix module paths and `Module` objects.
Option<Error> read_module(class_info& definition, arguments items) {
    for (Any const& item : items) {
        if (String const path = String::cast(item)) {
            // An empty path is skipped rather than reported.
            if (path.isEmpty()) continue;
            Result<Module> const module = get_module(path);
            // The lookup's own Error is passed on unchanged, without the class name that
            // `definition.error` would put in.
            if (module.isError()) return module.error();
            definition.modules.push_back(module);
        } else if (Module const module = Module::cast(item)) {
            definition.modules.push_back(module);
        } else {
            return definition.error("[{}::module] Expected 'String' or 'Module' to specify a parent module.");
        }
    }
    return {};
}

Option<Error> read_type_factory(class_info& definition, arguments items) {
    if (auto const factory = I_Callable_Generic::cast(items.size() == 1 ? items[0] : Any()))
        definition.members.type_mask_function = factory;
    if (definition.members.type_mask_function) return {};
    return definition.error("[{}::type_factory] Expected invokable object as a type factory.");
}

// A finalizer listed twice is kept twice, as are post-initializers. Validators and watchers drop
// repeats.
Option<Error> read_finalizer(class_info& definition, arguments items) {
    if (add_hook(definition.members.finalizers, items, repeats::kept)) return {};
    return definition.error("[{}::finalizer] Expected callable object.");
}

Option<Error> read_post_init(class_info& definition, arguments items) {
    if (add_hook(definition.members.post_initializers, items, repeats::kept)) return {};
    return definition.error("[{}:post_init] Expected callable object.");
}

Option<Error> read_validator(class_info& definition, arguments items) {
    if (add_hook(definition.members.validators, items, repeats::dropped)) return {};
    return definition.error("[{}::validator] Expected invokable object as a validator.");
}

Option<Error> read_watcher(class_info& definition, arguments items) {
    if (add_hook(definition.members.watchers, items, repeats::dropped)) return {};
    return definition.error("[{}::watcher] Expected callable object.");
}

// ---- Members

std::optional<std::pair<String, Any>> named_pair(Any const& item) {
    // Accepts a tuple of exactly two items whose first is a String. The second is returned
    // unchecked, so callers have to cast it themselves.
    auto const* tuple = item.object_if<object_value_tuple>();
    if (!tuple || tuple->length() != 2) return std::nullopt;
    String name = String::cast(tuple->at(0));
    return name ? std::optional(std::pair(std::move(name), tuple->at(1))) : std::nullopt;
}

/// Reads an entry in which each class names the parent for the items after it.
template <class Read>
Option<Error> read_by_parent(class_info const& definition, arguments items, char const* no_parent,
                             Read const& read_one) {
    // The parent lasts for one entry. In `A, "f", "g", B, "h"` the items "f" and "g" belong to A
    // and "h" to B; the next entry has to name its parent again.
    auto parent = empty_handle<Class_Generic>();
    for (Any const& item : items) {
        // The cast to a class comes first, so a class in the list is taken as a parent and doesn't
        // reach `read_one`.
        if (auto cls = Class_Generic::cast(item)) {
            parent = std::move(cls);
        } else if (!parent) {
            // Reached when an item stands before the first class of the entry.
            return definition.error(no_parent);
        } else if (Option<Error> failure = read_one(parent, item)) {
            return failure;
        }
    }
    return {};
}

// Enters one and the same property object in both the declared properties and the class properties
// under the constant's name.
void declare_constant(class_info& definition, String const& constant, Any const& value) {
    Property const property = property_builder(constant).constant(value).importance(kImportanceInternal).build();
    definition.properties.declare(constant, property);
    definition.class_properties.insert(constant, property);
}

// Declares a constant for each enumeration, named after its class. With `Expose`, the
// enumeration's values become constants of the defined class as well.
template <bool Expose>
Option<Error> read_enums(class_info& definition, arguments items) {
    for (Any const& item : items) {
        auto const enumeration = Class_Generic::cast(item);
        // Gives false when the item is no class, so such an item ends in the same error as a class
        // that is no enumeration.
        auto const is_a = [&](Class_Generic const& base) {
            return enumeration && class_object(enumeration).is_or_derives_from(class_object(base));
        };
        // Tested first, so a class that derives from both enumeration bases is handled as an
        // integer one.
        bool const of_integers = is_a(I_Enum::getClass());
        if (!of_integers && !is_a(I_StringEnum::getClass()))
            return definition.error(Expose ? "[{}::enums_expose] Invalid entry." : "[{}::enums] Invalid entry.");

        declare_constant(definition, class_object(enumeration).name(), enumeration);
        definition.enums.push_back(enumeration);
        if (!Expose) continue;

        Any const values = of_integers ? Any(I_Enum::values(enumeration)) : I_StringEnum::values(enumeration);
        // A value of an integer enumeration is declared under its member name, while a value of a
        // string enumeration is declared under its own text: the value "red" becomes the constant
        // `red`.
        for (Any const& value : collect_vector<Any>(as_handle<I_Iterable<Any>>(values)))
            declare_constant(definition, of_integers ? name_of(value) : value.asOr<String>().toString(), value);
    }
    return {};
}

// One reader serves the four field kinds; `Kind` is handed to `declare_field`, which has to tell
// them apart.
template <DefClassEntries Kind>
Option<Error> read_fields(class_info& definition, arguments items) {
    // The check stands before the loop, so even a field entry without items is refused in an
    // extension.
    if (definition.is_extension) return definition.error(definition.kNoFieldsInExtension);
    for (Any const& item : items) {
        auto const pair = named_pair(item);
        Option<Field> const descriptor = pair ? pair->second.as<Field>() : Option<Field>();
        // A field is either a bare name or a pair of name and `Field`. A pair with something else
        // in second place has no descriptor, and since the tuple itself is no String, it ends in
        // the error below.
        String const field = descriptor ? pair->first : String::cast(item);
        if (!field) return definition.error("[{}::fields] Expected field's declaration but found: {}.", display(item));
        if (Option<Error> failure = definition.declare_field(Kind, field, descriptor)) return failure;
    }
    return {};
}

/// A callable that is no `I_HasName` may still have a property `name`.
String declared_name_of(I_Callable_Generic const& function) {
    if (I_HasName::cast(function)) return name_of(function);
    auto const property = as_handle<Property>(property_of(function, "name"));
    // The result can be empty, so callers have to test the name before they declare anything under
    // it.
    return property ? property.getValue(function).asOr<String>() : String();
}

template <bool Final>
Option<Error> read_methods(class_info& definition, arguments items) {
    for (Any const& item : items) {
        auto const function = I_Callable_Generic::cast(item);
        if (!function) return definition.error("[{}::methods] Expected callable objects as methods.");
        String const method = declared_name_of(function);
        if (method.isEmpty()) return definition.error("[{}::methods] Unable to use anonymous function as method.");
        // The empty third argument stands where the override and inherit readers pass the parent.
        definition.declare_method(method, function, {}, Final);
    }
    return {};
}

template <bool Final>
Option<Error> read_methods_override(class_info& definition, arguments items) {
    auto const read_one = [&](Class_Generic const& parent, Any const& item) -> Option<Error> {
        auto const function = I_Callable_Generic::cast(item);
        if (!function) return definition.error("[{}::methods_override] Invalid methods_override entry.");
        String const method = name_of(function);
        if (method.isEmpty()) return definition.error("[{}::methods_override] Expected non-anonymous function.");
        definition.declare_method(method, function, parent, Final);
        return {};
    };
    return read_by_parent(definition, items, "[{}::methods_override] Invalid 'methods_override' entry.", read_one);
}

// Accepts callables and bare names, mixed freely.
Option<Error> read_methods_abstract(class_info& definition, arguments items) {
    for (Any const& item : items) {
        if (auto const function = I_Callable_Generic::cast(item)) {
            String const method = declared_name_of(function);
            if (method.isEmpty())
                return definition.error("[{}::methods_abstract] Expected non-anonymous abstract function.");
            definition.declare_abstract_method(method, function);
            continue;
        }
        String const method = String::cast(item);
        if (!method) return definition.error("[{}::methods_abstract] Invalid entry.");
        if (method.isEmpty())
            return definition.error("[{}::methods_abstract] Expected non-empty name for an anonymous function.");
        // A bare name carries no signature, so it must not displace an abstract method already
        // declared under that name. A callable has no such check and is passed on in either case.
        if (!definition.methods.own_abstract.contains(method))
            definition.declare_abstract_method(method, method_builder(method).build());
    }
    return {};
}

// A method may be named by a String or by a callable, of which just the name is used.
Option<Error> read_methods_delete(class_info& definition, arguments items) {
    auto const read_one = [&](Class_Generic const& parent, Any const& item) -> Option<Error> {
        auto const function = I_Callable_Generic::cast(item);
        String const method = function ? name_of(function) : String::cast(item);
        if (!method) return definition.error("[{}::methods_delete] Invalid entry.");
        if (method.isEmpty())
            return definition.error(function ? "[{}::methods_delete] Expected non-anonymous function."
                                             : "[{}::methods_delete] Expected non-empty name.");
        // Nothing is removed here; the name is noted together with the parent it refers to.
        definition.methods.deleted.insert(method, parent);
        return {};
    };
    return read_by_parent(definition, items, "[{}::methods_delete] Invalid 'methods_delete' entry.", read_one);
}

// Declares a parent's method explicitly on the class. An item is a bare name, a callable, or a
// pair of name and callable.
Option<Error> read_methods_inherit(class_info& definition, arguments items) {
    auto const read_one = [&](Class_Generic const& parent, Any const& item) -> Option<Error> {
        auto const pair = named_pair(item);
        auto const model = I_Callable_Generic::cast(pair ? pair->second : item);
        // For "run" there is no model and the item itself is the name. A callable gives its own
        // name. For the pair ("run", f) the name is "run" and f is the model, whatever f is
        // called.
        String const method = !model ? item.asOr<String>() : pair ? pair->first : name_of(model);
        if (method.isEmpty()) return definition.error("[{}::methods_inherit] Expected non-anonymous function.");

        // A pointer to the method found in the parent, null if there is none under this name; it
        // has to be tested before it is dereferenced below.
        I_Callable_Generic const* inherited = class_object(parent).find_method(method);
        if (!inherited)
            return definition.error("[{}::methods_inherit] Method '{}' not found in parent class '{}'.", method,
                                    class_object(parent).name());
        // The declared function is a copy made from the parent's method, not the model itself. The
        // model is empty when the item was a bare name.
        definition.declare_method(method, copy_described_like(*inherited, model), parent, false);
        return {};
    };
    return read_by_parent(definition, items, "[{}::methods_inherit] Invalid 'methods_inherit' entry.", read_one);
}

constexpr char const* kEmptyName = "[{}::properties] Expected non-empty name of a property.";

/// An item of a property entry, in whichever form. Both members are empty for an item of no known form.
struct property_item {
    enum class form { unknown, text, pair, value };

    // Tries a `Property` first, then a text, then a pair. An item that matches none keeps the
    // defaults below and so has the form `unknown`.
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
            // Stays empty when the second item is no `Property`, although the form is still
            // `pair`; readers that need the property must check it separately.
            property = Property::cast(pair->second);
        }
    }

    bool is_text() const noexcept { return shape == form::text; }
    // Inheriting and overriding need this stricter test, while deletion accepts an incomplete pair
    // because it uses the name alone.
    bool is_complete_pair() const noexcept { return shape == form::pair && property; }

    /// A bare name stands for a property without accessors of its own.
    Property declared() const { return is_text() ? property_builder(name).build() : property; }

    form shape = form::unknown;
    String name;
    Property property = empty_handle<Property>();
};

Option<Error> read_properties(class_info& definition, arguments items) {
    for (Any const& item : items) {
        property_item const entry(item);
        // An unknown item has an empty name too. It is let through here so that it gets the
        // "Invalid entry" message below instead of one about a missing name.
        if (entry.shape != property_item::form::unknown && entry.name.isEmpty()) return definition.error(kEmptyName);
        Property const property = entry.declared();
        // Catches unknown items and pairs whose second item is no `Property`, since `declared`
        // returns an empty property for both.
        if (!property) return definition.error("[{}::properties] Invalid entry: {}.", item);
        definition.declare_property(entry.name, property, {});
    }
    return {};
}

Option<Error> read_properties_abstract(class_info& definition, arguments items) {
    for (Any const& item : items) {
        property_item const entry(item);
        // Tests the property itself and not `declared()`, so a bare name is refused here, unlike
        // in `read_properties`.
        if (!entry.property) return definition.error("[{}::properties_abstract] Invalid entry.");
        if (entry.name.isEmpty()) return definition.error("[{}::properties_abstract] Expected non-anonymous property.");
        definition.properties.declare_abstract(entry.name, entry.property);
    }
    return {};
}

Option<Error> read_properties_delete(class_info& definition, arguments items) {
    static constexpr char const* kInvalid = "[{}::properties_delete] Invalid entry.";
    auto const read_one = [&](Class_Generic const& parent, Any const& item) -> Option<Error> {
        property_item const entry(item);
        // A `Property` on its own is refused; the name has to be given as a text or as the first
        // item of a pair.
        if (!entry.is_text() && entry.shape != property_item::form::pair) return definition.error(kInvalid);
        definition.properties.deleted.insert(entry.name, parent);
        return {};
    };
    return read_by_parent(definition, items, kInvalid, read_one);
}

Option<Error> read_properties_inherit(class_info& definition, arguments items) {
    auto const read_one = [&](Class_Generic const& parent, Any const& item) -> Option<Error> {
        property_item const entry(item);
        // A `Property` on its own is not accepted, even if it has a name.
        if (!entry.is_text() && !entry.is_complete_pair())
            return definition.error("[{}::properties_inherit] Expected property but found: {}.", display(item));
        if (entry.is_text() && entry.name.isEmpty())
            return definition.error("[{}::properties_inherit] Expected non-empty name of a property.");

        Property const inherited = class_object(parent).find_property(entry.name);
        if (!inherited)
            return definition.error("[{}::properties_inherit] Property '{}' not found in parent class '{}'.",
                                    entry.name, class_object(parent).name());
        // For a bare name `entry.property` is empty, so the copy gets nothing but the parent's
        // property to work from.
        definition.declare_property(entry.name, copy_described_like(inherited, entry.property), parent);
        return {};
    };
    return read_by_parent(definition, items, "[{}::properties_inherit] Invalid entry.", read_one);
}

Option<Error> read_properties_override(class_info& definition, arguments items) {
    auto const read_one = [&](Class_Generic const& parent, Any const& item) -> Option<Error> {
        property_item const entry(item);
        if (!entry.is_text() && !entry.is_complete_pair())
            return definition.error("[{}::properties_override] Expected property but found: {}.", display(item));
        if (entry.is_text() && entry.name.isEmpty()) return definition.error(kEmptyName);
        // A bare name overrides the parent's property with a freshly built one that has no
        // accessors.
        definition.declare_property(entry.name, entry.declared(), parent);
        return {};
    };
    return read_by_parent(definition, items, "[{}::properties_override] Invalid entry.", read_one);
}

// ---- Entries

Option<Error> read_item(class_info& definition, Any const& item) {
    // A list is an entry, a text is documentation, and an empty item is skipped. Other values are
    // errors.
    if (auto const* entry = item.object_if<object_value_list>()) {
        // Entries can hold entries, as `read_items` is itself one of the readers and leads back
        // here. The guard bounds that recursion, which a list containing itself would otherwise
        // keep going without end. It has to stay in scope until `read_entry` returns.
        recursion_guard const guard(recursive_operation::definition, entry);
        if (guard.refused()) return definition.error("[{}] Entries are nested too deeply.");
        // The copied items are a temporary that lives until the end of this statement, so the span
        // passed to `read_entry` stays valid for the whole call.
        return read_entry(definition, entry->copy_and_load_items());
    }
    if (String const text = String::cast(item)) {
        // Trims the text and replaces documentation read earlier.
        definition.members.doc = text.toString().trimmed();
    } else if (item) {
        return definition.error("[{}] Expected list with entry's definition.");
    }
    return {};
}

// Serves both as the main loop over a definition and as the reader for the kind whose arguments
// are entries themselves.
Option<Error> read_items(class_info& definition, arguments items) {
    for (Any const& item : items)
        if (Option<Error> failure = read_item(definition, item)) return failure;
    return {};
}

}  // namespace

Option<Error> read_definition(class_info& definition, List<Any> const& list) {
    auto const entries = raw_list_value(list);
    // The readers receive spans into this vector, so it has to outlive both calls below.
    value_vector const items = entries ? entries->copy_and_load_items() : value_vector();
    // Must come before `subspan(1)`, which needs at least one item. An empty list passes an empty
    // `Any` here, and `read_leading_item` has to refuse it.
    if (Option<Error> failure = read_leading_item(definition, first_item(items))) return failure;
    return read_items(definition, arguments(items).subspan(1));
}

Option<Error> read_leading_item(class_info& definition, Any const& item) {
    // `is_extension` is an input: it must be set before reading starts, as it decides what the
    // first item means.
    if (definition.is_extension) {
        auto const cls = Class_Generic::cast(item);
        if (!cls) return Error("Expected a class as first element."_string);
        // A plain pointer without ownership; the handle to the same class goes into `parents`.
        definition.extended_class = &class_object(cls);
        definition.name = definition.extended_class->name();
        definition.parameters_count = definition.extended_class->parameter_count();
        // The extended class becomes the first parent, ahead of those that `read_extends` adds.
        definition.parents.push_back(cls);
        return {};
    }

    // Trimming comes first so that the test for a closing '>' in `read_generic_name` sees the last
    // real character.
    definition.name = item.asOr<String>().toString().trimmed();
    if (definition.name.isEmpty()) return Error("Expected non-empty class' name as first element."_string);
    // A name without parameters leaves `parameters_count` as it was in the record.
    return declares_parameters(definition.name) ? read_generic_name(definition) : Option<Error>();
}

Option<Error> read_entry(class_info& definition, std::span<Any const> entry) {
    using enum DefClassEntries;
    using reader = Option<Error> (*)(class_info&, arguments);

    // In the order of the kinds, from 1 on.
    static constexpr reader kReaders[] = {
        read_abstract,
        read_annotation,
        read_default_parameters,
        read_doc,
        read_items,
        read_enums<false>,
        read_enums<true>,
        read_example,
        read_extends,
        read_fields<fields>,
        read_fields<fields_local>,
        read_fields<fields_persistent>,
        read_fields<fields_versioned>,
        read_finalized,
        read_finalizer,
        read_importance,
        read_instantiates,
        read_methods<false>,
        read_methods_abstract,
        read_methods_delete,
        read_methods<true>,
        read_methods_inherit,
        read_methods_override<false>,
        read_methods_override<true>,
        read_module,
        read_post_init,
        read_properties,
        read_properties_abstract,
        read_properties_delete,
        read_properties_inherit,
        read_properties_override,
        read_type_factory,
        read_validator,
        read_watcher,
    };
    // Assumes that `watcher` is the last kind. It catches a kind added or removed without its
    // reader, but not two readers in the wrong order.
    static_assert(std::size(kReaders) == static_cast<size_t>(watcher));

    // An empty list is ignored, whereas a list that doesn't start with an integer is an error.
    if (entry.empty()) return {};
    Integer const kind = Integer::cast(entry.front());
    if (!kind) return definition.error("[{}] Expected kind as first element of an entry.");
    // Numbers outside the table are skipped without an error, which also keeps the index below in
    // range. `std::cmp_greater` compares the signed kind with the unsigned size by their real
    // values.
    if (kind.value() < 1 || std::cmp_greater(kind.value(), std::size(kReaders))) return {};
    // Kinds count from 1 and the array from 0: kind 1 runs `read_abstract` and kind 34, the last,
    // `read_watcher`.
    return kReaders[kind.value() - 1](definition, entry.subspan(1));
}

// `Map<K, V>` gives true and `Map` gives false. A name that starts with '[' gives false even if it
// contains a '<', so it is kept whole as a plain name.
bool declares_parameters(String const& class_name) {
    std::string_view const text = class_name.viewUtf8();
    return text.find('<') != text.npos && !text.starts_with('[');
}

}  // namespace quor::internal
