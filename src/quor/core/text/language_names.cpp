/*
 * Hands out three fixed names from keys that are initialised at compile time, so callers need not
 * wait for start-up code.
 */
#include "quor/core/text/language_names.h"

namespace quor::internal {
namespace {

constinit property_key const kCpp{"C++"};
constinit property_key const kJavaScript{"JavaScript"};
constinit property_key const kPython{"Python"};

}  // namespace

String language_name_cpp() { return kCpp.name(); }
String language_name_js() { return kJavaScript.name(); }
String language_name_python() { return kPython.name(); }

}  // namespace quor::internal
