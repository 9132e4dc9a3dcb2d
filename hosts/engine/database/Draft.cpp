#include "hosts/engine/database/Draft.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <functional>
#include <random>

#include "QMX/publ/Files/Disk/Descriptor.h"
#include "QMX/publ/Files/Disk/WriteLock.h"
#include "QMX/publ/Files/Locations/Directory.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

/// Where the path of each draft for `path` begins. After that comes a number that does not come again.
std::string StartOfDrafts(std::filesystem::path const& path) {
    // Behind a longer name there would be no room for the rest.
    constexpr std::size_t kLongestName = 200;
    std::string const name = path.filename();
    std::string const mark = name.size() > kLongestName ? std::to_string(std::hash<std::string>()(name)) : name;
    return path.parent_path() / (mark + ".kmdraft");
}

DatabaseFiles DatabaseOf(std::string const& draft) { return DatabaseFiles(draft + "-database"); }

/// Deletes the drafts whose writers were killed.
void RemoveAbandonedDrafts(std::string const& start) {
    Directory folder(CreateDiskLocation(std::filesystem::path(start).parent_path().c_str()));
    if (!folder.StartIteration()) return;
    while (auto const entry = folder.NextItem()) {
        std::string const found = PathOf(entry.get());
        if (!found.starts_with(start) || found.find_first_not_of("0123456789", start.size()) != found.npos) continue;
        DatabaseFiles const database = DatabaseOf(found);
        posix::Descriptor draft = posix::Descriptor::Open(found, O_RDONLY | O_NONBLOCK | O_NOFOLLOW);
        WriteLock lock;
        if (!draft || lock.Acquire(draft.get(), found) != 0) continue;
        // The draft goes last, since its database is found by it.
        if (database.Remove()) ::unlink(found.c_str());
        lock.Close(draft.Release());
    }
}

}  // namespace

Draft::Draft(std::string path) : mPath(std::move(path)), mDatabase("") {
    std::string const start = StartOfDrafts(mPath);
    RemoveAbandonedDrafts(start);
    do {
        mDraft = start + std::to_string(std::random_device()());
        mDatabase = DatabaseOf(mDraft);
        mFile.reset(std::fopen(mDraft.c_str(), "wbxe"));
        if (!mFile && errno != EEXIST) FailBySystem("cannot write " + mPath, errno);
    } while (!mFile || !Hold());
}

Draft::~Draft() {
    if (mDatabase.Remove()) std::remove(mDraft.c_str());
}

/// Until the draft is locked, another one may take it for abandoned.
bool Draft::Hold() {
    int const descriptor = ::fileno(mFile.get());
    struct stat state{};
    return WriteLock().Acquire(descriptor, mDraft) != EWOULDBLOCK && ::fstat(descriptor, &state) == 0 &&
           state.st_nlink > 0;
}

bool Draft::Replace() const { return std::rename(mDraft.c_str(), mPath.c_str()) == 0; }

bool Draft::Place() const {
    char const* const from = DatabasePath().c_str();
    // Some network volumes know only the older way, and some local ones only the newer.
    return ::renameat2(AT_FDCWD, from, AT_FDCWD, mPath.c_str(), RENAME_NOREPLACE) == 0 ||
           (errno == EINVAL && ::link(from, mPath.c_str()) == 0);
}

}  // namespace kestrimor::engine
