#include "quor/core/class/builders/property_builder.h"

#include <string>

#include "quor/builtins/logging/logging.h"
#include "quor/builtins/members/accessors.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/callable/closure.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/Property.h"
#include "quor/core/text/algorithm/characters.h"

namespace quor::internal {
namespace {

// The signatures of setters. Interned, so that they all share these two.
constinit method_key const kValue{"value"};
constinit method_key const kSelfAndValue{"self, value"};

/// `values` is how many arguments the accessor takes besides `self`.
void prepare_accessor(I_Callable_Generic const& accessor, int32_t values, char const* role) {
    int32_t const count = accessor.parameterCount();
    if (count == values) accessor.setIndependent(true);
    if (count > values + 1 && accessor.requiredParameterCount() > values + 1)
        log_error("[property_builder::{0}] Too many parameters in the {0} function."_string.arg(role));
}

/// "set" and the capitalized name.
String setter_name(std::string_view property) {
    size_t const first = property.empty() ? 0 : first_character_length(property);
    return "set" + to_upper(property.substr(0, first)) + to_lower(property.substr(first));
}

bool protection_from(Any const& given) {
    bool const is_on = Boolean::from(given).value();
    String const text = convert_to<String>(given).unwrapOr();
    // A database value with a text counts as FALSE too, also with "yes".
    if (!is_on && to_lower(text.viewUtf8()) != "false" && convert_to<Float>(text).isError())
        throw BadArgument("Expected TRUE or FALSE but got {}."_string.arg(short_display(given)));
    return is_on;
}

}  // namespace

property_builder::property_builder(property_name const& name) : name_(name.interned()) {}

property_builder& property_builder::getter(I_Callable_Generic getter) {
    prepare_accessor(getter, 0, "getter");
    getter_ = std::move(getter);
    return *this;
}

property_builder& property_builder::setter(I_Callable_Generic setter) {
    prepare_accessor(setter, 1, "setter");
    setter_ = std::move(setter);
    return *this;
}

property_builder& property_builder::get(field_reference const& field) {
    getter_ = make_field_getter(field.name, field.index, field.type);
    return *this;
}

property_builder& property_builder::set(field_reference const& field, Option<String> transaction) {
    setter_ = make_field_setter(field.name, field.index, field.type, transaction);
    return *this;
}

property_builder& property_builder::get_set(field_reference const& field, Option<String> transaction) {
    return get(field).set(field, std::move(transaction));
}

property_builder& property_builder::protects() {
    setter_ = closure([get = as_handle<I_Callable_Generic>(getter_), set = as_handle<I_Callable_Generic>(setter_)](
                          Any const& self, Any const& value) {
        bool const is_missing = is_none(value) || is_undefined(value);
        bool const stays_off = is_missing && !Boolean::from(get(self)).value();
        return set(self, !stays_off && protection_from(value));
    });
    setter_.object<object_value_callable>().set_signature("self, value: Boolean"_string);
    return *this;
}

property_builder& property_builder::get_method(method_name const& method) {
    getter_ = make_method_getter(method.interned());
    return *this;
}

property_builder& property_builder::constant(Any value) {
    getter_ = make_constant_callable(std::move(value));
    return *this;
}

property_builder& property_builder::overrides(Class_Generic parent) {
    overridden_parent_ = std::move(parent);
    return *this;
}

Property property_builder::build() const {
    auto const getter = getter_ ? as_handle<I_Callable_Generic>(getter_) : make_abstract_callable(type_);
    if (auto* callable = getter.object_if<object_value_callable>(); callable && callable->name().isEmpty())
        callable->rename(name());
    if (auto* callable = setter_.object_if<object_value_callable>()) {
        if (callable->name().isEmpty()) callable->rename(setter_name(name_.view()));
        if (!callable->signature_stored())
            callable->set_signature(callable->is_independent() ? kValue.name() : kSelfAndValue.name());
    }

    Property const property(getter, as_handle<I_Callable_Generic>(setter_), trimmed_doc());
    if (importance_) property.setImportanceLevel(*importance_);
    Property::$_annotations.store(property, annotation_map());
    return property;
}

}  // namespace quor::internal
