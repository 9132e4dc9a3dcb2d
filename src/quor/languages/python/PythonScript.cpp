/*
 * Ties PythonScript to the runtime. The definition is constant-initialized, so it is ready before
 * the registration object takes it during static initialization.
 */
#include "quor/languages/python/PythonScript.h"

#include "quor/core/module/module_builder.h"
#include "quor/languages/bridge/script_class.h"
#include "quor/languages/python/PythonLanguage.h"

namespace quor {

using namespace internal;

constinit native_class PythonScript::definition{kCast, {.name = "PythonScript", .define = define_script<PythonScript>}};

namespace {

class_registration const registration(PythonScript::definition);

}  // namespace
}  // namespace quor
