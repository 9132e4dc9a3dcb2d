#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace qmx::test {

/// A new, empty folder that is removed with all it holds at the end of the scope.
class TempFolder {
public:
    TempFolder();
    TempFolder(TempFolder const&) = delete;
    TempFolder& operator=(TempFolder const&) = delete;
    ~TempFolder();

    /// Absolute, without links and without a final delimiter.
    std::string const& path() const { return mPath; }
    std::string operator/(std::string const& name) const { return mPath + '/' + name; }

    /// Makes the file `name` and returns its path.
    std::string Write(std::string const& name, std::string_view content) const;
    std::string Read(std::string const& name) const;

    /// The names in the folder, sorted.
    std::vector<std::string> List() const;

private:
    std::string mPath;
};

}  // namespace qmx::test
