#include "quor/core/type/Type.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/Module.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/kinds/Untyped.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

template <class T>
Option<T> only_part_if(Type const& type, part_kind kind) {
    Any part = only_part(type);
    return as_handle<Option<T>>(kind_of_part(part) == kind ? std::move(part) : Any());
}

}  // namespace

value_vector internal::type_parts_unsafe(Type const& type) {
    borrowed<Any> const parts = constant_field(type, Type::$_parts);
    auto const* list = parts->object_if<object_value_list>();
    return list ? value_vector(list->items_unsafe()) : value_vector();  // It is frozen.
}

Any internal::only_part(Type const& type) {
    value_vector parts = type_parts_unsafe(type);
    return parts.size() == 1 ? std::move(parts.front()) : Any();
}

bool internal::is_matching_class(Any const& value, Class_Generic const& cls) {
    if (class_object(cls).table_owner().members().type_mask_function) return Type(cls).matches(value);
    return kind_of(value, cls);
}

bool Type::matches(Any const& value) const {
    Type const kept = *this;  // The predicate may drop it.
    if (holds_for(*this, value)) return true;
    if (!value || !value.get()->has_prototype() || !toClass()) return false;

    for (prototype_walk walk(value.get()->prototype(), prototype_walk::unwrapping::none); walk; walk.next())
        if (holds_for(*this, *walk)) return true;
    return false;
}

Option<Class_Generic> Type::toClass() const { return only_part_if<Class_Generic>(*this, part_kind::class_); }

Option<I_Callable<Boolean>> Type::toCallable() const {
    if (Any cls = toClass()) return as_handle<Option<I_Callable<Boolean>>>(std::move(cls));
    return only_part_if<I_Callable<Boolean>>(*this, part_kind::predicate);
}

Option<TypeValue> Type::toTypeValue() const { return only_part_if<TypeValue>(*this, part_kind::value); }

Option<TypeVariable> Type::toTypeVariable() const { return only_part_if<TypeVariable>(*this, part_kind::variable); }

List<TypePart> Type::parts() const {
    return as_handle<List<TypePart>>(object_value_list::create(type_parts_unsafe(*this), &TypePart::getType));
}

CppCallable<Boolean> Type::predicate() const {
    Any test = $_predicate.raw(*this);
    return as_handle<CppCallable<Boolean>>(test.is(object_kind::callable) ? std::move(test) : Any());
}

uint8_t Type::flags() const noexcept {
    Any const flags = $_flags.raw(*this);
    auto const* number = flags.object_if<object_value_integer_base>();
    return number ? static_cast<uint8_t>(number->to_int64()) : 0;
}

// Each is one shared Type, which exists before any other.
bool Type::isAny() const noexcept { return get() && get() == Any::getType().get(); }
bool Type::isUntyped() const noexcept { return get() && get() == Untyped::getType().get(); }

void Type::rename(String name) const {
    $_flags.store(*this, flags() | static_cast<int>(type_flags_t::ExplicitName));
    $_name.store(*this, std::move(name));
}

String Type::doc() const { return $_doc.raw(*this).asOr<String>(); }

void Type::setDoc(String doc) const { $_doc.store(*this, std::move(doc)); }

Union<Class_Generic, Module, None> Type::declaringContext() const {
    return Union<Class_Generic, Module, None>::cast($_decl.raw(*this));
}

void Type::setDeclaringContext(Union<Class_Generic, Module, None> const& context) const {
    $_decl.store(*this, context);
}

void Type::setAnnotation(String const& name, Any const& value) const {
    instance_annotations(*this, $_annotations).set_unless_equal(name, value);
}

}  // namespace quor
