#pragma once

#include "QMX/publ/Files/I_Disk_Location.h"
#include "QMX/publ/Values/I_Value.h"

// Loading a whole file. It is locked while it is read, so one that cannot be opened for writing is refused: that throws
// `xOSFileError`, as does a file whose length does not fit 32 bits. `size` receives the file's length.

namespace qmx {

smart_ptr<I_Value> Picture_FromFile_ToValue(smart_ptr<I_Disk_Location> location, unsigned long long& size);
smart_ptr<I_Value> Binary_FromFile_ToValue(smart_ptr<I_Disk_Location> location, unsigned long long& size);
smart_ptr<I_Value> Varbinary_FromFile_ToValue(smart_ptr<I_Disk_Location> location, unsigned long long& size);

/// The bytes as a hexadecimal dump of 16 a line.
String Binary_FromFile_ToString(smart_ptr<I_Disk_Location> location);

}  // namespace qmx
