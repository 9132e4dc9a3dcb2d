#include "quor/core/class/builders/method_builder.h"

#include "quor/builtins/logging/logging.h"
#include "quor/builtins/members/accessors.h"
#include "quor/builtins/members/properties.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/Property.h"
#include "quor/core/object/example_list.h"
#include "quor/core/signature/Signature.h"

namespace quor::internal {
namespace {

void report(String const& mistake) { log_error("[method_builder::operator I_Callable] {}"_string.arg(mistake)); }

void report_unable_to_update(char const* what) {
    report("Unable to update {} of the source function."_string.arg(what));
}

/// False when the target has no such property, or it is read-only.
bool try_setter(Any const& target, meta_property_untyped name, String const& value) {
    auto const property = as_handle<Property>(property_of(target, name));
    auto const setter = as_handle<I_Callable_Generic>(property ? Any(property.setter()) : Any());
    if (setter) (void)setter(target, value);
    return static_cast<bool>(setter);
}

}  // namespace

method_builder::method_builder(method_name const& name) : name_(name.interned()) {}

method_builder& method_builder::func(I_Callable_Generic function) {
    function_ = std::move(function);
    return *this;
}

method_builder& method_builder::get(field_reference const& field) {
    return func(make_field_getter(field.name, field.index, field.type));
}

method_builder& method_builder::set(field_reference const& field) {
    return func(make_field_setter(field.name, field.index, field.type, {}));
}

method_builder& method_builder::constant(Any value) { return func(make_constant_callable(std::move(value))); }

method_builder& method_builder::signature(text signature) {
    signature_ = signature.string();
    return *this;
}

method_builder& method_builder::signature(Signature const& signature) {
    signature_ = signature;
    if (defaults_.empty()) defaults_ = signature.default_vector();
    return *this;
}

method_builder& method_builder::assign_defaults(std::vector<Any> values) {
    defaults_ = std::move(values);
    return *this;
}

method_builder& method_builder::independent() {
    independent_ = true;
    return *this;
}

method_builder& method_builder::overrides(Class_Generic parent) {
    overridden_parent_ = std::move(parent);
    return *this;
}

method_builder& method_builder::final() {
    final_ = true;
    return *this;
}

I_Callable_Generic method_builder::build() const {
    auto function = function_ ? as_handle<I_Callable_Generic>(function_) : make_abstract_callable(result_);
    decorate(function);
    return function;
}

void method_builder::decorate(I_Callable_Generic const& target) const {
    if (auto* callable = target.object_if<object_value_callable>()) return decorate_object(*callable);
    decorate_other(target);
}

void method_builder::decorate_object(object_value_callable& target) const {
    for (auto const& [name, value] : annotations_) target.annotations().set(name, value);
    if (doc_ && !doc_.unwrap().isEmpty()) target.set_doc(trimmed_doc());
    if (examples_) target.annotations().set_examples(examples_);
    if (importance_) target.set_importance(*importance_);
    target.set_independent(independent_);

    if (!name_.view().empty()) {
        if (String const current = target.name(); !current.isEmpty() && current != name())
            report("The source function already has another name: {}."_string.arg(current));
        target.rename(name());
    }
    if (signature_) target.set_signature_stored_unsafe(signature_);
    if (!defaults_.empty()) target.set_defaults(defaults_);  // They replace the signature's.
}

void method_builder::decorate_other(I_Callable_Generic const& target) const {
    if (I_HasAnnotations const annotated = I_HasAnnotations::cast(target)) {
        for (auto const& [name, value] : annotations_) annotated.setAnnotation(name, value);
        if (examples_) annotated.setAnnotation(examples_annotation(), examples_.object<example_list>().to_map());
    }
    if (doc_ && !doc_.unwrap().isEmpty()) {
        I_HasDoc const documented = I_HasDoc::cast(target);
        if (!documented || (documented.doc() != trimmed_doc() && !try_setter(target, "doc", trimmed_doc())))
            report_unable_to_update("documentation");
    }
    if (importance_) target.setImportanceLevel(*importance_);
    target.setIndependent(independent_);

    I_HasName const named = I_HasName::cast(target);
    if (!name_.view().empty() && (!named || (named.name() != name() && !try_setter(target, "name", name()))))
        (void)insert_property_value(target, "name", name());
    if (!defaults_.empty()) report_unable_to_update("optional parameters");
    if (signature_) report_unable_to_update("signature");
}

}  // namespace quor::internal
