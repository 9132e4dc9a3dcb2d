#include "QMX/publ/Files/Disk/SystemPath.h"

#include <filesystem>
#include <system_error>

namespace qmx::posix {

bool IsReplaceable(std::string const& path) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return false;

    constexpr int kMostLinks = 40;  // As many as the system follows.
    std::filesystem::path file = std::filesystem::absolute(path, error);
    for (int links = 0; links < kMostLinks; ++links) {
        file = std::filesystem::canonical(file.parent_path(), error) / file.filename();
        if (file.native().starts_with("/proc/")) return false;
        std::filesystem::path const target = std::filesystem::read_symlink(file, error);
        if (error) return true;
        file = file.parent_path() / target;
    }
    return false;
}

}  // namespace qmx::posix
