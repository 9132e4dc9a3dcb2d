#pragma once

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/module/Module.h"
#include "quor/core/module/modules.h"
#include "quor/core/signature/Signature.h"
#include "tests/quor/builtins/protocols/scripted.h"

namespace quor::test {

using names = HashMap<String, Any>;

inline CppCallable_Generic function(Any const& value) { return value.as<CppCallable_Generic>().unwrap(); }

/// `m.f(a, b = 1, c = 2)`, which gives a list of its arguments.
inline CppCallable_Generic make_f() {
    auto const f = function(closure([](Any const& a, Any const& b, Any const& c) { return list({a, b, c}); }));
    f.rename("f");
    f.setSignature(String("a, b, c"));
    f.setParameterDefaults({1, 2});
    f.setDeclaringContext(get_module("m").unwrap());
    return f;
}

/// A nameless function that gives a list of any number of arguments.
inline CppCallable_Generic make_echo() {
    return function(closure([](Ellipsis<Any> const& arguments) { return List_Generic(arguments.items()); }));
}

/// The integers from 1 to `count`.
inline List<Any> counting_to(int count) {
    List<Any> numbers;
    for (int i = 1; i <= count; ++i) numbers.appendUnsafe(i);
    return numbers;
}

/// An instance of a class derived from `I_Callable<Any>`, which gives the list of its arguments.
inline I_Callable_Generic scripted_callable(
    Any const& signature = Signature::fromString("(x, y = 7) -> Any").unwrap()) {
    return I_Callable_Generic::cast(instance_of("Functor", [&](internal::class_builder& c) {
        c.extends<I_Callable<Any>>();
        c.method("call", closure([](Any const&, Any const& arguments) { return arguments; }))
            .overrides<I_Callable_Generic>();
        for (auto const& [name, value] : {std::pair<char const*, Any>{"hasVariadicParameters", false},
                                          {"parameterCount", 2},
                                          {"requiredParameterCount", 1},
                                          {"resultType", Any::getType()},
                                          {"signature", signature}})
            c.property(name).constant(value).overrides<I_Callable_Generic>();
    }));
}

}  // namespace quor::test
