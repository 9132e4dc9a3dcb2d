#pragma once

#include "quor/core/text/String.h"

namespace quor::internal {

// Interned, so that the thousands of examples that are filed under them share one object each.
String language_name_cpp();
String language_name_js();
String language_name_python();

}  // namespace quor::internal
