#pragma once

#include "quor/builtins/members/object_value_multimethod.h"
#include "quor/core/callable/object_value_callable_constant.h"

namespace quor::internal {

/// What serves a call of String or ByteArray: `empty` for no arguments, and else `convert`.
inline I_Callable_Generic construction_function(Any empty, I_Callable_Generic const& convert) {
    auto overloads = make_object<object_value_multimethod>();
    overloads->add_function(make_constant_callable(std::move(empty)));
    overloads->add_function(convert);
    return as_handle<I_Callable_Generic>(std::move(overloads));
}

}  // namespace quor::internal
