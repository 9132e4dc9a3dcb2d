#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/members/accessors.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/definition/member_definition.h"
#include "quor/core/container/object_value_hash_map.h"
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

String name_of(Any const& value) {
    if (auto const* callable = value.object_if<object_value_callable>()) return callable->name();
    I_HasName const named = I_HasName::cast(value);
    return named ? named.name() : String();
}

String doc_of(Any const& value) {
    if (auto const* callable = value.object_if<object_value_callable>()) return callable->doc().unwrapOr();
    I_HasDoc const documented = I_HasDoc::cast(value);
    return documented ? documented.doc() : String();
}

void copy_annotations(Any const& from, Any const& to) {
    I_HasAnnotations const source = I_HasAnnotations::cast(from);
    I_HasAnnotations const target = I_HasAnnotations::cast(to);
    if (!source || !target || source.get() == target.get()) return;
    Any const annotations = source.annotations();
    if (auto const* map = annotations.object_if<object_value_hash_map>())
        for (auto const& [name, value] : map->copy_pairs_unsafe()) target.setAnnotation(name.asOr<String>(), value);
}

I_Callable_Generic copy_described_like(I_Callable_Generic const& method, I_Callable_Generic const& model) {
    I_Cloneable const cloneable = I_Cloneable::cast(method);
    auto copy = I_Callable_Generic::cast(cloneable ? Any(cloneable.clone()) : Any());
    if (!copy) copy = method.bindMultipleArgumentsImpl({});
    copy.setIndependent(method.isIndependent());  // A binding is made independent, and would never get `self`.
    copy_annotations(method, copy);
    copy.setDeclaringContext(method.declaringContext());

    if (auto* callable = copy.object_if<object_value_callable>(); callable && model) {
        callable->set_declaring_context(model.declaringContext());
        if (String doc = doc_of(model); !doc.isEmpty()) callable->set_doc(std::move(doc));
        if (int32_t const level = model.importanceLevel(); level != kImportanceDefault) callable->set_importance(level);
    }
    return copy;
}

Property copy_described_like(Property const& property, Property const& model) {
    Property copy = property.clone();
    if (!model) return copy;
    if (String const doc = model.doc(); !doc.isEmpty()) copy.setDoc(doc);
    if (model.importanceLevel() != kImportanceDefault) copy.setImportanceLevel(model.importanceLevel());
    return copy;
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
