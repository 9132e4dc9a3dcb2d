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
              "  Middlemarch (1871)\n"
              "Since 1850:\n"
              "  Middlemarch (1871)\n");
    EXPECT_TRUE(folder.List().empty());
}

TEST(DatabaseExample, InC) { EXPECT_EQ(OutputOf({C_EXAMPLE_PATH}), "Persuasion (1817)\nMiddlemarch (1871)\n"); }

constexpr char kLibraryReport[] =
    "A second Jane Austen was refused.\n"
    "The library of Ada:\n"
    "  1815  Emma, by Jane Austen\n"
    "  1817  Persuasion, by Jane Austen\n"
    "  1871  Middlemarch, by George Eliot\n"
    "Records by Austen: [1, 3]; by others: [2]\n";

TEST(DatabaseExample, InPython) { EXPECT_EQ(OutputOf({PYTHON_HOST_PATH, PYTHON_EXAMPLE_PATH}), kLibraryReport); }

TEST(DatabaseExample, InJavaScript) {
    TempFolder const folder;
    EXPECT_EQ(OutputOf({JAVASCRIPT_HOST_PATH, JAVASCRIPT_EXAMPLE_PATH, folder / "library.db"}), kLibraryReport);
    EXPECT_TRUE(folder.List().empty());
}

}  // namespace
}  // namespace qmx::test
