#pragma once

#include <sys/types.h>

#include <cstdio>
#include <memory>
#include <string>

#include "hosts/engine/database/Database.h"

namespace kestrimor::engine {

struct FileCloser {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, FileCloser>;

/// What is to stand at a path once it is whole: a file or a database, which is made beside the path until then. When
/// the process is killed meanwhile, whoever makes, replaces or removes the file next removes the draft.
class Draft {
public:
    /// Makes the file with these permissions, less those that the process gives no new file.
    explicit Draft(std::string path, mode_t mode = 0666);
    Draft(Draft const&) = delete;
    Draft& operator=(Draft const&) = delete;
    ~Draft();
    /// Deletes the drafts for the path whose writers were killed.
    static void RemoveAbandoned(std::string const& path);

    std::FILE* Stream() const { return mFile.get(); }
    /// Where to make a database. The file is locked, which on a network volume would be in SQLite's way.
    std::string const& DatabasePath() const { return mDatabase.Path(); }

    // These fail with the reason in `errno`.

    /// Puts the file at the path, in place of what is there.
    [[nodiscard]] bool Replace();
    /// Puts the database at the path, unless something is there.
    [[nodiscard]] bool Place() const;

private:
    bool Hold(int descriptor) const;

    std::string const mPath;
    std::string mDraft;
    DatabaseFiles mDatabase;
    File mFile;
    bool mHasReplaced = false;
};

}  // namespace kestrimor::engine
