#include "quor/builtins/collections/List.h"
#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/core/callable/ConstantCallable.h"
#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/callable/bound/object_value_bind_named_args.h"
#include "quor/core/callable/bound/object_value_bind_result_type.h"
#include "quor/core/callable/closure.h"
#include "quor/core/error/Error.h"

namespace quor {

using namespace internal;

I_Callable_Generic I_Callable_Generic::bindSingleArgumentImpl(Any argument) const {
    if (ConstantCallable_Generic::is_constant(*this)) return *this;
    return {unchecked, make_object<object_value_bind_arg>(*this, std::move(argument))};
}

I_Callable_Generic I_Callable_Generic::bindMultipleArgumentsImpl(argument_span arguments) const {
    if (ConstantCallable_Generic::is_constant(*this)) return *this;
    return {unchecked, make_object<object_value_bind_args>(*this, arguments)};
}

Result<I_Callable_Generic> I_Callable_Generic::bindArgumentsFrom(I_Sequence<Any> const& arguments) const {
    Result<List_Generic> const collected = arguments.collect().evaluate();
    if (collected.isError()) return collected.error();
    std::vector<Any> const values = collected.unwrap().copyItems();
    return values.empty() ? *this : bind_leading_arguments(*this, values);
}

Result<I_Callable_Generic> I_Callable_Generic::bindNamedArgumentsFrom(I_Map<String, Any> const& arguments) const {
    return catching([&]() -> Result<I_Callable_Generic> {
        object_value_bind_named_args::named_values values;
        for (Any const& entry : static_cast<I_Iterable_Generic const&>(arguments)) {
            I_Sequence_Generic const pair = convert_to<I_Sequence_Generic>(entry).unwrap();
            values.emplace(Result<String>::from(pair.at(0)).unwrap(), pair.at(1));
        }
        return as_handle<I_Callable_Generic>(make_object<object_value_bind_named_args>(*this, std::move(values)));
    });
}

I_Callable_Generic I_Callable_Generic::bindInstance(Any const& instance) const {
    if (auto const* multimethod = callable_if<object_value_multimethod>(*this))
        return multimethod->has_dependent_functions() ? multimethod->bind_instance(instance) : *this;
    if (isIndependent() || ConstantCallable_Generic::is_constant(*this)) return *this;
    return {unchecked, make_object<object_value_bind_arg>(*this, instance, true)};
}

I_Callable_Generic I_Callable_Generic::bindResultType(Type const& type) const {
    return object_value_bind_result_type::create(*this, type);
}

}  // namespace quor
