/*
 * Starts the runtime once for the whole test program and lets C++ tests call into module `quor`
 * and build its containers. The start is hooked into GoogleTest, so tests need no set-up of their
 * own.
 */
#include "tests/support/runtime.h"

#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/module/modules.h"
#include "quor/core/module/quor_init.h"

namespace quor::test {
namespace {

class Runtime : public testing::Environment {
    // A fatal failure here makes GoogleTest skip the tests, so none runs without the runtime.
    void SetUp() override { ASSERT_TRUE(quor_init()); }
};

// The initializer registers the environment before main(), and GoogleTest takes ownership of the
// object.
auto const* const g_runtime = testing::AddGlobalTestEnvironment(new Runtime);

}  // namespace

Any call_quor_with(char const* name, internal::argument_span arguments) {
    Any const member = get_module("quor").unwrap().propertyValue(name);
    I_Callable_Generic const callable = I_Callable_Generic::cast(member);
    // A member that is not callable comes back as an Error value, which error_of can read, and is
    // not thrown.
    return callable ? Any(callable.call(arguments)) : Error("quor.{} is not callable: {}"_string.arg(name, member));
}

Any list(std::initializer_list<Any> items) { return internal::object_value_list::create(items); }

Any tuple(std::initializer_list<Any> items) { return internal::object_value_tuple::create(items); }

Any map(std::initializer_list<std::pair<Any, Any>> pairs) {
    auto const result = internal::object_value_hash_map::create();
    for (auto const& [key, value] : pairs) result->set(key, value);
    return result;
}

}  // namespace quor::test
