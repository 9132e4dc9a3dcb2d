/*
 * Lets C code find, call and make callables. Variadic arguments are first gathered into a vector
 * by their tags, while a sequence is passed on as it is; both ways of calling meet in
 * `call_setting_slot`, which puts the outcome in the thread's error slot. In the other direction,
 * a host's callback is wrapped in a closure that lends it the argument tuple and takes over the
 * reference it returns.
 */
#include <cstdarg>

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/members/methods.h"
#include "quor/capi/boundary.h"
#include "quor/core/callable/closure.h"
#include "quor/core/module/lookup.h"
#include "quor/core/support/keep_loaded.h"
#include "quor/core/support/small_vector.h"

using namespace quor;
using namespace quor::capi;

namespace {

internal::value_vector read_tagged(va_list& list) {
    internal::value_vector values;
    // `va_arg` relies on the tag alone: a value of another type than the case reads, such as a
    // plain `int` after 'i', is undefined behaviour.
    while (int const tag = va_arg(list, int)) {
        switch (tag) {
            case 'b': values.push_back(va_arg(list, int)); break;
            case 'f': values.push_back(va_arg(list, double)); break;
            case 'i': values.push_back(va_arg(list, int64_t)); break;
            case 'o': values.push_back(shared(va_arg(list, Quor_Object*))); break;
            case 's': values.push_back(va_arg(list, char const*)); break;
            case 'u': values.push_back(va_arg(list, char16_t const*)); break;
            case 'w': values.push_back(va_arg(list, wchar_t const*)); break;
            // The next `int` is then read as a tag, so 'x', 'b', 1, 0 gives the single value 1.
            default: break;
        }
    }
    return values;
}

I_Callable_Generic callee(Quor_Object* callable) {
    return argument(callable).as<I_Callable_Generic>("Not a 'I_Callable': {}.");
}

Any call_setting_slot(I_Callable_Generic const& function, auto const& arguments) {
    Any result = function.callWith(arguments);
    set_slot_from(result);
    return result;
}

Any invoke_method_by_name(Any const& object, String const& name, Ellipsis<Any> const& arguments) {
    return call_method(object, internal::sought_method(name), arguments.items());
}

/// Lends the one callable over `Function`.
template <auto Function>
Quor_Object* shared_callable() noexcept {
    // A static in a template exists once for each `Function`, so the callables made here do not
    // share a cell. `constinit` has it ready before any dynamic initialisation runs.
    static constinit internal::once<I_Callable_Generic> cell;
    return quietly([] { return handle_of(cell.get("CppCallable", [] { return closure<Function>(); }).get()); });
}

}  // namespace

Quor_Object* Quor_FindFunction(char const* name) {
    return quietly([&] { return handle_of(find_function(name).get()); });
}

Quor_Object* _Quor_Invoke(Quor_Object* callable, ...) {
    va_list list;
    va_start(list, callable);
    Quor_Object* const result = returning_failure([&] {
        // The vector must outlive the call, which gets only a span over it. Reading inside the
        // lambda lets a throw become the returned Error, with `va_end` still reached.
        internal::value_vector const arguments = read_tagged(list);
        return call_setting_slot(callee(callable), internal::argument_span(arguments));
    });
    va_end(list);
    return result;
}

Quor_Object* Quor_InvokeWith(Quor_Object* callable, Quor_Object* arguments) {
    return returning_failure([&] {
        Any const given = shared(arguments);
        I_Callable_Generic const function = callee(callable);
        I_Sequence<Any> const sequence = I_Sequence_Generic::cast(given);
        if (!sequence) throw Error("Not a 'Sequence': {}."_string.arg(internal::quoted(given)));
        return call_setting_slot(function, sequence);
    });
}

Quor_Object* _Quor_Invoke_Method() { return shared_callable<&invoke_method_by_name>(); }

Quor_Object* Quor_Tuple_Factory() { return shared_callable<&Tuple_Generic::make>(); }

Quor_Object* Quor_Invokable_New(Quor_InvokableCallback callback) {
    return quietly([&] {
        // The closure holds a bare address of host code, which has to stay loaded as long as the
        // callable can be called.
        internal::keep_loaded(reinterpret_cast<void const*>(callback));
        return new_reference(closure([callback](Ellipsis<Any> const& arguments) {
            last_error_guard const guard;
            // `adopt` adds no reference, so the callback must return one of its own; a borrowed
            // handle would be released once too often.
            return Any::adopt(callback ? object_of(callback(handle_of(arguments.get()))) : nullptr);
        }));
    });
}

int Quor_Invokable_ParameterCount(Quor_Object* callable) {
    return reporting(
        [&] { return argument(callable).as<I_Callable_Generic>("Not an 'I_Callable': {}.").parameterCount(); });
}
