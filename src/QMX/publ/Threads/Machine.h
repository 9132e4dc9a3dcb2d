#pragma once

// What the host needs to size its thread pool and its caches.

namespace qmx {

/// The logical processors that this process may run on; at least 1.
unsigned GetProcessorCount();
/// The processor count, but at least 2.
unsigned GetOptimalThreadCount();

/// The machine's memory in bytes; 0 when it cannot be read.
unsigned long long getTotalSystemMemory();
/// Always 0: the process's own use is not measured.
unsigned long long getMemoryUsedByThisApp();

}  // namespace qmx
