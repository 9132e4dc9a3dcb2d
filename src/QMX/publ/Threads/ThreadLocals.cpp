#include "QMX/publ/Threads/ThreadLocals.h"

namespace qmx {

thread_local constinit ThreadFlag gIsThisKKernelThread;
thread_local constinit ThreadFlag gIsThisKServerThread;
thread_local constinit ThreadFlag gIsThisDiagnoseMTThread;
thread_local constinit ThreadFlag gIsGlobalLockTaken;
thread_local constinit TLS_Pooled_Var<I_Localizable> tlsSysLocalizable;

}  // namespace qmx
