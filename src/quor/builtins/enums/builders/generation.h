#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "quor/builtins/enums/builders/enum_description.h"
#include "quor/builtins/enums/class_services.h"
#include "quor/builtins/enums/enum_table.h"
#include "quor/core/class/object_value_class.h"

namespace quor::internal {

/// The text without the white space at its ends.
std::string_view trimmed(std::string_view text) noexcept;

/// The text split at every separator, each piece trimmed. Empty pieces are kept.
std::vector<std::string_view> trimmed_pieces(std::string_view text, char separator);

/// Throws an Error for an empty name.
void check_constant_name(String const& name);

/// What the members of a generated class work on. It owns nothing: the class lives for ever, and keeps its table.
struct generated_enum {
    Class_Generic handle() const noexcept { return cls->handle(); }

    object_value_class* cls;
    enum_table const* table;
};

/// The steps that the generators of integer and of string enumerations share, in the order of their use.
/// The class object exists from the start, so that its members can refer to it.
class enum_generation {
public:
    enum_generation(enum_description const& description, Class_Generic const& interface);

    generated_enum target() const noexcept { return {&*class_, table_.get()}; }

    /// Declares an independent method in place of the interface's.
    method_builder& replace(method_name const& name, I_Callable_Generic function, char const* signature = nullptr);
    void replace_try_from(I_Callable_Generic function);
    class_builder& members() noexcept { return builder_; }

    /// From here on the class can have instances.
    void define(size_t constant_count);

    /// Makes the constant a property of the class and of its values.
    void add_constant(String const& name, String const& label, Any const& value);

    /// Likewise a tuple with one column of the table, under the name of the interface's property.
    template <class Element, class Column>
    void add_list(meta_property_untyped name, Column enum_table::constant::* column) {
        value_vector items;
        for (enum_table::constant const& constant : table_->constants()) items.push_back(constant.*column);
        auto const list = as_handle<I_Sequence<Element>>(tuple_of(std::move(items), &Element::getType));
        replace_property(name, closure([list] { return list; }));
    }

    /// Calling the class calls `constructor`. As a type it accepts what `accepts` does, and what conforms to `plain`.
    Class_Generic finish(I_Callable_Generic constructor, I_Callable_Generic accepts, type_getter plain);

private:
    static Any tuple_of(value_vector items, type_getter element);
    void replace_property(meta_property_untyped name, I_Callable_Generic const& getter);
    void add_to_class_object(meta_property_untyped name, Property const& property);

    definition_guard const guard_;
    enum_description const& description_;
    Class_Generic const interface_;
    instance_ptr<object_value_class> const class_;
    std::shared_ptr<enum_table> const table_ = std::make_shared<enum_table>();
    class_builder builder_;
};

}  // namespace quor::internal
