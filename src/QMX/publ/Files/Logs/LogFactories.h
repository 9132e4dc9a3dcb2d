#pragma once

#include <string>

#include "QMX/publ/Files/I_Disk_Location.h"
#include "QMX/publ/Files/Logs/I_LogFile.h"

// Each `Create` function makes a `LogFile_Imp` without a reference: the caller's `smart_ptr` takes the first.

namespace qmx {

[[nodiscard]] I_LogFile* CreateLogFile(smart_ptr<I_Location> location, unsigned char level, bool flushEach);

/// `folder` must end in a delimiter.
[[nodiscard]] I_LogFile* CreateLogFile(String const& folder, String const& name, unsigned char level, bool flushEach);

[[nodiscard]] I_LogFile* CreateLogFileInAppFolder(String const& name, unsigned char level, bool flushEach);

/// In "klogs" of the current folder if that exists, otherwise in "klogs" of the application's folder.
[[nodiscard]] I_LogFile* CreateLogFile(String const& name, unsigned char level, bool flushEach);

/// In the user's log folder for `application`; where there is none, as `CreateLogFile(name, level, flushEach)`.
[[nodiscard]] I_LogFile* CreateZMTLogFile(char const* application, String const& name, unsigned char level,
                                          bool flushEach);

/// Makes $HOME/Library/Logs/<application>/klogs and returns that path; empty when the folder cannot be used.
std::string PrepareHomeLogFolder(char const* application);

/// The user's log folder that `CreateZMTLogFile` last prepared. Guarded by `GetLogFolderCreationLock`.
extern smart_ptr<I_Disk_Location>& pgZMTLogsFolderLocation;

}  // namespace qmx
