#pragma once

#ifdef __cplusplus
extern "C" {
#endif

/// The version of the loaded library, as "major.minor.patch". The text is static.
char const* kestrimor_version(void);

#ifdef __cplusplus
}
#endif
