#include "quor/builtins/enums/Importance.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/module/Module.h"
#include "quor/core/signature/Parameter.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/recursion_guard.h"

namespace quor {
namespace {

using namespace internal;
using context_handle = Union<Class_Generic, Module, None>;

int32_t number_or(Any const& value, int32_t fallback) {
    Integer const number = Integer::cast(value);
    return number ? static_cast<int32_t>(number.value()) : fallback;
}

/// A count of a callable value that is no callable object.
int32_t count_parameters(I_Callable_Generic const& self, int32_t (I_Callable_Generic::*count)() const,
                         meta_property<Any> const& property) {
    auto const* cls = self.object_if<object_value_class>();
    if (!cls) return number_or(property.dispatch(self), 0);
    if (cls->parameter_count() != 0) return cls->parameter_count();

    // An extension can make a class its own `__init__`.
    recursion_guard const guard(recursive_operation::reflection, cls, &property);
    I_Callable_Generic const* init = cls->method_slot(Any::$__init__);
    if (!init || guard.refused()) return 0;
    int32_t const declared = (init->*count)();
    return declared >= 1 && !init->isIndependent() ? declared - 1 : declared;
}

/// A callable or a Type that a constant gives is declared where the constant is, unless it has a context already.
void share_context(Any const& value, context_handle const& context) {
    recursion_guard const guard(recursive_operation::reflection);  // Constants may hold each other to any depth.
    if (guard.refused()) return;
    if (value.is(object_kind::callable) || value.is(object_kind::class_) ||
        is_instance_of(value, builtin_class::I_Callable)) {
        auto const callable = as_handle<I_Callable_Generic>(value);
        if (!callable.declaringContext()) callable.setDeclaringContext(context);
    } else if (is_instance_of(value, builtin_class::Type)) {
        auto const type = as_handle<Type>(value);
        if (!type.declaringContext() && !type.toClass()) type.setDeclaringContext(context);
    }
}

}  // namespace

int32_t I_Callable_Generic::parameterCount() const {
    if (auto const* callable = object_if<object_value_callable>()) return callable->parameter_count();
    return count_parameters(*this, &I_Callable_Generic::parameterCount, $$parameterCount);
}

int32_t I_Callable_Generic::requiredParameterCount() const {
    if (auto const* callable = object_if<object_value_callable>()) return callable->required_parameter_count();
    return count_parameters(*this, &I_Callable_Generic::requiredParameterCount, $$requiredParameterCount);
}

bool I_Callable_Generic::hasVariadicParameters() const {
    if (auto const* callable = object_if<object_value_callable>()) return callable->has_variadic_parameters();
    return $$hasVariadicParameters.dispatch(*this).evaluate().isTrue();
}

Type I_Callable_Generic::resultType() const {
    if (auto const* callable = object_if<object_value_callable>()) return callable->result_type();
    if (auto const* cls = object_if<object_value_class>())
        return cls->type_arguments().empty() ? Type(cls->handle()) : cls->type_arguments()[0];
    Type const declared = Type::cast($$resultType.dispatch(*this));
    return declared ? declared : Undefined::getType();
}

Signature I_Callable_Generic::signature() const {
    if (auto const* callable = object_if<object_value_callable>()) return callable->signature();
    Any const given = $$signature(*this).evaluate();
    // One without the property, such as a class, has no parameters to tell of.
    if (Error const failure = Error::cast(given); failure && property_of(*this, $$signature)) throw failure;
    String const text = String::cast(given);
    Signature const declared = text ? Signature::fromString(text).unwrap() : Signature::cast(given);
    return declared ? declared : Signature(resultType(), std::span<Parameter const>());
}

bool I_Callable_Generic::isIndependent() const {
    if (auto const* callable = object_if<object_value_callable>()) return callable->is_independent();
    return is(object_kind::class_) || $$isIndependent(*this).evaluate().isTrue();
}

void I_Callable_Generic::setIndependent(bool independent) const {
    if (auto* callable = object_if<object_value_callable>()) return callable->set_independent(independent);
    setPropertyValue($$isIndependent, independent);
}

context_handle I_Callable_Generic::declaringContext() const {
    if (auto const* callable = object_if<object_value_callable>()) return {unchecked, callable->declaring_context()};
    if (auto const* cls = object_if<object_value_class>()) return {unchecked, cls->declaring_context()};
    return context_handle::cast($$declaringContext(*this));
}

void I_Callable_Generic::setDeclaringContext(context_handle const& context) const {
    if (auto* cls = object_if<object_value_class>()) {
        cls->set_declaring_context(context);
    } else if (auto* callable = object_if<object_value_callable>()) {
        if (callable->is_value()) share_context(object<object_value_callable_constant>().value(), context);
        callable->set_declaring_context(context);
    } else if (*this) {
        setPropertyValue($$declaringContext, context);
    }
}

int32_t I_Callable_Generic::importanceLevel() const {
    if (auto const* callable = object_if<object_value_callable>()) return callable->importance();
    if (!is(object_kind::class_)) return number_or(*this ? fieldValue($_importance) : Any(), kImportanceDefault);
    for (auto const* cls = object_if<object_value_class>(); cls; cls = cls->generic_class())
        if (cls->importance() >= 0) return cls->importance();
    return kImportanceDefault;
}

void I_Callable_Generic::setImportanceLevel(int32_t level) const {
    if (auto* callable = object_if<object_value_callable>()) return callable->set_importance(level);
    if (auto* cls = object_if<object_value_class>()) return cls->set_importance(level);
    Importance const value(level);
    is(object_kind::instance) ? setFieldValue($_importance, value) : setPropertyValue($$importance, value);
}

Importance I_Callable_Generic::importance() const { return Importance(importanceLevel()); }

void I_Callable_Generic::setImportance(Importance const& importance) const {
    setImportanceLevel(number_or(importance, kImportanceDefault));
}

String invokable_name_prefix(I_Callable_Generic const& callable) {
    Any const context = callable.declaringContext();
    String const scope = context.is(object_kind::none) ? String() : "{}."_string.arg(name_of(context));
    I_HasName const named = I_HasName::cast(callable);
    return "[{}{}] "_string.arg(scope, named ? named.name() : "<anonymous function>"_string);
}

}  // namespace quor
