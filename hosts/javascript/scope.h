#pragma once

#include <duktape.h>

#include "hosts/javascript/PlainValue.h"

// The variables of an evaluation with a scope of its own. Use these inside an `attempt`.

namespace kestrimor::javascript {

/// Pushes the locals, which inherit the scope's globals and then the interpreter's. As the global object of an
/// evaluation, they also receive the variables that it declares.
void push_scope(duk_context* context, PlainValue::Object const& locals, PlainValue::Object const& globals);

/// How many references there are to the scope itself. With one that a script took as `this`, a function finds a
/// variable by any text.
duk_uint_t count_references(duk_context* context, duk_idx_t scope);

/// Lets go of the variables that no function of the script names, given the places of the scope and of the source text.
/// Each function keeps the whole scope, and a variable may hold what keeps the function.
void drop_unnamed_variables(duk_context* context, duk_idx_t scope, duk_idx_t source);

/// Sees to it that the scopes that nobody but their own functions keeps are collected in good time.
void count_scope(duk_context* context);

}  // namespace kestrimor::javascript
