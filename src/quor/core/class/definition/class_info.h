#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "quor/core/class/Field.h"
#include "quor/core/class/definition/DefClassEntries.h"
#include "quor/core/class/definition/member_definition.h"

namespace quor::internal {

/// The working record of one class definition: it is read, completed from the parents and checked, and then the class
/// object takes its tables over. Each step gives the first Error, after which the record is of no use.
class class_info {
public:
    /// The items of an entry after its kind.
    using arguments = std::span<Any const>;

    class_info(bool extension, bool generic, bool unchecked) noexcept
        : is_extension(extension), is_generic(generic), is_unchecked(unchecked) {}
    class_info(class_info const&) = delete;

    // ---- Reading

    /// Reads a whole definition list.
    Option<Error> read(List<Any> const& definition);

    /// The class's name, or the class to extend. It is read first.
    Option<Error> read_leading_item(Any const& item);

    /// The kind, then its arguments.
    Option<Error> read_entry(std::span<Any const> entry);

    // One declaration each. `overridden` is the parent whose member it replaces, or empty.
    Option<Error> declare_field(DefClassEntries kind, String const& field, Option<Field> const& descriptor,
                                bool holds_items = false);
    void declare_method(meta_method_untyped method, I_Callable_Generic const& function, Any const& overridden,
                        bool final);
    void declare_abstract_method(meta_method_untyped method, I_Callable_Generic const& placeholder);
    void declare_property(meta_property_untyped property, Property const& value, Any const& overridden);
    void declare_doc(String const& text) { members_.doc = text; }
    void declare_generic_parent(generic_parent const& parent);

    // ---- Completing and checking

    /// Adds everything that the class inherits.
    Option<Error> collect_all();

    Option<Error> check_errors() const;
    void check_warnings();

    /// Gives up the tables, with `cls` as the definer of what the definition itself declares.
    class_members take_members(object_value_class& cls);

    /// True for an ancestor, and for the generic of one.
    bool derives_from(object_value_class const& cls) const noexcept;

    /// The class's name fills the first placeholder.
    template <class... Args>
    Error error(char const* message, Args const&... values) const {
        return Error(String(message).arg(name, values...));
    }

    /// An error that an unchecked definition overlooks.
    template <class... Args>
    Option<Error> conflict(char const* message, Args const&... values) const {
        return is_unchecked ? Option<Error>() : error(message, values...);
    }

    bool const is_extension;
    bool const is_generic;
    bool const is_unchecked;

    String name;
    object_value_class* extended_class = nullptr;  ///< It is also the first parent.
    int32_t parameters_count = 0;
    bool is_abstract = false;
    bool is_finalized = false;
    std::optional<int32_t> importance;
    annotation_list annotations;
    Any examples;  ///< An `example_list`, made with the first example.

    class_list parents;
    class_list ancestors;
    class_list enums;
    std::vector<Any> modules;

    method_definition methods{*this};
    property_definition properties{*this};

    /// Properties of the class object itself, own and inherited.
    member_table<meta_property_untyped, Property> class_properties;

    /// In the order in which they were logged.
    std::vector<String> warnings;

private:
    Option<Error> read_generic_name();
    Option<Error> read_definition(std::span<Any const> items);
    Option<Error> read_item(Any const& item);

    Option<Error> read_abstract(arguments items);
    Option<Error> read_annotation(arguments items);
    Option<Error> read_default_parameters(arguments items);
    Option<Error> read_doc(arguments items);
    Option<Error> read_example(arguments items);
    Option<Error> read_extends(arguments items);
    Option<Error> read_finalized(arguments items);
    Option<Error> read_finalizer(arguments items);
    Option<Error> read_importance(arguments items);
    Option<Error> read_instantiates(arguments items);
    Option<Error> read_module(arguments items);
    Option<Error> read_post_init(arguments items);
    Option<Error> read_type_factory(arguments items);
    Option<Error> read_validator(arguments items);
    Option<Error> read_watcher(arguments items);

    template <bool Expose>
    Option<Error> read_enums(arguments items);
    void declare_constant(String const& constant, Any const& value);

    template <DefClassEntries Kind>
    Option<Error> read_fields(arguments items);
    Option<Error> collect_all_fields();
    Option<Error> inherit_fields(object_value_class const& parent);
    Option<Error> place_fixed_fields();
    Option<Error> check_fixed_fields() const;

    template <bool Final>
    Option<Error> read_methods(arguments items);
    Option<Error> read_methods_abstract(arguments items);
    Option<Error> read_methods_delete(arguments items);
    Option<Error> read_methods_inherit(arguments items);
    template <bool Final>
    Option<Error> read_methods_override(arguments items);
    Option<Error> check_independent_methods() const;
    Option<Error> check_abstract_methods() const;

    Option<Error> read_properties(arguments items);
    Option<Error> read_properties_abstract(arguments items);
    Option<Error> read_properties_delete(arguments items);
    Option<Error> read_properties_inherit(arguments items);
    Option<Error> read_properties_override(arguments items);
    Option<Error> collect_all_class_properties();
    Option<Error> check_properties() const;
    bool is_valid_getter(I_Callable_Generic const& getter) const;
    bool is_valid_setter(I_Callable_Generic const& setter) const;

    /// Reads an entry in which each class names the parent for the items after it.
    template <class Read>
    Option<Error> read_by_parent(arguments items, char const* no_parent, Read const& read_one) {
        auto parent = empty_handle<Class_Generic>();
        for (Any const& item : items) {
            if (auto cls = Class_Generic::cast(item)) {
                parent = std::move(cls);
            } else if (!parent) {
                return error(no_parent);
            } else if (Option<Error> failure = read_one(parent, item)) {
                return failure;
            }
        }
        return {};
    }

    Option<Error> check_parameters() const;
    Option<Error> check_abstract() const;
    Option<Error> check_field_count() const;
    Option<Error> check_default_parameters() const;
    Option<Error> check_overriding() const;
    Option<Error> check_extension() const;
    Option<Error> check_finalized_parent() const;
    Option<Error> check_instantiate_parent() const;

    /// Logs the text and keeps it.
    void warning(String const& text);

    class_members members_;  // Without methods and properties until they are taken.
    std::vector<field_info> own_fields_;
};

/// True for a name with type parameters, such as "Map<K, V>".
bool declares_parameters(String const& class_name);

/// The two items of a tuple that begins with a String; else nothing.
std::optional<std::pair<String, Any>> named_pair(Any const& item);

/// The name, or the documentation, of a value; empty when it offers none.
String name_of(Any const& value);
String doc_of(Any const& value);

void copy_annotations(Any const& from, Any const& to);

}  // namespace quor::internal
