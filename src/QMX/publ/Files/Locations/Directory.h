#pragma once

#include <dirent.h>

#include <memory>
#include <utility>

#include "QMX/publ/Files/I_Disk_Location.h"

namespace qmx {

/// Walks the entries of a folder, "." and ".." among them, in the system's order.
class Directory {
public:
    explicit Directory(smart_ptr<I_Disk_Location> folder) : mFolder(std::move(folder)) {}

    /// Starts from the first entry; false when the folder cannot be read.
    [[nodiscard]] bool StartIteration();

    /// The next entry, marked as a folder or not; a link to a folder is not. Empty at the end and outside an iteration.
    smart_ptr<I_Disk_Location> NextItem();

    void StopIteration() { mStream.reset(); }

    /// Whether an entry read from `stream` is a folder. Some file systems do not tell in the entry itself.
    static bool IsFolder(DIR* stream, dirent const& entry);

private:
    struct StreamCloser {
        void operator()(DIR* stream) const { ::closedir(stream); }
    };

    smart_ptr<I_Disk_Location> mFolder;
    std::unique_ptr<DIR, StreamCloser> mStream;
};

}  // namespace qmx
