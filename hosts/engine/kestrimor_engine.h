#pragma once

#include <stdbool.h>

#ifdef __cplusplus
extern "C" {
#endif

/// Plugs the engine into the library. Call it before anything of the foundation is used; further
/// calls, from any thread, change nothing. Returns whether the engine is installed.
bool kestrimor_engine_install(void);

#ifdef __cplusplus
}
#endif
