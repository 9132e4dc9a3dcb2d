#include "QMX/publ/Threads/LentArrays.h"

#include <array>
#include <cstdint>

namespace qmx {

std::mutex& LockOfLent(void const* array) {
    struct alignas(64) Place {
        std::mutex mutex;
    };
    static constinit std::array<Place, 1024> places;
    // Each thread's memory is laid out alike, so the upper bits count too.
    constexpr std::uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;
    return places[reinterpret_cast<std::uintptr_t>(array) * kGoldenRatio >> 54].mutex;
}

}  // namespace qmx
