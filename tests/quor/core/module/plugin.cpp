// A plug-in that only logs, which `plugin_test` unloads.

#include "quor/builtins/logging/logging.h"

using namespace quor;

extern "C" void log_literal() { log_info("Still here."_string); }
