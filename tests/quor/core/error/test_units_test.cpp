#include "quor/core/error/test_units.h"

#include "tests/support/runtime.h"

namespace quor::internal {
namespace {

template <class... Values>
std::string failure_text(int line, Values const&... values) try {
    test_failed(line, "check", values...);
} catch (std::logic_error const& failure) {
    return failure.what();
}

TEST(TestUnits, AreNamedByTheirPathWithoutExtensionAndLeadingSteps) {
    std::pair<char const*, char const*> const cases[] = {
        {"../../src/tests/list_test.cpp", "src/tests/list_test"},
        {R"(..\..\tests\a.b\list)", "tests/a.b/list"},
        {"archive.tar.gz", "archive.tar"},
        {"a/../b.cpp", "a/../b"},
        {".hidden", ""},
        {"", ""},
    };
    for (auto const& [path, name] : cases) EXPECT_EQ(generate_test_unit_name(path), name) << path;
}

TEST(TestUnits, AFailureNamesItsLineAndItsValues) {
    EXPECT_EQ(failure_text(0), "check - failed.");
    EXPECT_EQ(failure_text(12), "check - failed, line: 12.");
    EXPECT_EQ(failure_text(0, Any()), "check - failed, evaluated value is 'none', line: 0.");
    EXPECT_EQ(failure_text(7, Any(1), Any("a")), "check - failed,\nLeft: 1\nRight: 'a'\nLine: 7");
}

TEST(TestUnitsDeathTest, AFailureStopsTheProcessOnRequest) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_DEATH((set_break_on_test_failure(true), failure_text(3)), "check - failed, line: 3");
}

}  // namespace
}  // namespace quor::internal
