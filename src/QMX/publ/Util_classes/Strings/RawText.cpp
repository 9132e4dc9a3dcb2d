#include "QMX/publ/Util_classes/Strings/RawText.h"

#include <algorithm>
#include <climits>
#include <cstring>

namespace qmx {

void ku_memcpy(UChar* target, UChar const* source, int count) { std::copy_n(source, count, target); }

UChar* ku_memset(UChar* target, UChar unit, int count) {
    std::fill_n(target, count, unit);
    return target;
}

void c2pstrcpy(char const* source, unsigned char* target, unsigned short max) {
    if (!source || !target) return;
    std::size_t const length = strnlen(source, std::min<std::size_t>(max, UCHAR_MAX));
    std::memmove(target + 1, source, length);
    target[0] = static_cast<unsigned char>(length);
}

void p2cstrcpy(unsigned char const* source, char* target, unsigned short max) {
    std::size_t const length = std::min<std::size_t>(source[0], max);
    std::memmove(target, source + 1, length);
    target[length] = 0;
}

}  // namespace qmx
