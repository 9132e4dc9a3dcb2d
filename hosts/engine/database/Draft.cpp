#include "hosts/engine/database/Draft.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <functional>

#include "QMX/publ/Files/Disk/Descriptor.h"
#include "QMX/publ/Files/Disk/WriteLock.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

/// The drafts for a path are numbered up to this limit. So abandoned ones are found without reading the folder.
constexpr int kMostDrafts = 10;

std::string DraftFor(std::filesystem::path const& path, int number) {
    // A file name has at most 255 bytes, and the draft's is longer than the file's.
    constexpr std::size_t kLongestName = 200;
    std::string const name = path.filename();
    std::string const mark = name.size() > kLongestName ? std::to_string(std::hash<std::string>()(name)) : name;
    return path.parent_path() / (mark + ".kmdraft" + std::to_string(number));
}

DatabaseFiles DatabaseOf(std::string const& draft) { return DatabaseFiles(draft + "-database"); }

/// Whether the open file is still the one at the path.
bool IsAt(int descriptor, std::string const& path) {
    struct stat own{};
    struct stat found{};
    return ::fstat(descriptor, &own) == 0 && ::lstat(path.c_str(), &found) == 0 && own.st_dev == found.st_dev &&
           own.st_ino == found.st_ino;
}

}  // namespace

void Draft::RemoveAbandoned(std::string const& path) {
    for (int number = 0; number < kMostDrafts; ++number) {
        std::string const draft = DraftFor(path, number);
        posix::Descriptor file = posix::Descriptor::Open(draft, O_RDONLY | O_NONBLOCK | O_NOFOLLOW);
        WriteLock lock;
        if (!file || lock.Acquire(file.get(), draft) != 0) continue;
        // The draft goes last, since its database is found by it.
        if (IsAt(file.get(), draft) && DatabaseOf(draft).Remove()) ::unlink(draft.c_str());
        lock.Close(file.Release());
    }
}

Draft::Draft(std::string path, mode_t mode) : mPath(std::move(path)), mDatabase("") {
    RemoveAbandoned(mPath);
    for (int number = 0; number < kMostDrafts; ++number) {
        mDraft = DraftFor(mPath, number);
        mDatabase = DatabaseOf(mDraft);
        // `RemoveAbandoned` has to read it.
        posix::Descriptor file(::open(mDraft.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode | S_IRUSR));
        if (!file && errno != EEXIST) FailBySystem("cannot write " + mPath, errno);
        if (!file || !Hold(file.get())) continue;
        mFile.reset(::fdopen(file.get(), "wb"));
        if (mFile) {
            (void)file.Release();
            return;
        }
        int const error = errno;
        ::unlink(mDraft.c_str());
        FailBySystem("cannot write " + mPath, error);
    }
    FailBySystem("cannot write " + mPath, EBUSY);
}

Draft::~Draft() {
    // After `Replace`, another process may have made a draft of this name.
    if (!mHasReplaced && mDatabase.Remove()) std::remove(mDraft.c_str());
}

/// Locks the draft. False if another process has taken it for abandoned before that.
bool Draft::Hold(int descriptor) const {
    return WriteLock().Acquire(descriptor, mDraft) != EWOULDBLOCK && IsAt(descriptor, mDraft) && mDatabase.Remove();
}

bool Draft::Replace() {
    mHasReplaced = std::rename(mDraft.c_str(), mPath.c_str()) == 0;
    return mHasReplaced;
}

bool Draft::Place() const {
    char const* const from = DatabasePath().c_str();
    if (::renameat2(AT_FDCWD, from, AT_FDCWD, mPath.c_str(), RENAME_NOREPLACE) == 0) return true;
    // Some volumes cannot rename without replacing. There this makes an empty file first, which fails if one exists,
    // and then replaces that unless others have written into it.
    if (errno != EINVAL || !DatabaseFiles(mPath).Make()) return false;
    int error = EEXIST;
    Connection::HoldingFile(mPath, kPatience, [&](std::string_view head) {
        if (!head.empty()) return;
        error = std::rename(from, mPath.c_str()) == 0 ? 0 : errno;
        if (error != 0) DatabaseFiles(mPath).Remove();
    });
    errno = error;
    return error == 0;
}

}  // namespace kestrimor::engine
