#include "quor/builtins/collections/List.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/Class.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

constinit meta_method<Any> const $call{"call"};

Type type_argument(Any const& argument) {
    if (auto const cls = Class_Generic::cast(argument)) return Type(cls);
    if (auto const predicate = I_Callable<Boolean>::cast(argument)) return Type(predicate);
    return Type::cast(argument);
}

Any instantiate(object_value_class& generic, argument_span arguments) {
    type_vector types;
    for (Any const& argument : arguments) {
        types.push_back(type_argument(argument));
        if (!types.back()) return Error("[{}] Expected typemasks as arguments."_string.arg(generic.name()));
    }
    return generic.instantiate(std::move(types));
}

Any construct(object_value_class& cls, argument_span arguments) {
    auto const instance = object_value_instance::create(cls);
    init_fields(cls, instance, *instance);

    if (I_Callable_Generic const* init = cls.method_slot(Any::$__init__)) {
        Any result = init->call_on(instance, arguments);
        if (result && result.get() != instance.get()) return result;
    } else if (!arguments.empty()) {
        return Error("[{}] Unexpected arguments on construct instance of the class."_string.arg(cls.name()));
    }

    for (I_Callable_Generic const& post_initializer : cls.members().post_initializers)
        if (Error error = Error::cast(post_initializer(instance))) return error;
    return instance;
}

Any call_class(object_value_class& cls, argument_span arguments) {
    if (cls.parameter_count() != 0) return instantiate(cls, arguments);
    if (cls.is_abstract())
        return Error("[{}] Unable to create instance of the abstract class, {}"_string.arg(
            cls.name(), cls.unimplemented_members()));
    if (I_Callable_Generic const factory = cls.factory()) return factory.call(arguments);
    return construct(cls, arguments);
}

Any call_class_or_instance(Any const& target, argument_span arguments) {
    if (!target) return Error::internal();
    if (arguments.size() >= kMaxArguments) return Error("The object doesn't provide 'invoke' method");
    if (stack_is_nearly_exhausted()) return error_recursion();
    if (auto* cls = target.object_if<object_value_class>()) return call_class(*cls, arguments);
    if (target.is(object_kind::instance)) return $call.dispatch(target, List_Generic(arguments));
    return Error::internal();
}

}  // namespace

Result<Any> I_Callable_Generic::call(argument_span arguments) const noexcept {
    if (auto* callable = object_if<object_value_callable>()) [[likely]]
        return callable->call(arguments);
    return catching([&] { return call_class_or_instance(*this, arguments); });
}

Result<Any> I_Callable_Generic::call_on(Any const& self, argument_span arguments) const noexcept {
    return catching([&]() -> Any {
        if (arguments.size() > kMaxArguments || isIndependent()) return call(arguments);
        borrowed_arguments with_self(self);
        with_self.append(arguments);
        return call(with_self);
    });
}

}  // namespace quor
