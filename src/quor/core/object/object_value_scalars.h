/*
 * Defines the immutable number objects. An integer keeps 64 bits in a signed field together with a
 * flavor, and conversion and comparison consult the flavor to recover the number that was meant.
 * Since the fields are const, one object can be read from many threads without its lock.
 */
#pragma once

#include <compare>
#include <cstdint>
#include <utility>

#include "quor/core/handle/Any.h"

namespace quor::internal {

enum class integer_flavor : uint8_t { signed_, unsigned_, pointer, enumeration };

/// Every integer, raw pointer and enumeration value: 64 bits, and how they were meant.
class object_value_integer_base : public object_value {
public:
    static constexpr object_kind kKind = object_kind::integer;

    constexpr explicit object_value_integer_base(int64_t value, integer_flavor flavor = integer_flavor::signed_,
                                                 lifetime life = lifetime::counted) noexcept
        : object_value(kKind, life), flavor_(flavor), value_(value) {}

    int64_t to_int64() const noexcept { return value_; }
    uint64_t to_uint64() const noexcept { return static_cast<uint64_t>(value_); }
    bool is_enum() const noexcept { return flavor_ == integer_flavor::enumeration; }
    bool is_pointer() const noexcept { return flavor_ == integer_flavor::pointer; }
    bool is_signed() const noexcept { return flavor_ == integer_flavor::signed_ || is_enum(); }

    /// True for an unsigned number from 2^63 up. A pointer counts as signed.
    bool exceeds_int64() const noexcept { return flavor_ == integer_flavor::unsigned_ && value_ < 0; }
    double to_double() const noexcept {
        // An unsigned 2^64 - 1 is stored as -1; going through to_uint64 gives about 1.8e19 instead
        // of -1.0.
        return exceeds_int64() ? static_cast<double>(to_uint64()) : static_cast<double>(value_);
    }
    std::strong_ordering compare(object_value_integer_base const& other) const noexcept {
        // The flag is compared first, so an unsigned 2^63, stored as the lowest int64, ranks above
        // all numbers that fit. When both exceed int64, the signed order of the bits still agrees
        // with the unsigned one: 2^64 - 1 is -1 and stays the greater.
        return std::pair(exceeds_int64(), value_) <=> std::pair(other.exceeds_int64(), other.value_);
    }

private:
    integer_flavor const flavor_;
    int64_t const value_;
};

class object_value_float : public object_value {
public:
    static constexpr object_kind kKind = object_kind::float_;

    constexpr explicit object_value_float(double value, lifetime life = lifetime::counted) noexcept
        : object_value(kKind, life), value_(value) {}

    double value() const noexcept { return value_; }

private:
    double const value_;
};

// Both ends are included, which makes 384 shared objects. The table in the source file takes its
// size from these two.
inline constexpr int64_t kMinSmallInteger = -128;
inline constexpr int64_t kMaxSmallInteger = 255;

/// The shared static object for a number from `kMinSmallInteger` to `kMaxSmallInteger`.
object_value* small_integer(int64_t value) noexcept;

}  // namespace quor::internal
