#include "QMX/publ/Files/Names/FileReferences.h"

namespace qmx {

int FSCheckLock(FSRef const*) { return 0; }

int FSMakeFSRef(short, int, unsigned char const*, FSRef*) { return kFSUnimplemented; }

int FSMakePath_FSRef(short, int, unsigned char const*, char*, unsigned) { return kFSUnimplemented; }

}  // namespace qmx
