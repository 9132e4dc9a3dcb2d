/*
 * Creates a uniquely named folder under the system's temporary one and reads, writes and lists
 * files in it by name. The constructor fixes the path that the other methods build on, and the
 * destructor removes the whole tree.
 */
#include "tests/support/qmx/TempFolder.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <system_error>

namespace qmx::test {

namespace fs = std::filesystem;

TempFolder::TempFolder() : mPath(fs::canonical(fs::temp_directory_path()) / "kestrimor_test_XXXXXX") {
    // mkdtemp replaces the X's inside mPath itself, so from here on it holds the real name.
    if (!::mkdtemp(mPath.data())) throw std::system_error(errno, std::generic_category(), mPath);
}

TempFolder::~TempFolder() {
    // With an error code remove_all reports a failed removal there instead of throwing out of the
    // destructor.
    std::error_code ignored;
    fs::remove_all(mPath, ignored);
}

std::string TempFolder::Write(std::string const& name, std::string_view content) const {
    // The temporary stream closes at the end of this statement, so the content is written out
    // before the path is returned.
    std::ofstream(*this / name, std::ios::binary) << content;
    return *this / name;
}

std::string TempFolder::Read(std::string const& name) const {
    std::ifstream file(*this / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::vector<std::string> TempFolder::List() const {
    std::vector<std::string> names;
    for (fs::directory_entry const& entry : fs::directory_iterator(mPath)) names.push_back(entry.path().filename());
    // A directory iterator gives its entries in no specified order.
    std::ranges::sort(names);
    return names;
}

}  // namespace qmx::test
