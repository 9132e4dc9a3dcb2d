/*
 * Turns instants and ISO text into a date paired with a clock time, and back again. Instants pass
 * through at_utc, which splits them into UTC fields with gmtime_r; text passes through
 * fromISOString, which checks the fixed fields first and then takes the fraction and the zone off
 * the tail. The way back joins the fields with timegm, subtracts the offset and counts in
 * microseconds. An instant out of range throws, while unreadable text comes back as an Error in
 * the Result.
 */
#include "quor/builtins/time/DateTime.h"

#include <ctime>

#include "quor/builtins/scalars/value_class.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/text/plain_string.h"

namespace quor {
namespace {

using namespace internal;

// std::tm counts years from 1900, so it holds the year 2000 as 100.
constexpr int kTmBaseYear = 1900;
constexpr std::string_view kDigits = "0123456789";

Error out_of_range() { return Error("The date and time are out of range."); }

DateTime at_utc(int64_t seconds, uint32_t nanoseconds) {
    std::time_t const epoch_time = seconds;
    std::tm utc{};
    // gmtime_r gives null when the year does not fit the int in tm_year. The second test keeps the
    // addition of 1900 below from overflowing.
    if (!gmtime_r(&epoch_time, &utc) || utc.tm_year > INT32_MAX - kTmBaseYear) throw out_of_range();
    // tm_mon runs from 0 to 11, hence the added 1. The explicit offset of 0 makes the text of the
    // time end in "+00:00".
    return {Date(utc.tm_year + kTmBaseYear, utc.tm_mon + 1, utc.tm_mday),
            Time(utc.tm_hour, utc.tm_min, utc.tm_sec, nanoseconds, 0)};
}

/// Nothing unless the text is all digits and at most `maximum`.
std::optional<int> read_number(std::string_view text, int maximum) {
    if (text.find_first_not_of(kDigits) != text.npos) return std::nullopt;
    // An empty text passes the test above and counts as 0. The callers pass at most four
    // characters, so the number cannot overflow.
    int number = 0;
    for (char const digit : text) number = 10 * number + (digit - '0');
    return number <= maximum ? std::optional(number) : std::nullopt;
}

/// Takes a point and its digits off the front of `rest`. The first nine count.
uint32_t take_nanoseconds(std::string_view& rest) {
    if (!rest.starts_with('.')) return 0;
    size_t const end = std::min(rest.find_first_not_of(kDigits, 1), rest.size());
    uint32_t nanoseconds = 0;
    // Missing digits count as 0, so ".5" becomes 500000000. Digits after the ninth are dropped
    // without rounding, yet still leave `rest`, so that the zone comes next.
    for (size_t i = 1; i <= 9; ++i) nanoseconds = 10 * nanoseconds + (i < end ? rest[i] - '0' : 0);
    rest.remove_prefix(end);
    return nanoseconds;
}

/// "+hh", "+hhmm" or "+hh:mm" in seconds. A text without a sign is no zone, and counts as 0.
std::optional<int32_t> read_offset(std::string_view zone) {
    if (!zone.starts_with('+') && !zone.starts_with('-')) return 0;
    if (zone.size() != 3 && zone.size() != 5 && !(zone.size() == 6 && zone[3] == ':')) return std::nullopt;
    auto const hours = read_number(zone.substr(1, 2), 99);
    // The last two characters are the minutes with or without a colon: "+05:30" gives 5 and 30,
    // then 60 * (5 * 60 + 30) = 19800.
    auto const minutes = zone.size() == 3 ? 0 : read_number(zone.substr(zone.size() - 2), 99);
    if (!hours || !minutes) return std::nullopt;
    return (zone[0] == '-' ? -60 : 60) * (*hours * 60 + *minutes);
}

struct DateTime_Impl {
    static DateTime init(Date const& date, Time const& time) { return {date, time}; }
    // DateTime::fromISOString is overloaded; this gives the binding below a single function to
    // name.
    static Result<DateTime> fromISOString(String const& text) { return DateTime::fromISOString(text); }

    static Ordering compare(DateTime const& self, Any const& other) {
        DateTime const that = DateTime::cast(other);
        if (!that) return identity_order(self, other);
        int const by_date = compare_objects_value(self.date(), that.date());
        return by_date != 0 ? to_ordering(by_date <=> 0) : compare_objects(self.time(), that.time());
    }

