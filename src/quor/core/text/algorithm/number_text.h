#pragma once

#include <cstdint>
#include <optional>
#include <string>

/// Numbers as text, whatever the host's locale. The readers take NUL-terminated text, skip leading white space, and
/// stop at the first character that cannot continue the number; they return nothing if there is none.
namespace quor::internal {

struct integer_reading {
    uint64_t bits;
    bool is_signed;  ///< Only a text that begins with a minus is read as signed.
    char const* tail;
};

struct float_reading {
    double value;
    char const* tail;
};

/// Reads a decimal number, or a hexadecimal one after "0x" or "-0x". Returns nothing for one beyond 64 bits.
std::optional<integer_reading> read_integer(char const* text) noexcept;

/// As `read_integer`, but a leading "0x" must be followed by digits instead of being a zero with a tail.
std::optional<integer_reading> read_integer_strictly(char const* text) noexcept;

/// Overflow gives an infinity.
std::optional<float_reading> read_float(char const* text);

constexpr bool is_integer_base(int base) noexcept { return base >= 2 && base <= 36; }

/// Lower-case digits after an optional minus. The base must satisfy `is_integer_base`.
std::string integer_text(int64_t value, int base);
std::string integer_text(uint64_t value, int base);

/// Six decimals without trailing zeros, and no zero before the point unless a minus leads: ".5", "-0.5", "100", "nan".
std::string float_text(double value);

}  // namespace quor::internal
