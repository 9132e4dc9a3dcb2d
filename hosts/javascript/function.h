#pragma once

#include "hosts/javascript/interpreter.h"

namespace kestrimor::javascript {

/// Sets `callable`, which is empty, to the callable over the function on top of the stack. As long as that exists, the
/// same function gives the same one. Call it inside an `attempt`.
void get_callable(duk_context* context, Any& callable);

/// Pushes the function if the value is a callable over one.
bool push_function(duk_context* context, Any const& value);

}  // namespace kestrimor::javascript
