#pragma once

#include <stdbool.h>

#ifdef __cplusplus
extern "C" {
#endif

/// Starts the runtime. Any thread may call it, any number of times. Returns false, and logs why, if it fails.
/// After a lack of memory the next call goes on from there.
bool quor_init(void);

/// Stops the runtime's thread pool for good. Everything else stays usable, and a host may exit without calling it.
void quor_fini(void);

#ifdef __cplusplus
}
#endif
