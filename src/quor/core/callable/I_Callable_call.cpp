#include "quor/builtins/collections/List.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/Class.h"
#include "quor/core/class/conversion.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

Any instantiate(object_value_class& generic, argument_span arguments) {
    type_vector types;
    for (Any const& argument : arguments) {
        types.push_back(as_type_argument(argument));
        if (!types.back()) return Error("[{}] Expected typemasks as arguments."_string.arg(generic.name()));
    }
    return generic.instantiate(std::move(types));
}

Any construct(object_value_class& cls, argument_span arguments) {
    auto const instance = object_value_instance::create(cls);
    init_fields(cls, instance, *instance);

    if (I_Callable_Generic const* init = cls.method_slot(Any::$__init__)) {
        Any result = init->call_on(instance, arguments);
        // A function that returns nothing gives None or, in JavaScript, Undefined.
        bool const is_nothing = result.is(object_kind::none) || result.is(object_kind::undefined);
        if (!is_nothing && result.get() != instance.get()) return result;
    } else if (!arguments.empty()) {
        return Error("[{}] Unexpected arguments on construct instance of the class."_string.arg(cls.name()));
    }

    for (I_Callable_Generic const& post_initializer : cls.members().post_initializers)
        if (Error error = Error::cast(post_initializer(instance))) return error;
    return instance;
}

/// A class whose instances come from other objects says so where its constructor would be documented.
Error error_abstract(object_value_class const& cls) {
    I_Callable_Generic const* const init = cls.find_abstract_method(Any::$__init__);
    String const origin = init ? I_HasDoc::cast(*init).doc() : String();
    return Error("[{}] Unable to create instance of the abstract class, {}{}{}"_string.arg(
        cls.name(), cls.unimplemented_members(), origin.isEmpty() ? "" : "\n", origin));
}

Any call_class(object_value_class& cls, argument_span arguments) {
    if (cls.parameter_count() != 0) return instantiate(cls, arguments);
    if (cls.is_abstract()) return error_abstract(cls);
    if (I_Callable_Generic const factory = cls.factory()) return factory.call(arguments);
    return construct(cls, arguments);
}

Any call_class_or_instance(Any const& target, argument_span arguments) {
    if (!target) return Error::internal();
    if (arguments.size() >= kMaxArguments) return Error("The object doesn't provide 'invoke' method");
    if (stack_is_nearly_exhausted()) return error_recursion();
    if (auto* cls = target.object_if<object_value_class>()) return call_class(*cls, arguments);
    if (target.is(object_kind::instance)) return I_Callable_Generic::$call.dispatch(target, List_Generic(arguments));
    return Error::internal();
}

[[gnu::noinline]] Any call_other(Any const& target, argument_span arguments) noexcept {
    return catching([&] { return call_class_or_instance(target, arguments); });
}

/// Whether the map has no value for the name, given what its `get` returned. No special fallback could tell that, since
/// a map may convert the fallback. An Error is either the map's value or a failed look-up.
bool is_absent(I_Map_Generic const& named, String const& name, Any const& found) {
    if (!found.is(object_kind::none) && !is_error_result(found)) return false;
    Result<Boolean> const contained = unless_out_of_memory(named.contains(name));
    return contained.isError() || !contained.unwrap().value();
}

Any call_by_names(I_Callable_Generic const& callable, I_Map_Generic const& named) {
    named_parameters const called = named_parameters_of(callable);
    Any given;
    auto const arranged = arrange_arguments(called, [&](size_t i) {
        String const name = called.parameters[i].name();
        given = unless_out_of_memory(named.get(name, None()));
        return is_absent(named, name, given) ? nullptr : &given;
    });
    if (arranged.known_count < called.parameters.size())
        return Error("{}Unable to get value for: {}."_string.arg(invokable_name_prefix(callable),
                                                                 called.parameters[arranged.known_count].name()));

    // A callable object supplies the rest by itself; a multimethod goes by their number.
    return callable.callWith(callable.is(object_kind::callable) ? arranged.given() : argument_span(arranged.values));
}

}  // namespace

Result<Any> internal::object_value_callable::call(argument_span arguments) noexcept {
    if (stack_is_nearly_exhausted()) [[unlikely]]
        return error_recursion();
    try {
        return invoke(arguments);
    } catch (...) {
        return Error::fromCurrentException();
    }
}

[[gnu::flatten]] Result<Any> I_Callable_Generic::call(argument_span arguments) const noexcept {
    if (auto* callable = object_if<object_value_callable>()) [[likely]]
        return callable->call(arguments);
    return call_other(*this, arguments);
}

[[gnu::flatten]] Result<Any> I_Callable_Generic::call_on(Any const& self, argument_span arguments) const noexcept {
    return catching([&]() -> Result<Any> {
        auto const* native = object_if<object_value_callable>();
        if (arguments.size() > kMaxArguments || (native ? native->is_independent() : isIndependent()))
            return call(arguments);
        borrowed_arguments with_self(self);
        with_self.append(arguments);
        return call(with_self);
    });
}

Result<Any> I_Callable_Generic::callWith(argument_span arguments) const {
    if (arguments.size() > kMaxArguments) return errorTooManyArguments();
    return call(arguments);
}

Result<Any> I_Callable_Generic::callWith(I_Sequence<Any> const& arguments) const {
    Result<Integer> const length = arguments.length().evaluate();
    if (length.isError()) return length.error();
    int64_t const count = length.unwrap().value();
    if (std::cmp_greater(count, kMaxArguments)) return errorTooManyArguments();

    small_vector<Any, kMaxArguments> items;
    for (int64_t index = 0; index < count; ++index) items.push_back(arguments.at(index));
    return call(items);
}

Result<Any> I_Callable_Generic::callWithNamed(I_Map<String, Any> const& arguments) const {
    return catching([&] { return call_by_names(*this, arguments); });
}

Error I_Callable_Generic::errorTooManyArguments() const {
    return Error("{}Too many arguments."_string.arg(invokable_name_prefix(*this)));
}

}  // namespace quor
