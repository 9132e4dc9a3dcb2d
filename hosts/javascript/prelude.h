#pragma once

#include <duktape.h>

#include "hosts/javascript/PlainValue.h"

namespace kestrimor::javascript {

/// Runs the part of the host that is written in JavaScript: what the runtime's objects inherit, what the built-in
/// functions do for them, and `console`. Call it once, inside an `attempt`, before the first proxy.
void run_prelude(duk_context* context);

/// Pushes what `Object.getPrototypeOf` gives for objects of this shape.
void push_prototype(duk_context* context, Shape shape);

/// Pushes what objects of this shape inherit under the name or symbol at that place of the stack.
void push_inherited(duk_context* context, Shape shape, duk_idx_t name);

/// Pushes a function of a set and an index, which gives the item.
void push_set_reader(duk_context* context);

/// Pushes what the scope of each evaluation inherits: the global object, but with the scope as `globalThis`.
void push_inherited_scope(duk_context* context);

}  // namespace kestrimor::javascript
