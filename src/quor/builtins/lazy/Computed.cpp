#include "quor/builtins/lazy/Computed.h"

#include <algorithm>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

/// A function and its arguments, some of them lazy, as one callable without parameters.
class object_value_propagated_lazy final : public object_value_callable {
public:
    object_value_propagated_lazy(I_Callable_Generic function, value_vector arguments)
        : function_(std::move(function)), arguments_(std::move(arguments)) {
        set_declaring_context(function_.declaringContext());
        if (I_HasDoc const documented = I_HasDoc::cast(function_)) set_doc(documented.doc());
        if (I_HasName const named = I_HasName::cast(function_)) rename(named.name());
    }

    std::vector<Type> generate_signature(std::vector<String>*) const override { return {result_type()}; }
    int32_t parameter_count() const override { return 0; }
    bool has_variadic_parameters() const override { return false; }
    Type result_type() const override { return function_.resultType(); }
    bool is_same(object_value_callable const&) const override { return false; }

    instance_ptr<object_value_callable> clone() const override {
        return {unchecked, make_object<object_value_propagated_lazy>(function_, arguments_)};
    }

private:
    Result<Any> invoke(argument_span arguments) override {
        return arguments.empty() ? function_.callWith(argument_span(arguments_)) : invoke_with_optional(arguments);
    }

    I_Callable_Generic const function_;
    value_vector const arguments_;
};

}  // namespace

Computed_Generic Computed_Generic::createInstance(Any value) {
    return as_handle<Computed_Generic>(make_object<object_value_computed>(std::in_place, std::move(value)));
}

Computed_Generic Computed_Generic::createInstance(Policy policy, I_Callable_Generic function, argument_span arguments) {
    return as_handle<Computed_Generic>(
        make_object<object_value_computed>(policy, std::move(function), value_vector(arguments)));
}

void Computed_Generic::evaluateAsync(Option<I_Callable<None>> const& callback) const {
    if (*this) return engine().evaluate_async(as_handle<I_Callable_Generic>(callback));
    createInstance(Any()).evaluateAsync(callback);
}

Option<List<Any>> Computed_Generic::sourceArguments() const {
    if (!*this) return {};
    value_vector arguments = engine().source_args();
    if (!sourceFunction()) return {};
    return as_handle<List<Any>>(object_value_list::create(std::move(arguments)));
}

Result<Any> Computed_Generic::mapImpl(I_Callable<Any> const& function) const {
    if (isEvaluated()) return function(evaluate());
    return createInstance(Policy::LAZY, function, {*this});
}

Result<Any> Computed_Generic::multiMapImpl(I_Callable<Any> const& function, std::initializer_list<Any> arguments) {
    auto const is_lazy = [](Any const& argument) { return resolve_if_weak(argument).is(object_kind::computed); };
    if (std::ranges::none_of(arguments, is_lazy)) return function.callWith(argument_span(arguments));
    return createInstance(
        Policy::LAZY, as_handle<I_Callable_Generic>(make_object<object_value_propagated_lazy>(function, arguments)));
}

Computed_Generic Computed_Generic::cast(Any const& value) {
    for (prototype_walk walk(resolve_if_weak(value), prototype_walk::unwrapping::none); walk;
         walk.go_to(resolve_if_weak(walk->get()->prototype())))
        if (walk->is(object_kind::computed)) return as_handle<Computed_Generic>(*walk);
    return empty_handle<Computed_Generic>();
}

bool Computed_Generic::castInstance(Any const& value, Type const& result) {
    return value.object<object_value_computed>().source_result_type().conformsTo(result);
}

bool Computed_Generic::castInstance(Policy policy, Any const& value, Type const& result) {
    return value.object<object_value_computed>().policy() == policy && castInstance(value, result);
}

}  // namespace quor
