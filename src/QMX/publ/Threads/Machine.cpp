#include "QMX/publ/Threads/Machine.h"

#include <sched.h>
#include <unistd.h>

#include <algorithm>

namespace qmx {
namespace {

unsigned long long SystemSetting(int name) { return static_cast<unsigned long long>(std::max(sysconf(name), 0L)); }

}  // namespace

unsigned GetProcessorCount() {
    cpu_set_t allowed;
    bool const isKnown = sched_getaffinity(0, sizeof allowed, &allowed) == 0;
    return std::max(static_cast<unsigned>(isKnown ? CPU_COUNT(&allowed) : SystemSetting(_SC_NPROCESSORS_ONLN)), 1u);
}

unsigned GetOptimalThreadCount() { return std::max(GetProcessorCount(), 2u); }

unsigned long long getTotalSystemMemory() {
    static unsigned long long const size = SystemSetting(_SC_PHYS_PAGES) * SystemSetting(_SC_PAGESIZE);
    return size;
}

unsigned long long getMemoryUsedByThisApp() { return 0; }

}  // namespace qmx
