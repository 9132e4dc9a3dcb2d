/*
 * Reads a class definition given as a list and turns it into the fields, hooks and settings of a
 * class_info. The first item names the class, or is the class itself for an extension; each later
 * item is a documentation text or an entry list whose first element is a numeric kind. read_item
 * passes entries to read_entry, which picks the reader from a table, and one of these readers
 * leads back to read_definition, so entries can nest. The leading item has to be read first,
 * because error messages and the check for descendants use what it sets. Reading stops at the
 * first Error.
 */
#include <algorithm>
#include <limits>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/class/builders/member_builder.h"
#include "quor/core/class/conversion.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/module/Module.h"
#include "quor/core/module/modules.h"
#include "quor/core/object/example_list.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {
namespace {

// Lets the readers treat a missing item like an empty one, so that a single cast test covers both.
Any first_item(class_info::arguments items) { return items.empty() ? Any() : items.front(); }

// Whether a callable that is already in the list is stored once more.
enum class repeats : bool { dropped, kept };

/// Appends the entry's callable. False when it has none.
bool add_hook(callable_list& hooks, class_info::arguments items, repeats policy) {
    auto const hook = I_Callable_Generic::cast(first_item(items));
    if (hook && (policy == repeats::kept || std::ranges::find(hooks, hook.get(), &Any::get) == hooks.end()))
        hooks.push_back(hook);
    // A dropped repeat still counts as given, so the caller reports only an item that is not
    // callable.
    return static_cast<bool>(hook);
}

/// Follows the parents themselves: an instantiation's list of ancestors can lag behind an extension of one of them.
bool leads_to(Class_Generic const& start, object_value_class const& ancestor) {
    // The list serves as both queue and visited set. It grows during the loop, hence the index
    // instead of an iterator, and a class reached by two paths is followed once. The start itself
    // is included.
    class_list reached{start};
    for (size_t i = 0; i < reached.size(); ++i) {
        for (Class_Generic const& parent : class_object(reached[i]).parents())
            if (!contains_object(reached, parent)) reached.push_back(parent);
    }
    return contains_object(reached, ancestor.handle());
}

}  // namespace

// Gives the name and value of a two-item tuple that starts with a String, and nullopt for anything
// else. The second item is passed on unchecked.
std::optional<std::pair<String, Any>> named_pair(Any const& item) {
    auto const* tuple = item.object_if<object_value_tuple>();
    if (!tuple || tuple->length() != 2) return std::nullopt;
    String name = String::cast(tuple->at(0));
    return name ? std::optional(std::pair(std::move(name), tuple->at(1))) : std::nullopt;
}

Option<Error> class_info::read(List<Any> const& definition) {
    auto const list = raw_list_value(definition);
    value_vector const items = list ? list->copy_and_load_items() : value_vector();
    // An empty definition already fails here, for lack of a class or a name, so subspan(1) below
    // has a first item to skip.
    if (Option<Error> failure = read_leading_item(first_item(items))) return failure;
    return read_definition(arguments(items).subspan(1));
}

Option<Error> class_info::read_leading_item(Any const& item) {
    if (is_extension) {
        auto const cls = Class_Generic::cast(item);
        // The class's name is not known yet, so this message is built without error(), which would
        // fill it in.
        if (!cls) return Error("Expected a class as first element."_string);
        extended_class = &class_object(cls);
        name = extended_class->name();
        parameters_count = extended_class->parameter_count();
        // As a parent, the extended class passes its existing members on through collect_all. It
        // has to be the first one.
        parents.push_back(cls);
        return {};
    }

    name = item.asOr<String>().toString().trimmed();
    if (name.isEmpty()) return Error("Expected non-empty class' name as first element."_string);
    return declares_parameters(name) ? read_generic_name() : Option<Error>();
}

// True for "Map<K, V>" and false for "Map". A name that starts with '[' is taken as it is, even
// with a '<' in it.
bool declares_parameters(String const& class_name) {
    std::string_view const text = class_name.viewUtf8();
    return text.find('<') != text.npos && !text.starts_with('[');
}

Option<Error> class_info::read_generic_name() {
    // The view below points into this copy, because `name` itself is overwritten before the
    // function ends.
    String const full_name = name;
    std::string_view const text = full_name.viewUtf8();
    if (!text.ends_with('>')) return Error("Expected '>' at the end of name of a generic."_string);

    std::vector<String>& names = members_.parameter_names;
    size_t const opening = text.find('<');
    // In "Map<K, V>" the '<' is at 3. The first round takes 4 to 5, "K"; the second finds no
    // comma, stops at the closing '>' at 8 and takes " V", trimmed to "V". "Map<>" and "Map<K,>"
    // both yield an empty name and fail.
    for (size_t start = opening + 1; start < text.size();) {
        size_t const end = std::min(text.find(',', start), text.size() - 1);
        names.push_back(String(text.substr(start, end - start)).trimmed());
        if (names.back().isEmpty()) return Error("Empty generic's parameter name."_string);
        start = end + 1;
    }
    // A lone "..." stands for any number of parameters: no names are kept and the count is -1,
    // which differs from the 0 of a class that is not generic.
    if (names.size() == 1 && names.front() == "...") names.clear();
    parameters_count = names.empty() ? -1 : static_cast<int32_t>(names.size());

    name = text.substr(0, opening);
    if (name.isEmpty()) return Error("Expected non-empty generic's name."_string);
    return {};
}