    // Covers the two fields that compare reads, since values that compare equal need equal hashes.
    static uint64_t hash(Any const& self) { return hash_fields(self, {&DateTime::$_date, &DateTime::$_time}); }
};

void define_date_time(class_builder& c) {
    define_immutable_value<DateTime>(c)
        .finalized()
        .validator<&start_fields_with_default<DateTime>>()
        .doc("A calendar date and a clock time.")
        .annotation("@cppNativeName", "std::chrono::system_clock::time_point")
        .example_cpp("const DateTime dt( Date( 2000, 12, 31 ), Time( 12, 0, 0 ) );")
        .example_js_py("quor.Date( 2000, 12, 31 )");
    c.field(DateTime::$_date).persistent();
    c.field(DateTime::$_time).persistent();

    c.method<&DateTime_Impl::compare>(Any::$__compare__);
    c.method<&DateTime::toISOString>(Any::$__display__);
    c.method<&DateTime_Impl::init>(Any::$__init__, "date, time").independent();
    c.method<&DateTime_Impl::fromISOString>("fromISOString", "str").independent();
    c.method<&DateTime::toISOString>("toISOString");

    c.property<&DateTime::date>("date").doc("The date for this timestamp.");
    c.property<&DateTime::time>("time").doc("The time for this timestamp.");
}

constinit once<Any> g_default;

}  // namespace

constinit native_class DateTime::definition{
    kCast, {.name = "DateTime", .define = define_date_time, .table_hash = &DateTime_Impl::hash}};

DateTime::DateTime() : handle(unchecked, shared_value(g_default, definition, {Date(), Time()})) {}

DateTime::DateTime(Date const& date, Time const& time) : handle(unchecked, make_value(definition, {date, time})) {}

// The seconds round down and the fraction is brought into 0 to 999999, so times before 1970 work
// too. One microsecond before the epoch gives second -1 and 999999 microseconds, stored as
// 999999000 nanoseconds.
DateTime::DateTime(time_point instant)
    : DateTime(at_utc(std::chrono::floor<std::chrono::seconds>(instant).time_since_epoch().count(),
                      (instant.time_since_epoch().count() % 1'000'000 + 1'000'000) % 1'000'000 * 1000)) {}

DateTime DateTime::currentDateTimeUTC() { return fromEpochUTC(std::time(nullptr)); }

DateTime DateTime::fromEpochUTC(int64_t seconds) { return at_utc(seconds, 0); }

Result<DateTime> DateTime::fromISOString(String const& text) { return fromISOString(plain_string(text)->u8()); }

Result<DateTime> DateTime::fromISOString(std::string_view text) {
    constexpr size_t kFixedLength = 19;
    // The substr calls below throw std::out_of_range for a position past the end, so the fixed
    // part must be complete.
    if (text.size() < kFixedLength) return Error("Too short string.");

    auto const field = [&](size_t position, int maximum) { return read_number(text.substr(position, 2), maximum); };
    auto const year = read_number(text.substr(0, 4), 9999), month = field(5, 12), day = field(8, 31);
    // Hour 24 and second 60 pass, and the Time constructor keeps them as they are. On conversion
    // to a time point timegm carries them over: 24:00:00 becomes midnight of the next day.
    auto const hour = field(11, 24), minute = field(14, 59), second = field(17, 60);
    if (!year || !month || !day || !hour || !minute || !second)
        return Error("Invalid date and time: {}."_string.arg(internal::quoted(text)));

    std::string_view rest = text.substr(kFixedLength);
    // The fraction has to go first, because read_offset looks for the sign at the front:
    // ".25+01:00" gives 250000000 and leaves "+01:00", which is 3600.
    uint32_t const nanoseconds = take_nanoseconds(rest);
    std::optional<int32_t> const offset = read_offset(rest);
    if (!offset) return Error("Invalid timezone: {}."_string.arg(internal::quoted(rest)));
    return DateTime(Date(*year, *month, *day), Time(*hour, *minute, *second, nanoseconds, *offset));
}

String DateTime::toISOString() const { return "{}T{}"_string.arg(date().toISOString(), time().toISOString()); }

DateTime::operator time_point() const {
    Date const day = date();
    Time const clock = time();
    std::tm fields{};
    if (__builtin_sub_overflow(day.year(), kTmBaseYear, &fields.tm_year)) throw out_of_range();
    fields.tm_mon = day.month() - 1;
    fields.tm_mday = day.day();
    fields.tm_hour = clock.hour();
    fields.tm_min = clock.minute();
    fields.tm_sec = clock.second();

    int64_t count;
    // The offset counts east of UTC, so it is subtracted: 12:00 at 3600 is 11:00 UTC. Each step
    // needs the count of the one before. Nanoseconds short of a whole microsecond are cut off.
    if (__builtin_sub_overflow(timegm(&fields), clock.timeZoneOffset().unwrapOr().value(), &count) ||
        __builtin_mul_overflow(count, 1'000'000, &count) ||
        __builtin_add_overflow(count, clock.nanoSeconds() / 1000, &count))
        throw out_of_range();
    return time_point(std::chrono::microseconds(count));
}

DateTime::operator std::chrono::system_clock::time_point() const {
    using system_time = std::chrono::system_clock::time_point;
    time_point const instant = *this;
    // The limits are rounded inwards and compared in microseconds, because converting `instant` to
    // the clock's finer ticks first could itself overflow.
    if (instant < std::chrono::ceil<time_point::duration>(system_time::min()) ||
        instant > std::chrono::floor<time_point::duration>(system_time::max()))
        throw out_of_range();
    return instant;
}

}  // namespace quor
