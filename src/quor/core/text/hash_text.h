#pragma once

#include <cstdint>
#include <string_view>
#include <type_traits>

namespace quor::internal {

/// 64-bit FNV-1a over the bytes of the units, low byte first. Zero bytes are skipped, so ASCII text hashes alike as
/// bytes and as UTF-16 code units.
template <class Unit>
constexpr uint64_t hash_text(std::basic_string_view<Unit> text) noexcept {
    constexpr uint64_t kOffsetBasis = 0xcbf29ce484222325;
    constexpr uint64_t kPrime = 0x100000001b3;
    uint64_t hash = kOffsetBasis;
    for (Unit const unit : text)
        for (uint32_t bytes = static_cast<std::make_unsigned_t<Unit>>(unit); bytes != 0; bytes >>= 8)
            if (uint32_t const byte = bytes & 0xFF) hash = (hash ^ byte) * kPrime;
    return hash;
}

}  // namespace quor::internal
