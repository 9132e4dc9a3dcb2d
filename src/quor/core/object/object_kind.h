#pragma once

#include <concepts>
#include <cstdint>

namespace quor::internal {

/// What an object is made of. The protocol operations switch on it.
enum class object_kind : uint8_t {
    boolean = 0,
    byte_array = 1,
    callable = 2,
    class_ = 3,
    float_ = 4,
    hash_map = 5,
    hash_set = 6,
    instance = 7,
    integer = 8,  ///< Also enumeration values.
    list = 9,
    string = 10,
    tuple = 11,  ///< Also variadic-argument packs.
    boxed = 12,
    computed = 13,
    external = 14,  ///< An item that its owner has not loaded yet.
    weak_ref = 15,
    none = 16,
    undefined = 17,
};

class kind_set {
public:
    constexpr kind_set(std::same_as<object_kind> auto... kinds) noexcept : bits_((0U | ... | bit(kinds))) {}

    static constexpr kind_set all() noexcept { return from_bits(~0U); }

    constexpr bool contains(object_kind kind) const noexcept { return bits_ >> static_cast<unsigned>(kind) & 1; }
    constexpr bool empty() const noexcept { return bits_ == 0; }

private:
    static constexpr uint32_t bit(object_kind kind) noexcept { return 1U << static_cast<unsigned>(kind); }
    static constexpr kind_set from_bits(uint32_t bits) noexcept {
        kind_set set;
        set.bits_ = bits;
        return set;
    }

    uint32_t bits_;
};

}  // namespace quor::internal
