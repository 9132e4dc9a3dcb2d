#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "quor/core/class/Field.h"
#include "quor/core/class/definition/DefClassEntries.h"
#include "quor/core/class/definition/member_definition.h"

namespace quor::internal {

/// The working record of one class definition: it is filled, completed from the parents and checked, and then the class
/// object takes its tables over. Each step gives the first Error, after which the record is of no use.
class class_info {
public:
    class_info(bool extension, bool generic, bool unchecked) noexcept
        : is_extension(extension), is_generic(generic), is_unchecked(unchecked) {}
    class_info(class_info const&) = delete;

    // One declaration each. `overridden` is the parent whose member it replaces, or empty.
    Option<Error> declare_field(DefClassEntries kind, String const& field, Option<Field> const& descriptor,
                                bool holds_items = false);
    void declare_method(meta_method_untyped method, I_Callable_Generic const& function, Any const& overridden,
                        bool final);
    void declare_abstract_method(meta_method_untyped method, I_Callable_Generic const& placeholder);
    void declare_property(meta_property_untyped property, Property const& value, Any const& overridden);
    void declare_generic_parent(generic_parent const& parent);

    /// Adds everything that the class inherits.
    Option<Error> collect_all();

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

    static constexpr char const* kNoFieldsInExtension = "[{}::fields] Unable to add new fields from an extension.";

    /// Logs the text and keeps it.
    void warning(String const& text);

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

    class_members members;  ///< Without methods and properties until they are taken.
    std::vector<field_info> own_fields;

    /// In the order in which they were logged.
    std::vector<String> warnings;

private:
    Option<Error> collect_all_class_properties();
    Option<Error> collect_all_fields();
    Option<Error> inherit_fields(object_value_class const& parent);
    Option<Error> place_fixed_fields();
};

}  // namespace quor::internal
