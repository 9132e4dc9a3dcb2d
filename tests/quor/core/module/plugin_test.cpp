#include <dlfcn.h>
#include <unistd.h>

#include "quor/builtins/logging/Logger.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

/// Loads the plug-in, calls its function of that name and unloads it. Returns whether it is still there.
bool stays_after(char const* path, char const* function) {
    void* const plugin = dlopen(path, RTLD_NOW | RTLD_LOCAL);
    EXPECT_TRUE(plugin) << dlerror();
    reinterpret_cast<void (*)()>(dlsym(plugin, function))();
    dlclose(plugin);
    return dlopen(path, RTLD_NOW | RTLD_NOLOAD) != nullptr;
}

TEST(Plugin, StaysLoadedIfItIncludesTheRuntimesHeaders) {
    ASSERT_TRUE(stays_after(PLUGIN, "log_literal"));
    EXPECT_EQ(get_logger().records().at(-1).unwrap().message(), "Still here.");
}

TEST(Plugin, StaysLoadedOnceItHasGivenTheCInterfaceAFunction) {
    EXPECT_FALSE(stays_after(PLUGIN_IN_C, "give_object"));
    for (char const* function : {"give_callback", "give_deleter"})
        EXPECT_EXIT(_exit(stays_after(PLUGIN_IN_C, function) ? 0 : 1), testing::ExitedWithCode(0), "") << function;
}

}  // namespace
}  // namespace quor::test
