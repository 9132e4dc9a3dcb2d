#include <gtest/gtest.h>

#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"

namespace qmx::test {
namespace {

TEST(DatabaseExample, PrintsWhatItStoredAndLeavesNoFile) {
    TempFolder const folder;
    EXPECT_EQ(OutputOf({EXAMPLE_PATH, folder / "library.kmb"}),
              "2 books added\n"
              "A second \"Persuasion\" was refused\n"
              "The library of Ada:\n"
              "  Persuasion (1817)\n"
              "  Middlemarch (1871)\n");
    EXPECT_TRUE(folder.List().empty());
}

}  // namespace
}  // namespace qmx::test
