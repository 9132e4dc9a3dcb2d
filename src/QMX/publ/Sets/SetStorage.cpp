#include "QMX/publ/Sets/SetStorage.h"

#include <cstring>

namespace qmx::details {

void CopyBytes(void* target, void const* source, size_t n) {
    if (n != 0) std::memcpy(target, source, n);
}

void FillBytes(void* target, int value, size_t n) {
    if (n != 0) std::memset(target, value, n);
}

}  // namespace qmx::details
