// This program's one case needs a runtime that has not been touched yet.

#include <gtest/gtest.h>
#include <sys/mman.h>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/core/class/Class.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/modules.h"
#include "quor/core/module/quor_init.h"
#include "tests/support/faults/fault.h"

namespace quor::test {
namespace {

using faults::fault;

/// The properties of all modules, which include their classes and functions, and the overloads of those.
int64_t count_members() {
    int64_t count = 0;
    for (auto const& [name, module] : internal::registered_modules()) {
        count += class_of(module).definedProperties().length() + module.get()->dynamic_properties().length();
        for (auto const& [key, function] : module.callables().copyPairs())
            if (auto const multimethod = Multimethod_Generic::cast(function)) count += multimethod.overloads().length();
    }
    return count;
}

TEST(StartupDeathTest, WithoutMemoryFailsAndLaterRegistersEverythingOnce) {
    auto* const undisturbed = static_cast<int64_t*>(
        mmap(nullptr, sizeof(int64_t), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    ASSERT_NE(undisturbed, MAP_FAILED);
    ASSERT_EXIT((quor_init(), *undisturbed = count_members(), _exit(0)), testing::ExitedWithCode(0), "");

    testing::internal::CaptureStderr();
    size_t position = 0;
    for (bool started = false; !started;) {
        ++position;
        auto const how_long = position % 2 ? fault::duration::once : fault::duration::lasting;
        started = fault(faults::resource::memory, position, how_long).during(quor_init);
    }
    testing::internal::GetCapturedStderr();

    EXPECT_GT(position, 1U);
    EXPECT_EQ(count_members(), *undisturbed);
}

}  // namespace
}  // namespace quor::test
