/*
 * Queues raw data as string items and hands it back in portions of the reader's choice, joining or
 * splitting items as needed.
 */
#include "tests/support/qmx/MemoryPacket.h"

#include <stdexcept>

namespace qmx::test {

void MemoryPacket::PutData(void const* data, unsigned size) {
    if (size > 0) Put(std::string(static_cast<char const*>(data), size));
}

void MemoryPacket::GetData(void* data, unsigned size) {
    for (std::size_t filled = 0; filled < size;) {
        auto const bytes = Take<std::string>();
        std::size_t const used = bytes.copy(static_cast<char*>(data) + filled, size - filled);
        // The unread rest returns to the front without Put, so the value count does not grow:
        // after "ab" and "cde", reading 3 bytes leaves "de".
        if (used < bytes.size()) items.emplace_front(bytes.substr(used));
        filled += used;
    }
}

void MemoryPacket::RefuseItem() const {
    throw std::runtime_error(items.empty() ? "the packet has no more items" : "the next item has another type");
}

}  // namespace qmx::test
