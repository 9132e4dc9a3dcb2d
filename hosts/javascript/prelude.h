#pragma once

#include <duktape.h>

#include "hosts/javascript/PlainValue.h"

namespace kestrimor::javascript {

/// Runs the part of the host that is written in JavaScript: what the runtime's objects inherit, what the built-in
/// functions do for them, and `console`. Call it once, inside an `attempt`, when the globals are there.
void run_prelude(duk_context* context);

/// Pushes the prototype that objects of this kind inherit from.
void push_prototype(duk_context* context, Inherited kind);

}  // namespace kestrimor::javascript
