#pragma once

#include <stdbool.h>

// Scripts are ECMAScript 5, and one runs at a time. The globals `quor` and `kestrimor` are the runtime's modules, and
// `console` prints. A thread that runs scripts needs 6 MiB of stack to survive their worst recursion.
// A `fork` waits until the script that runs ends or calls the runtime.
//
// The scope of an evaluation is its `globalThis`, so what a library defines there ends with it. One that is to serve
// all evaluations, such as a polyfill, is evaluated without a scope.
//
// Null, undefined, booleans, numbers, strings and bytes cross as JavaScript's own values. An array or a plain object
// is copied into the runtime, a Date becomes a DateTime, and a function becomes a callable. Any other runtime object is
// live: it has the object's properties and methods, is called with and without `new`, and is the same under `===`.
// A sequence or a set is an array besides, and a map has its entries as its own properties, which come before its
// members. What stands for a moment, a number or a text passes for JavaScript's object of that kind. A list or a map
// that is a variable of an evaluation scope is copied instead.
//
// An Error is thrown as a JavaScript Error, whose `error` is the Error itself, and a JavaScript Error becomes an Error.

#ifdef __cplusplus
extern "C" {
#endif

/// Makes the interpreter the runtime's JavaScript for the rest of the process. Call it once, after `quor_init`.
/// A failure is left in the last-error slot.
bool kestrimor_javascript_start(void);

/// Starts the interpreter and runs the file that the second argument names. The script finds the arguments after it in
/// the global array `scriptArgs`. Returns the exit status.
int kestrimor_javascript_main(int count, char** arguments);

#ifdef __cplusplus
}
#endif
