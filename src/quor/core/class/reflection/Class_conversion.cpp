#include "quor/builtins/logging/logger_filter_guard.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/class/Class.h"
#include "quor/core/class/conversion.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/signature/Parameter.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/recursion_guard.h"

namespace quor {
namespace {

std::optional<Any> if_of_class(Any result, Class_Generic const& cls) {
    return kind_of(internal::unless_out_of_memory(result), cls) ? std::optional(std::move(result)) : std::nullopt;
}

std::optional<Any> try_from(Class_Generic const& cls, Any const& value) {
    I_Callable_Generic const* const hook = internal::class_object(cls).method_slot(Any::$__tryFrom__);
    return hook ? if_of_class((*hook)(value, cls), cls) : std::nullopt;
}

/// Whether a call needs nothing after the parameter at `position`, and that parameter accepts the value as it is.
bool takes_alone(I_Callable_Generic const& callable, int32_t position, Any const& value) {
    if (callable.parameterCount() <= position || callable.requiredParameterCount() > position + 1) return false;
    try {
        std::vector<Parameter> const parameters = callable.signature().parameter_vector();
        return std::ssize(parameters) > position && parameters[position].type().matches(value);
    } catch (Error const&) {
        return false;  // Its declared signature does not resolve.
    }
}

std::optional<Any> construct_implicit_single(Class_Generic const& cls, Any const& value,
                                             I_Callable_Generic const& callable, bool is_factory) {
    bool const makes_instance = is_factory || callable.isIndependent();
    if (!takes_alone(callable, makes_instance ? 0 : 1, value)) return std::nullopt;

    internal::logger_filter_guard const mute;
    return if_of_class(makes_instance ? callable(value) : cls(value), cls);
}

std::optional<Any> construct_implicit(Class_Generic const& cls, Any const& value) {
    internal::object_value_class const& object = internal::class_object(cls);
    I_Callable_Generic const factory = object.factory();
    I_Callable_Generic const* const callable = factory ? &factory : object.method_slot(Any::$__init__);
    if (!callable) return std::nullopt;

    bool const is_factory = callable == &factory;
    auto const* const overloads = internal::callable_if<internal::object_value_multimethod>(*callable);
    if (!overloads) return construct_implicit_single(cls, value, *callable, is_factory);
    for (Any const& overload : overloads->functions())
        if (auto instance = construct_implicit_single(cls, value, I_Callable_Generic::cast(overload), is_factory))
            return instance;
    return std::nullopt;
}

}  // namespace

std::optional<Any> internal::try_convert_to(Any const& value, Class_Generic const& cls) {
    Option<I_Callable_Generic> const hook = method_of(value, Any::$__tryConvertTo__);
    return hook ? if_of_class(hook.unwrap().callOn(value, cls), cls) : std::nullopt;
}

Type internal::as_type_argument(Any const& value) {
    if (auto const cls = Class_Generic::cast(value)) return Type(cls);
    if (auto const predicate = I_Callable<Boolean>::cast(value)) return Type(predicate);
    return Type::cast(value);
}

Result<Any> Class_Generic::coerce(Any const& value) const {
    if (!*this) return BadArgument(Class_Generic::getType(), *this);
    if (kind_of(value, *this)) return value;

    // A hook whose own parameter is of this class asks for the same coercion again.
    internal::recursion_guard const guard(internal::recursive_operation::coercion, get(), value.get());
    if (guard.refused()) return UnsupportedConversion();

    std::optional<Any> converted = internal::try_convert_to(value, *this);
    if (!converted) converted = try_from(*this, value);
    if (!converted) converted = construct_implicit(*this, value);
    return converted ? std::move(*converted) : UnsupportedConversion();
}

Result<Any> Class_Generic::allocateInstance() const noexcept {
    return internal::catching([this]() -> Result<Any> {
        internal::object_value_class& cls = internal::class_object(*this);
        if (cls.parameter_count() != 0) return Error("Unable to allocate instance of generic."_string);
        if (I_Callable_Generic const factory = cls.factory()) return factory();
        if (cls.is_abstract()) {
            return Error("[{}] Unable to allocate instance of the abstract class, {}"_string.arg(
                cls.name(), cls.unimplemented_members()));
        }
        return Any(internal::object_value_instance::create(cls));
    });
}

}  // namespace quor
