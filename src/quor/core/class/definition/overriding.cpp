#include "quor/builtins/members/accessors.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/signature/inherited_signature.h"

namespace quor::internal {
namespace {

void inherit_signature(object_value_callable& child, I_Callable_Generic const& parent) {
    auto const* native = parent.object_if<object_value_callable>();
    if (!native) {
        Signature const signature = parent.signature();
        child.set_signature_stored_unsafe(signature);
        if (child.defaults_count() == 0) child.set_defaults_raw(signature.default_vector());
        return;
    }

    if (native->signature_stored() && !native->is_multimethod() && !child.is_multimethod() &&
        (is_abstract_callable(*borrowed<Any>(&child)) || child.parameter_count() == native->parameter_count())) {
        child.set_signature_stored_unsafe(make_object<inherited_signature>(parent));
    }
    if (child.defaults_count() == 0) child.set_defaults_raw(native->defaults());
}

}  // namespace

String doc_of(Any const& value) {
    if (auto const* callable = value.object_if<object_value_callable>()) return callable->doc().unwrapOr();
    I_HasDoc const documented = I_HasDoc::cast(value);
    return documented ? documented.doc() : String();
}

void update_child_method(I_Callable_Generic const& child, I_Callable_Generic const& parent) {
    auto* const overriding = child.object_if<object_value_callable>();
    if (!overriding || child.get() == parent.get()) return;

    if (!overriding->signature_stored()) inherit_signature(*overriding, parent);
    if (doc_of(child).isEmpty())
        if (String doc = doc_of(parent); !doc.isEmpty()) overriding->set_doc(std::move(doc));

    auto const* overridden = parent.object_if<object_value_callable>();
    if (overridden && overriding->importance() == kImportanceDefault)
        overriding->set_importance(overridden->importance());
}

void update_child_property(Property const& child, Property const& parent) {
    if (child.doc().isEmpty()) child.setDoc(parent.doc());
    if (child.importanceLevel() == kImportanceDefault)
        Property::$_importance.store(child, Property::$_importance.raw(parent));
}

}  // namespace quor::internal
