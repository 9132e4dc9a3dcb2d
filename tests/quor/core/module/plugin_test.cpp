#include <dlfcn.h>
#include <unistd.h>

#include "quor/core/module/lookup.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

/// Loads the plug-in, calls its function of that name and unloads it. Returns whether it is still there.
bool stays_after(char const* registration) {
    void* const plugin = dlopen(PLUGIN_PATH, RTLD_NOW | RTLD_LOCAL);
    EXPECT_TRUE(plugin) << dlerror();
    reinterpret_cast<void (*)()>(dlsym(plugin, registration))();
    dlclose(plugin);
    return dlopen(PLUGIN_PATH, RTLD_NOW | RTLD_NOLOAD) != nullptr;
}

TEST(Plugin, StaysLoadedOnceItHasRegisteredSomething) {
    EXPECT_FALSE(stays_after("register_nothing"));
    for (char const* registration :
         {"register_class", "add_callable", "add_bound_callable", "add_hook", "add_field_initializer", "add_property",
          "add_callable_in_c", "use_boxed_type", "make_enumeration", "make_string_enumeration"})
        EXPECT_EXIT(_exit(stays_after(registration) ? 0 : 1), testing::ExitedWithCode(0), "") << registration;
    ASSERT_TRUE(stays_after("register_function"));
    EXPECT_EQ(find_function("plugged_in.seven").unwrap()(), 7);
}

}  // namespace
}  // namespace quor::test
