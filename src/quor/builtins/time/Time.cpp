/*
 * Packs a time of day into one integer, with the offset and the zone name in fields beside it, and
 * orders, hashes and prints it. The constructors and the script entry Time_Impl::init meet in
 * make_time, but only init checks the ranges first. The accessors unpack the integer again, so its
 * layout must match the shifts in Time's header. A flag in it tells whether there is an offset at
 * all.
 */
#include "quor/builtins/time/Time.h"

#include <cstdlib>
#include <tuple>

#include "quor/builtins/scalars/value_class.h"
#include "quor/builtins/time/iso_text.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor {
namespace {

using namespace internal;

// Lies just above the fold bit, so a time without an offset differs from one with offset 0 even in
// the packed number.
constexpr int64_t kHasOffset = int64_t{1} << 57;

Any make_time(uint8_t hour, uint8_t minute, uint8_t second, uint32_t nanoseconds, Option<Integer> const& offset,
              Option<String> const& zone, uint8_t fold) {
    // Hour, minute and second take 8 bits each, the nanoseconds start at bit 24 and the fold is
    // bit 56. 12:30:15 packs to 12 + 30 * 256 + 15 * 65536 = 990732. The nanoseconds are widened
    // before the shift, as 32 bits would lose their upper part. Only the lowest bit of `fold` is
    // kept.
    int64_t const packed = hour | minute << 8 | second << 16 | int64_t{nanoseconds} << 24 | int64_t{fold & 1} << 56 |
                           (offset ? kHasOffset : 0);
    return make_value(Time::definition, {packed, offset, zone});
}

struct Time_Impl {
    static Result<Time> init(uint8_t hour, uint8_t minute, uint8_t second, uint32_t nanoseconds,
                             Option<Integer> const& offset, Option<String> const& zone, uint8_t fold) {
        // Stricter than DateTime::fromISOString: second 60 and hour 24 are refused here.
        if (hour > 23 || minute > 59 || second > 59 || nanoseconds >= 1'000'000'000)
            return Error("Invalid time: {}:{}:{}.{}."_string.arg(hour, minute, second, nanoseconds));
        return as_handle<Time>(make_time(hour, minute, second, nanoseconds, offset, zone, fold));
    }

    static Ordering compare(Time const& self, Any const& other) {
        Time const time = Time::cast(other);
        if (!time) return identity_order(self, other);

        // The packed numbers cannot be compared directly, since the hour sits in the lowest bits:
        // 23:00 packs to 23 but 00:01 to 256. In the tuple, a time without an offset sorts before
        // the same clock time with one.
        auto const parts = [](Time const& t) {
            return std::tuple(t.hour(), t.minute(), t.second(), t.nanoSeconds(), static_cast<bool>(t.timeZoneOffset()),
                              t.fold());
        };
        if (auto const order = parts(self) <=> parts(time); order != 0) return to_ordering(order);

        String const ours = self.timeZone(), theirs = time.timeZone();
        // Names decide only when both times have one and they differ. Otherwise the offsets
        // decide; by now both times have one or neither does.
        if (!ours.isEmpty() && !theirs.isEmpty() && ours != theirs) return compare_objects(ours, theirs);
        return compare_objects(self.timeZoneOffset().unwrapOr(), time.timeZoneOffset().unwrapOr());
    }

    // Leaves out the zone name, because compare finds a named and an unnamed time equal when the
    // rest matches, and equal values need equal hashes.
    static uint64_t hash(Any const& self) { return hash_fields(self, {&Time::$_packed, &Time::$_offset}); }
};

void define_time(class_builder& c) {
    define_immutable_value<Time>(c)
        .finalized()
        .validator<&start_fields_with_default<Time>>()
        .doc("Numbers of hours, minutes, seconds, and nanoseconds since midnight.")
        .example_cpp("const Time t( 12, 0, 0 );")
        .example_js_py("quor.Time( 12, 0, 0 )");
    c.field(Time::$_packed).persistent();
    c.field(Time::$_offset).persistent();
    c.field(Time::$_timezone).persistent();

    c.method<&Time_Impl::compare>(Any::$__compare__);
    c.method<&Time::toISOString>(Any::$__display__);
    c.method<&Time_Impl::init>(Any::$__init__, "hour, minute, second, nanoseconds, tzoff, tzname, fold")
        .independent()
        .defaults(0, 0, 0, 0, None(), None(), 0);
    c.method<&Time::toISOString>("toISOString");

    c.property<&Time::fold>("fold").doc("PEP 495.");
    c.property<&Time::hour>("hour").doc("The hour part of the time.");
    c.property<&Time::minute>("minute").doc("The minute part of the time.");
    c.property<&Time::second>("second").doc("The second part of the time.");
    c.property<&Time::nanoSeconds>("nanoSeconds").doc("The nanosecond part of the time.");
    c.property<&Time::timeZone>("timeZone").doc("Timezone abbreviation.");
    c.property<&Time::timeZoneOffset>("timeZoneOffset").doc("Seconds East of UTC.");
}

constinit once<Any> g_default;

}  // namespace

constinit native_class Time::definition{kCast, {.name = "Time", .define = define_time, .table_hash = &Time_Impl::hash}};

// A packed 0 is midnight with fold 0 and no offset flag.
Time::Time() : handle(unchecked, shared_value(g_default, definition, {0, Any(), Any()})) {}

Time::Time(uint8_t hour, uint8_t minute, uint8_t second, uint32_t nanoseconds)
    : handle(unchecked, make_time(hour, minute, second, nanoseconds, {}, {}, 0)) {}

Time::Time(uint8_t hour, uint8_t minute, uint8_t second, uint32_t nanoseconds, int32_t offset, String const& timeZone,
           uint8_t fold)
    : handle(unchecked, make_time(hour, minute, second, nanoseconds, offset, timeZone, fold)) {}

Option<Integer> Time::timeZoneOffset() const {
    // The flag decides, not the content of the field.
    if (!(packed() & kHasOffset)) return None();
    return $_offset.raw(*this).asOr<Integer>();
}

String Time::toISOString() const {
    std::string text =
        padded(hour(), 2) + ':' + padded(minute(), 2) + ':' + padded(second(), 2) + fraction_text(nanoSeconds());
    if (Option<Integer> const offset = timeZoneOffset()) {
        int64_t const seconds = offset.unwrap().value();
        // The sign is taken from the seconds, as the hour part alone may be 0: -1800 gives 30
        // minutes and "-00:30". Seconds beyond a whole minute of offset are not written, nor are
        // the zone name and the fold.
        int64_t const minutes = std::abs(seconds / 60);
        text += (seconds < 0 ? '-' : '+') + padded(minutes / 60, 2) + ':' + padded(minutes % 60, 2);
    }
    return text;
}

}  // namespace quor
