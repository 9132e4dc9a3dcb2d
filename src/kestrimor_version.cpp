#include "kestrimor_version.h"

char const* kestrimor_version() { return KESTRIMOR_VERSION; }
