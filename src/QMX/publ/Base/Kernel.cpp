#include "QMX/publ/Base/Kernel.h"

namespace qmx {

int (*gKestrimorInit3Ptr)() = nullptr;

char const* GetKernelVersionString() { return gKernelVersionString; }

int KestrimorInit3() { return gKestrimorInit3Ptr ? gKestrimorInit3Ptr() : 0; }

}  // namespace qmx
