#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"

namespace quor {

using namespace internal;

namespace {

using annotation_map = HashMap<String, Any>;

/// The store of a callable or a class.
std::optional<annotation_slot> native_annotations(Any const& value) noexcept {
    if (auto const* callable = value.object_if<object_value_callable>()) return callable->annotations();
    if (auto const* cls = value.object_if<object_value_class>()) return cls->own_annotations();
    return std::nullopt;
}

bool is_annotation_map(Any const& value) {
    auto const* map = value.object_if<object_value_hash_map>();
    return map && map->keys_type() == String::getType() && map->values_type() == Any::getType();
}

bool is_annotated_instance(Any const& value) {
    return value.is(object_kind::instance) && I_HasAnnotations::definition.cast(value);
}

void define_has_annotations(class_builder& c) {
    c.abstract().doc("Objects with annotations.");

    c.abstract_method<Any>(I_HasAnnotations::$annotationValue, "( self: @Self, name: String ) -> Any")
        .importance(kImportanceSecondary)
        .doc("Returns annotation value by name, if any.");
    c.abstract_method<Boolean>(I_HasAnnotations::$hasAnnotation, "( self: @Self, name: String ) -> Boolean")
        .importance(kImportanceSecondary)
        .doc("Returns TRUE if annotation with this name exists.");
    c.abstract_method<None>(I_HasAnnotations::$removeAnnotation, "( self: @Self, name: String )")
        .importance(kImportanceSecondary)
        .doc("Removes annotation by name.");
    c.abstract_method<None>(I_HasAnnotations::$setAnnotation, "( self: @Self, name: String, value: Any )")
        .importance(kImportanceSecondary)
        .doc("Adds or replaces annotation value by name.");

    c.abstract_property<annotation_map>(I_HasAnnotations::$$annotations)
        .importance(kImportanceSecondary)
        .doc("Annotation values keyed by annotation name.");
}

}  // namespace

I_HasAnnotations I_HasAnnotations::cast(Any const& value) {
    constexpr cast_rule kRule{.kinds = {object_kind::callable, object_kind::class_}, .test = is_annotated_instance};
    return as_handle<I_HasAnnotations>(cast_by_rule(value, kRule));
}

Option<Any> I_HasAnnotations::annotationValue(String const& name) const {
    if (auto const* cls = object_if<object_value_class>()) return cls->annotation_value(name);
    if (auto const store = native_annotations(*this)) return store->value(name);
    return $annotationValue.dispatch(*this, name);
}

bool I_HasAnnotations::hasAnnotation(String const& name) const {
    if (auto const* cls = object_if<object_value_class>()) return cls->has_annotation(name);
    if (auto const store = native_annotations(*this)) return store->contains(name);
    return $hasAnnotation.dispatch(*this, name).evaluate().isTrue();
}

void I_HasAnnotations::removeAnnotation(String const& name) const {
    if (auto const store = native_annotations(*this)) {
        store->remove(name);
    } else {
        (void)$removeAnnotation.dispatch(*this, name);
    }
}

void I_HasAnnotations::setAnnotation(String const& name, Any const& value) const {
    if (name.isEmpty()) return;
    if (auto const store = native_annotations(*this)) {
        store->set(name, value);
    } else {
        (void)$setAnnotation.dispatch(*this, name, value);
    }
}

annotation_map I_HasAnnotations::annotations() const {
    if (auto const* cls = object_if<object_value_class>()) return cls->annotations();
    if (auto const store = native_annotations(*this)) return store->copy();
    Any map = unwrap($$annotations.read_by_slot(*this));
    return is_annotation_map(map) ? as_handle<annotation_map>(std::move(map)) : annotation_map();
}

constinit native_class I_HasAnnotations::definition{kCast,
                                                    {.name = "I_HasAnnotations", .define = define_has_annotations}};

}  // namespace quor
