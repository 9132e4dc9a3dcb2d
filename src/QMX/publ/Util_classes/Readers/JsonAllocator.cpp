#include "QMX/publ/Util_classes/Readers/JsonAllocator.h"

#include <algorithm>
#include <cstdlib>
#include <new>
#include <utility>

namespace qmx {

JsonAllocator::~JsonAllocator() {
    while (mCurrent) std::free(std::exchange(mCurrent, mCurrent->next));
}

void* JsonAllocator::AllocateInNewZone(size_t size, size_t alignment) {
    if (size > SIZE_MAX - alignment - sizeof(Zone)) return nullptr;
    size_t const zone_size = std::max(kZoneSize, size + alignment + sizeof(Zone));
    void* const memory = std::malloc(zone_size);
    if (!memory) return nullptr;

    // An oversized zone goes behind the current one, which small blocks can still fill.
    Zone*& link = zone_size > kZoneSize && mCurrent ? mCurrent->next : mCurrent;
    link = new (memory) Zone{.next = link, .used = sizeof(Zone)};
    return link->take(link->AlignedEnd(alignment), size);
}

}  // namespace qmx
