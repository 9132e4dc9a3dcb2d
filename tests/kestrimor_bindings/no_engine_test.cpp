#include "kestrimor_bindings/database/Location.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/time/DateTime.h"
#include "tests/support/bindings.h"

namespace quor::test {
namespace {

TEST(WithoutEngine, EverythingThatNeedsTextFailsAlike) {
    std::string const error = error_of(call_kestrimor("Location", "/x"));
    EXPECT_EQ(error, "no engine has installed a string factory");
    for (Any const& datum : std::initializer_list<Any>{"x", list({"x"}), map({{"a", 1}})})
        EXPECT_EQ(error_of(call_kestrimor("Value", datum)), error) << datum;
    for (Any const& datum : std::initializer_list<Any>{1, 5.5, Date(2024, 2, 3)})
        EXPECT_EQ(error_of(call(call_kestrimor("Value", datum), "asString")), error) << datum;
}

}  // namespace
}  // namespace quor::test
