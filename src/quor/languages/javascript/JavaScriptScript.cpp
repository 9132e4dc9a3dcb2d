#include "quor/languages/javascript/JavaScriptScript.h"

#include "quor/core/module/module_builder.h"
#include "quor/languages/bridge/script_class.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"

namespace quor {

using namespace internal;

constinit native_class JavaScriptScript::definition{
    kCast, {.name = "JavaScriptScript", .define = define_script<JavaScriptScript>}};

namespace {

class_registration const registration(JavaScriptScript::definition);

}  // namespace
}  // namespace quor
