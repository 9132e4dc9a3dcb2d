#include <dlfcn.h>
#include <unistd.h>

#include "quor/core/module/lookup.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

/// Loads the plug-in, calls its function of that name, if any, and unloads it. Returns whether it is still there.
bool stays_after(char const* registration) {
    void* const plugin = dlopen(PLUGIN_PATH, RTLD_NOW | RTLD_LOCAL);
    EXPECT_TRUE(plugin) << dlerror();
    if (registration) reinterpret_cast<void (*)()>(dlsym(plugin, registration))();
    dlclose(plugin);
    return dlopen(PLUGIN_PATH, RTLD_NOW | RTLD_NOLOAD) != nullptr;
}

TEST(Plugin, StaysLoadedOnceItHasRegisteredSomething) {
    EXPECT_FALSE(stays_after(nullptr));
    EXPECT_EXIT(_exit(stays_after("register_class_of_plugin") ? 0 : 1), testing::ExitedWithCode(0), "");
    ASSERT_TRUE(stays_after("register_function_of_plugin"));
    EXPECT_EQ(find_function("plugged_in.seven").unwrap()(), 7);
}

}  // namespace
}  // namespace quor::test
