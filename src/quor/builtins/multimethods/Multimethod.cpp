#include "quor/builtins/multimethods/Multimethod.h"

#include "quor/builtins/collections/List.h"
#include "quor/core/callable/callable_classes.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/type/type_makers.h"

namespace quor {

using namespace internal;

bool Multimethod_Generic::is_multimethod(Any const& value) noexcept {
    auto const* callable = value.object_if<object_value_callable>();
    return callable && callable->is_multimethod();
}

Multimethod_Generic Multimethod_Generic::createInstance(Type const& result) {
    return as_handle<Multimethod_Generic>(make_object<object_value_multimethod>(result));
}

Multimethod_Generic Multimethod_Generic::make(I_Iterable<I_Callable<Any>> const& functions) {
    auto const multimethod = as_handle<Multimethod_Generic>(make_object<object_value_multimethod>());
    for (auto const& function : functions) multimethod.addOverloadChecked(function);
    return multimethod;
}

Result<None> Multimethod_Generic::addOverload(I_Callable<Any> const& function) const {
    if (!*this) return BadArgument(getTypeAny(), *this);
    Type const given = function.resultType();
    Type const expected = engine().result_type();
    if (!given.conformsTo(expected))
        return Error("Return type of the function doesn't match: {} and {}."_string.arg(given, expected));
    addOverloadChecked(function);
    return {};
}

List<I_Callable<Any>> Multimethod_Generic::overloads() const {
    if (!*this) return {};
    auto const element = class_object(I_Callable_Generic::getClass()).instantiate({engine().result_type()}).unwrap();
    return as_handle<List<I_Callable<Any>>>(object_value_list::create(engine().functions(), Type(element)));
}

Type Multimethod_Generic::getTypeAny() { return make_class_type(Multimethod<Any>::getClass(), kCast); }

Type Multimethod_Generic::getTypeInstance(Type const& result, Class_Generic const& cls) {
    return make_callable_object_type(cls, result, kCast);
}

}  // namespace quor