// Serves the top level and, through the table in read_entry, also an entry that groups further
// items.
Option<Error> class_info::read_definition(std::span<Any const> items) {
    for (Any const& item : items)
        if (Option<Error> failure = read_item(item)) return failure;
    return {};
}

Option<Error> class_info::read_item(Any const& item) {
    if (auto const* entry = item.object_if<object_value_list>()) {
        // Entries can contain entries, so a list that contains itself would recurse without end.
        // The guard has to live until read_entry returns.
        recursion_guard const guard(recursive_operation::definition, entry);
        if (guard.refused()) return error("[{}] Entries are nested too deeply.");
        return read_entry(entry->copy_and_load_items());
    }
    // A bare text is documentation, and an empty item is passed over.
    if (String const text = String::cast(item)) {
        declare_doc(text.toString().trimmed());
    } else if (item) {
        return error("[{}] Expected list with entry's definition.");
    }
    return {};
}

Option<Error> class_info::read_entry(std::span<Any const> entry) {
    using enum DefClassEntries;
    using reader = Option<Error> (class_info::*)(arguments);

    // In the order of the kinds, from 1 on.
    static constexpr reader kReaders[] = {
        &class_info::read_abstract,
        &class_info::read_annotation,
        &class_info::read_default_parameters,
        &class_info::read_doc,
        &class_info::read_definition,
        &class_info::read_enums<false>,
        &class_info::read_enums<true>,
        &class_info::read_example,
        &class_info::read_extends,
        &class_info::read_fields<fields>,
        &class_info::read_fields<fields_local>,
        &class_info::read_fields<fields_persistent>,
        &class_info::read_fields<fields_versioned>,
        &class_info::read_finalized,
        &class_info::read_finalizer,
        &class_info::read_importance,
        &class_info::read_instantiates,
        &class_info::read_methods<false>,
        &class_info::read_methods_abstract,
        &class_info::read_methods_delete,
        &class_info::read_methods<true>,
        &class_info::read_methods_inherit,
        &class_info::read_methods_override<false>,
        &class_info::read_methods_override<true>,
        &class_info::read_module,
        &class_info::read_post_init,
        &class_info::read_properties,
        &class_info::read_properties_abstract,
        &class_info::read_properties_delete,
        &class_info::read_properties_inherit,
        &class_info::read_properties_override,
        &class_info::read_type_factory,
        &class_info::read_validator,
        &class_info::read_watcher,
    };
    // Catches a kind added to the enumeration without a reader, or the reverse. It does not notice
    // two readers in the wrong order.
    static_assert(std::size(kReaders) == static_cast<size_t>(watcher));

    if (entry.empty()) return {};
    Integer const kind = Integer::cast(entry.front());
    if (!kind) return error("[{}] Expected kind as first element of an entry.");
    // A number outside the table is ignored without an Error. cmp_greater compares the signed kind
    // with the unsigned size without converting a sign away.
    if (kind.value() < 1 || std::cmp_greater(kind.value(), std::size(kReaders))) return {};
    // Kinds start at 1 and the table at 0, so kind 1 runs read_abstract and kind 10 reads plain
    // fields. The reader gets the items after the kind.
    return (this->*kReaders[kind.value() - 1])(entry.subspan(1));
}

Option<Error> class_info::read_abstract(arguments) {
    is_abstract = true;
    return {};
}

Option<Error> class_info::read_finalized(arguments) {
    is_finalized = true;
    return {};
}

Option<Error> class_info::read_doc(arguments items) {
    String const text = String::cast(first_item(items));
    if (!text) return error("[{}::doc] Expected string in a documentation's entry.");
    // The text is kept with its outer spaces, whereas read_item trims a bare one.
    declare_doc(text.toString());
    return {};
}

Option<Error> class_info::read_annotation(arguments items) {
    // Items alternate between key and value. With three items the last key, at index 2, gets
    // subspan(3), which is empty, and so an empty value.
    for (size_t i = 0; i < items.size(); i += 2) {
        String const key = items[i].asOr<String>();
        if (key.isEmpty()) return error("[{}::annotations] Expected non-empty name of a property.");
        Any const value = first_item(items.subspan(i + 1));
        // A value that is itself an Error ends the definition and is passed on unchanged.
        if (is_error_result(value)) return as_handle<Error>(value);
        // The list is shared by all annotation entries, so a key repeated in a separate entry is
        // refused too.
        if (std::ranges::any_of(annotations, [&](auto const& declared) { return declared.first == key; }))
            return error("[{}::annotation] Duplicated annotation: {}.", key);
        annotations.emplace_back(key, value);
    }
    return {};
}

