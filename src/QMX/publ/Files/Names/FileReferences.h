#pragma once

// The file references of the old Macintosh file manager. This system has none: no file counts as locked through one,
// and none can be made.

namespace qmx {

struct FSRef;

/// The file manager's error number for a call that the system does not implement.
inline constexpr int kFSUnimplemented = -4;

/// 0: the file may be written.
int FSCheckLock(FSRef const* reference);

/// Both return `kFSUnimplemented` and leave their output alone.
int FSMakeFSRef(short volume, int directory, unsigned char const* name, FSRef* reference);
int FSMakePath_FSRef(short volume, int directory, unsigned char const* name, char* path, unsigned size);

}  // namespace qmx
