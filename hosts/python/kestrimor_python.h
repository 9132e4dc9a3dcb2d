#pragma once

#include <stdbool.h>

// In a script, `quor` and `kestrimor` are the runtime's modules; importing them is optional.
//
// None, booleans, numbers, strings, bytes and tuples are converted in both directions. On the way into the runtime, a
// Python list or dict is copied, a date, a time, a span of time or a decimal is converted, and a function becomes a
// callable. On the way to Python, any other object gets a proxy, also a list or a map; only the variables of an
// evaluation scope are copied. A proxy has the object's properties and methods and supports calls, `len`, indexing,
// iteration, `in`, comparison and calculation, also together with Python's own dates, decimals, lists and dicts. A lazy
// value stays lazy until its result is needed.
//
// An exception that Python raised comes back to Python as it was. Any other Error is raised as `QuorError`, whose
// `error` is the Error itself.
//
// A callable has its function's name, parameters and defaults, and takes an instance if its first parameter is `self`.

#ifdef __cplusplus
extern "C" {
#endif

/// Starts the interpreter and makes it the runtime's Python. Call it once, after `quor_init`.
/// A failure is left in the last-error slot.
bool kestrimor_python_start(void);

/// Stops the interpreter for good, on the thread that started it. Waits for Python's threads, except the daemons: one
/// that is still running sleeps to the end of the process. Calls into Python give an Error from then on.
/// Returns false when buffered output could not be written.
bool kestrimor_python_stop(void);

/// Does what the program `python3` does with these arguments, the first of which is the program's name, and returns its
/// exit status, or ends the process with it where a script calls `sys.exit`. It starts and stops the interpreter
/// itself. Afterwards just end the process: a sleeping thread may hold what others wait for.
int kestrimor_python_main(int count, char** arguments);

#ifdef __cplusplus
}
#endif
