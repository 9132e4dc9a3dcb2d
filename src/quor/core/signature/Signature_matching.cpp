#include <algorithm>

#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

using type_span = std::span<Type const>;

bool conforms(Type const& type, Type const& other) { return type.conformsTo(other); }

/// Position by position, as far as both reach.
bool leading_types_conform(type_span given, type_span taken) {
    size_t const count = std::min(given.size(), taken.size());
    return std::ranges::equal(given.first(count), taken.first(count), conforms);
}

Option<Type> trailing_element_type(type_span types) {
    return types.empty() ? Option<Type>() : variadic_element_type(types.back());
}

/// Whether a callable that takes these parameters, of which the last have defaults, accepts the given arguments.
bool accepts_arguments(type_span given, type_span taken, size_t default_count) {
    if (Option<Type> const element = trailing_element_type(given)) {
        size_t const fixed = given.size() - 1;
        return fixed <= taken.size() && leading_types_conform(given.first(fixed), taken) &&
               std::ranges::all_of(taken.subspan(fixed), [&](Type const& type) {
                   return conforms(element.unwrap(), type) || conforms(given.back(), type);
               });
    }

    if (Option<Type> const element = trailing_element_type(taken)) {
        size_t const fixed = taken.size() - 1;
        // Too few arguments are accepted here: the call reports those that are missing.
        if (given.size() < fixed) return true;
        return leading_types_conform(given, taken.first(fixed)) &&
               std::ranges::all_of(given.subspan(fixed),
                                   [&](Type const& type) { return conforms(type, element.unwrap()); });
    }

    return given.size() <= taken.size() && taken.size() <= given.size() + default_count &&
           leading_types_conform(given, taken);
}

}  // namespace

bool Signature::matches(I_Callable_Generic const& callable) const noexcept try {
    if (callable.parameterCount() < 0) return true;

    if (auto const* multimethod = callable_if<object_value_multimethod>(callable)) {
        recursion_guard const guard(recursive_operation::conformance, get(), callable.get());
        return !guard.refused() && std::ranges::any_of(multimethod->functions(), [&](Any const& overload) {
            return matches(as_handle<I_Callable_Generic>(overload));
        });
    }

    if (!callable.resultType().conformsTo(resultType())) return false;
    Signature const offered = callable.signature();
    return accepts_arguments(parameter_type_vector(), offered.parameter_type_vector(), offered.default_vector().size());
} catch (...) {
    return false;  // A callable whose own signature is faulty fits none.
}

bool Signature::isSpecializes(Signature const& other) const {
    return resultType().conformsTo(other.resultType()) &&
           std::ranges::equal(parameter_type_vector(), other.parameter_type_vector(), conforms);
}

Signature Signature::bindInstance(Class_Generic const& cls, Option<Class_Generic> const& defining_class,
                                  bool with_self) const {
    object_value_class const* supplier =
        defining_class ? find_instantiation(class_object(cls), &class_object(defining_class.unwrap())) : nullptr;
    auto const bind = [&](Type const& type) {
        return bind_type_variables(type, supplier ? *supplier : class_object(cls), with_self ? Any() : Any(cls));
    };

    std::vector<Parameter> bound;
    for (Parameter const& parameter : parameter_vector())
        bound.push_back(Parameter(parameter.name(), bind(parameter.type())).setOptional(parameter.isOptional()));
    return Signature(bind(resultType()), bound, default_vector());
}

}  // namespace quor