Option<Error> class_info::read_default_parameters(arguments items) {
    for (Any const& item : items) {
        members_.parameter_defaults.push_back(as_type_argument(item));
        // The result of the conversion is tested after it is stored; an empty one means that the
        // item cannot serve as a type.
        if (!members_.parameter_defaults.back()) return error("[{}::default_parameters] Expected list of types.");
    }
    return {};
}

Option<Error> class_info::read_example(arguments items) {
    if (items.size() != 2 || !String::cast(items[0]) || !String::cast(items[1]))
        return error("[{}::example] Invalid entry.");
    example_list::assign(examples, String::cast(items[0]), String::cast(items[1]));
    return {};
}

Option<Error> class_info::read_extends(arguments items) {
    for (Any const& item : items) {
        auto const parent = Class_Generic::cast(item);
        if (!parent) return error("[{}::extends] Expected list of classes.");
        object_value_class const& cls = class_object(parent);
        // The extended class is already in the list, so an extension that names it again is
        // refused here.
        if (contains_object(parents, parent)) return error("[{}::extends] Duplicated parent class: {}.", cls.name());
        // A parent that descends from the extended class would make that class its own ancestor.
        // Only an extension needs the test, since a new class has no descendants yet.
        if (extended_class && leads_to(parent, *extended_class))
            return error("[{}::extends] Unable to use a descendant as parent: {}.", cls.name());
        parents.push_back(parent);
    }
    return {};
}

Option<Error> class_info::read_importance(arguments items) {
    using limits = std::numeric_limits<int32_t>;
    Integer const level = Integer::cast(first_item(items));
    // The range is tested before the cast, which would otherwise cut the number: 2147483647 is
    // accepted, 2147483648 is refused.
    if (!level || compare_objects_value(level, limits::min()) < 0 || compare_objects_value(level, limits::max()) > 0)
        return error("[{}::importance] Expected integer value.");
    importance = static_cast<int32_t>(level.value());
    return {};
}

Option<Error> class_info::read_instantiates(arguments items) {
    auto const generic = Class_Generic::cast(first_item(items));
    I_Callable_Generic const mapping =
        items.size() > 1 ? I_Callable<List<Type>>::cast(items[1]) : empty_handle<I_Callable<List<Type>>>();
    // The mapping may be left out, but one that is given has to be callable. A count of 0 means
    // that the class is not a generic, while the -1 of a variable number of parameters passes.
    if (!generic || class_object(generic).parameter_count() == 0 || (items.size() > 1 && !mapping))
        return error("[{}::instantiates] Invalid entry.");
    declare_generic_parent({generic, mapping});
    return {};
}

void class_info::declare_generic_parent(generic_parent const& parent) {
    auto const is_same_generic = [&](generic_parent const& entry) {
        return entry.generic.get() == parent.generic.get();
    };
    if (std::ranges::none_of(members_.generic_parents, is_same_generic)) members_.generic_parents.push_back(parent);
}

Option<Error> class_info::read_module(arguments items) {
    for (Any const& item : items) {
        // A text is looked up as a path, with an empty one skipped and a failed lookup returned as
        // its own Error. A Module is taken directly.
        if (String const path = String::cast(item)) {
            if (path.isEmpty()) continue;
            Result<Module> const module = get_module(path);
            if (module.isError()) return module.error();
            modules.push_back(module);
        } else if (Module const module = Module::cast(item)) {
            modules.push_back(module);
        } else {
            return error("[{}::module] Expected 'String' or 'Module' to specify a parent module.");
        }
    }
    return {};
}

Option<Error> class_info::read_type_factory(arguments items) {
    // An entry with no item, or with more than one, supplies no factory and leaves a stored one as
    // it was.
    if (auto const factory = I_Callable_Generic::cast(items.size() == 1 ? items[0] : Any()))
        members_.type_mask_function = factory;
    if (members_.type_mask_function) return {};
    return error("[{}::type_factory] Expected invokable object as a type factory.");
}

Option<Error> class_info::read_finalizer(arguments items) {
    // The same finalizer named twice is stored twice, unlike a validator or a watcher.
    if (add_hook(members_.finalizers, items, repeats::kept)) return {};
    return error("[{}::finalizer] Expected callable object.");
}

Option<Error> class_info::read_post_init(arguments items) {
    if (add_hook(members_.post_initializers, items, repeats::kept)) return {};
    return error("[{}:post_init] Expected callable object.");
}

Option<Error> class_info::read_validator(arguments items) {
    // A repeated validator is accepted but stored once.
    if (add_hook(members_.validators, items, repeats::dropped)) return {};
    return error("[{}::validator] Expected invokable object as a validator.");
}

Option<Error> class_info::read_watcher(arguments items) {
    if (add_hook(members_.watchers, items, repeats::dropped)) return {};
    return error("[{}::watcher] Expected callable object.");
}

}  // namespace quor::internal
