/*
 * Does checked arithmetic, ordering and text output on a span that is held as one signed count of
 * nanoseconds. define_duration binds the factories, the components and the operators of
 * Duration_Impl for scripts. Overflow is reported in two ways: the operators return an Error as
 * their result, while the factories that scale a unit throw it from fromUnits.
 */
#include "quor/builtins/time/Duration.h"

#include <cstdlib>

#include "quor/builtins/scalars/value_class.h"
#include "quor/builtins/time/iso_text.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/module/module_builder.h"

namespace quor {
namespace {

using namespace internal;

Error out_of_range() { return Error("The duration is out of range."); }

struct Duration_Impl {
    /// None for an operand that is no Duration.
    template <bool kSubtract>
    static Any add(Duration const& self, Any const& other) {
        Duration const that = Duration::cast(other);
        if (!that) return {};
        int64_t const a = self.totalNanoseconds(), b = that.totalNanoseconds();
        int64_t sum;
        // Subtracting directly, instead of adding -b, also covers the smallest int64_t, whose
        // negation does not fit. The Error is returned as the value of the operation and not
        // thrown.
        if (kSubtract ? __builtin_sub_overflow(a, b, &sum) : __builtin_add_overflow(a, b, &sum)) return out_of_range();
        return Duration(sum);
    }

    static Ordering compare(Duration const& self, Any const& other) {
        Duration const that = Duration::cast(other);
        // The count alone decides, so 60 seconds and 1 minute are equal however they were made.
        return that ? to_ordering(self.totalNanoseconds() <=> that.totalNanoseconds()) : identity_order(self, other);
    }

    // Hashes the one field that compare reads, so equal spans get equal hashes.
    static uint64_t hash(Any const& self) { return hash_fields(self, {&Duration::$_ns}); }
};

void define_duration(class_builder& c) {
    define_immutable_value<Duration>(c)
        .finalized()
        .parent_module("quor")
        .doc("A Duration represents a fixed span of time measured in nanoseconds.")
        .example_cpp("const Duration d = Duration::fromSeconds( 90 );")
        .example_js_py("quor.Duration.fromSeconds( 90 )");
    c.field(Duration::$_ns).persistent();

    c.method<&Duration_Impl::add<false>>(Any::$__add__);
    c.method<&Duration_Impl::compare>(Any::$__compare__);
    c.method<&Duration::toISOString>(Any::$__display__);
    c.method<&Duration::fromNanoseconds>(Any::$__init__, "nanoseconds").independent();
    c.method<&Duration_Impl::add<true>>(Any::$__sub__);
    c.method<&Duration::fromDays>("fromDays", "days").independent();
    c.method<&Duration::fromHours>("fromHours", "hours").independent();
    c.method<&Duration::fromMilliseconds>("fromMilliseconds", "milliseconds").independent();
    c.method<&Duration::fromMinutes>("fromMinutes", "minutes").independent();
    c.method<&Duration::fromNanoseconds>("fromNanoseconds", "nanoseconds").independent();
    c.method<&Duration::fromSeconds>("fromSeconds", "seconds").independent();
    c.method<&Duration::toISOString>("toISOString").doc("Returns the ISO 8601 representation of this duration.");

    c.property<&Duration::days>("days").doc("The days component of this duration.");
    c.property<&Duration::hours>("hours").doc("The hours component of this duration (0-23).");
    c.property<&Duration::microseconds>("microseconds").doc("The microseconds component of this duration (0-999).");
    c.property<&Duration::milliseconds>("milliseconds").doc("The milliseconds component of this duration (0-999).");
    c.property<&Duration::minutes>("minutes").doc("The minutes component of this duration (0-59).");
    c.property<&Duration::nanoseconds>("nanoseconds").doc("The nanoseconds component of this duration (0-999).");
    c.property<&Duration::seconds>("seconds").doc("The seconds component of this duration (0-59).");
    c.property<&Duration::totalNanoseconds>("totalNanoseconds").doc("The total duration expressed in nanoseconds.");
}

constinit once<Any> g_zero;
class_registration const registration(Duration::definition);

}  // namespace

constinit native_class Duration::definition{
    kCast, {.name = "Duration", .define = define_duration, .table_hash = &Duration_Impl::hash}};

Duration::Duration() : handle(unchecked, shared_value(g_zero, definition, {0})) {}

Duration::Duration(int64_t nanoseconds) : handle(unchecked, make_value(definition, {nanoseconds})) {}

Duration Duration::fromUnits(int64_t count, int64_t unit) {
    int64_t nanoseconds;
    // With kDay as the unit, 106751 still fits and 106752 throws.
    if (__builtin_mul_overflow(count, unit, &nanoseconds)) throw out_of_range();
    return Duration(nanoseconds);
}

String Duration::toISOString() const {
    // Leaves out a component of 0 and drops the sign, which is written once in front. std::abs is
    // applied to the parts and not to the total, whose smallest value has no positive counterpart.
    auto const component = [](int64_t count, char unit) { return count ? std::to_string(std::abs(count)) + unit : ""; };
    int64_t const total = totalNanoseconds();
    // The sign comes from the total, because minus half a second has 0 for its days, hours,
    // minutes and seconds. The 'T' and the seconds are always written: 26 hours give "P1DT2H0S",
    // and a zero span gives "PT0S". The remainder is below one second, so it fits the 32 bits of
    // fraction_text.
    return (total < 0 ? "-P" : "P") + component(days(), 'D') + 'T' + component(hours(), 'H') +
           component(minutes(), 'M') + std::to_string(std::abs(seconds())) + fraction_text(std::abs(total % kSecond)) +
           'S';
}

}  // namespace quor
