#pragma once

#include <stdbool.h>

// Scripts are ECMAScript 5, and exchange only copies of plain data with the runtime: null, undefined, booleans,
// numbers, strings, buffers, arrays and objects. One script runs at a time.

#ifdef __cplusplus
extern "C" {
#endif

/// Makes the interpreter the runtime's JavaScript for the rest of the process. Call it once, after `quor_init`.
/// A failure is left in the last-error slot.
bool kestrimor_javascript_start(void);

#ifdef __cplusplus
}
#endif
