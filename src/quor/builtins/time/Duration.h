/*
 * Holds a span of time as a single count of nanoseconds and derives the rest from it on demand.
 * The factories multiply a count by a unit constant in fromUnits, which checks for overflow, and
 * the accessors divide the total by the same constants. Nothing else is stored, so the components
 * cannot disagree with the total.
 */
#pragma once

#include <chrono>
#include <cstdint>

#include "quor/builtins/scalars/Integer.h"
#include "quor/core/text/String.h"

namespace quor {

/// A span of time in signed 64-bit nanoseconds, some 292 years either way.
class Duration : public internal::handle<Duration, I_Immutable, I_Cloneable> {
public:
    // Each unit is built from the one before and is itself in nanoseconds, so it serves as a
    // factor in the factories and as a divisor in the accessors.
    static constexpr int64_t kMicrosecond = 1000;
    static constexpr int64_t kMillisecond = 1000 * kMicrosecond;
    static constexpr int64_t kSecond = 1000 * kMillisecond;
    static constexpr int64_t kMinute = 60 * kSecond;
    static constexpr int64_t kHour = 60 * kMinute;
    static constexpr int64_t kDay = 24 * kHour;

    using handle::handle;
    Duration();
    explicit Duration(int64_t nanoseconds);
    // A coarser std::chrono span is converted to nanoseconds before this runs, outside the check
    // in fromUnits.
    explicit Duration(std::chrono::nanoseconds span) : Duration(span.count()) {}

    // Each throws an Error for a span that does not fit.
    static Duration fromDays(int64_t count) { return fromUnits(count, kDay); }
    static Duration fromHours(int64_t count) { return fromUnits(count, kHour); }
    static Duration fromMinutes(int64_t count) { return fromUnits(count, kMinute); }
    static Duration fromSeconds(int64_t count) { return fromUnits(count, kSecond); }
    static Duration fromMilliseconds(int64_t count) { return fromUnits(count, kMillisecond); }
    static Duration fromNanoseconds(int64_t count) { return Duration(count); }

    // The components have the sign of the span.
    int64_t days() const { return totalNanoseconds() / kDay; }
    // The remainder takes off the larger units, then the division counts this one. Division
    // truncates towards zero, so -90 seconds are -1 minute and -30 seconds, and the components add
    // up to the total again.
    int64_t hours() const { return totalNanoseconds() % kDay / kHour; }
    int64_t minutes() const { return totalNanoseconds() % kHour / kMinute; }
    int64_t seconds() const { return totalNanoseconds() % kMinute / kSecond; }
    int64_t milliseconds() const { return totalNanoseconds() % kSecond / kMillisecond; }
    int64_t microseconds() const { return totalNanoseconds() % kMillisecond / kMicrosecond; }
    int64_t nanoseconds() const { return totalNanoseconds() % kMicrosecond; }

    int64_t totalNanoseconds() const { return $_ns.load(*this).value(); }
    operator std::chrono::nanoseconds() const { return std::chrono::nanoseconds(totalNanoseconds()); }

    /// "-P1DT1H1M1.5S"
    String toISOString() const;

    static inline constinit meta_field_fixed<Integer, 0> const $_ns{"_ns"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::Duration};
    static internal::native_class definition;

private:
    static Duration fromUnits(int64_t count, int64_t unit);
};

}  // namespace quor
