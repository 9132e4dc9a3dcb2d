#pragma once

#include <chrono>
#include <string_view>

#include "quor/builtins/time/Date.h"
#include "quor/builtins/time/Time.h"

namespace quor {

/// A calendar date and a clock time. Values order by their date and clock, not by the instant.
class DateTime : public internal::handle<DateTime, I_Immutable, I_Cloneable> {
public:
    /// Microseconds, which unlike the system clock's nanoseconds reach every four-digit year.
    using time_point = std::chrono::sys_time<std::chrono::microseconds>;

    using handle::handle;

    /// Midnight of 1970-01-01, without a zone.
    DateTime();
    DateTime(Date const& date, Time const& time);

    /// The instant in UTC.
    explicit DateTime(time_point instant);
    explicit DateTime(std::chrono::system_clock::time_point instant)
        : DateTime(std::chrono::floor<std::chrono::microseconds>(instant)) {}

    static DateTime currentDateTimeUTC();

    /// Throws an Error for a time beyond the calendar.
    static DateTime fromEpochUTC(int64_t seconds);

    /// Reads "2000-12-31T12:00:00", then a fraction and a zone if they are there. Any byte may separate the fields,
    /// and a tail that is no zone is ignored. Without a zone the offset is 0.
    static Result<DateTime> fromISOString(std::string_view text);
    static Result<DateTime> fromISOString(String const& text);
    static Result<DateTime> fromISOString(char const* text) { return fromISOString(std::string_view(text)); }

    Date date() const { return $_date.raw(*this).asOr<Date>(); }
    Time time() const { return $_time.raw(*this).asOr<Time>(); }
    String toISOString() const;

    // A time without an offset counts as UTC. Both throw an Error when the instant is out of range.
    operator time_point() const;
    operator std::chrono::system_clock::time_point() const;

    static inline constinit meta_field_fixed<Date, 0> const $_date{"_date"};
    static inline constinit meta_field_fixed<Time, 1> const $_time{"_time"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::DateTime};
    static internal::native_class definition;
};

}  // namespace quor
