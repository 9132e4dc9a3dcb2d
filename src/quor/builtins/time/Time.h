#pragma once

#include <cstdint>

#include "quor/builtins/scalars/Integer.h"
#include "quor/core/text/String.h"

namespace quor {

/// A time of day, with or without a time zone. The constructors do not check it; scripts do.
class Time : public internal::handle<Time, I_Immutable, I_Cloneable> {
public:
    using handle::handle;

    /// Midnight, without a zone.
    Time();
    Time(uint8_t hour, uint8_t minute, uint8_t second, uint32_t nanoseconds = 0);

    /// `offset` is in seconds east of UTC. `fold` is 1 for the second time that a clock set back shows this time.
    Time(uint8_t hour, uint8_t minute, uint8_t second, uint32_t nanoseconds, int32_t offset,
         String const& timeZone = {}, uint8_t fold = 0);

    uint8_t hour() const { return static_cast<uint8_t>(packed()); }
    uint8_t minute() const { return static_cast<uint8_t>(packed() >> 8); }
    uint8_t second() const { return static_cast<uint8_t>(packed() >> 16); }
    uint32_t nanoSeconds() const { return static_cast<uint32_t>(packed() >> 24); }
    uint8_t fold() const { return (packed() >> 56) & 1; }

    /// The abbreviation, which may be empty.
    String timeZone() const { return $_timezone.raw(*this).asOr<String>(); }
    Option<Integer> timeZoneOffset() const;

    /// "23:59:59.5+05:30"
    String toISOString() const;

    static inline constinit meta_field_fixed<Integer, 0> const $_packed{"_packed"};
    static inline constinit meta_field_fixed<Integer, 1> const $_offset{"_offset"};
    static inline constinit meta_field_fixed<String, 2> const $_timezone{"_timezone"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::Time};
    static internal::native_class definition;

private:
    int64_t packed() const { return $_packed.load(*this).value(); }
};

}  // namespace quor
