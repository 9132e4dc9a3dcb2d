// A plug-in of the runtime, which `plugin_test` unloads.

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace {

int64_t seven() { return 7; }

}  // namespace

extern "C" void register_function_of_plugin() {
    quor::internal::module_builder m;
    m.function<&seven>("seven");
    m.add_to("plugged_in");
}

extern "C" void register_class_of_plugin() {
    quor::internal::class_builder c("PluggedIn");
    c.parent_module("plugged_in").property<&seven>("seven");
    c.unwrap();
}
