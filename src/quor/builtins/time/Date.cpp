#include "quor/builtins/time/Date.h"

#include <tuple>

#include "quor/builtins/scalars/value_class.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/builtins/time/iso_text.h"
#include "quor/core/container/key_hash.h"

namespace quor {
namespace {

using namespace internal;

constexpr int64_t pack(int32_t year, uint8_t month, uint8_t day) {
    return int64_t{static_cast<uint32_t>(year)} | int64_t{month} << 32 | int64_t{day} << 40;
}

struct Date_Impl {
    static Result<Date> init(int32_t year, uint8_t month, uint8_t day) {
        if (year == 0 || month < 1 || month > 12 || day < 1 || day > 31)
            return Error("Invalid date: {}/{}/{}."_string.arg(year, month, day));
        return Date(year, month, day);
    }

    static Ordering compare(Date const& self, Any const& other) {
        auto const parts = [](Date const& date) { return std::tuple(date.year(), date.month(), date.day()); };
        Date const date = Date::cast(other);
        return date ? to_ordering(parts(self) <=> parts(date)) : identity_order(self, other);
    }

    static uint64_t hash(Any const& self) { return hash_fields(self, {&Date::$_packed}); }
};

void define_date(class_builder& c) {
    define_immutable_value<Date>(c)
        .validator<&start_fields_with_default<Date>>()
        .finalized()
        .doc("A Date object represents a particular day.")
        .example_cpp("const Date d( 2000, 12, 31 );")
        .example_js_py("quor.Date( 2000, 12, 31 )");
    c.field(Date::$_packed).persistent();

    c.method<&Date_Impl::compare>(Any::$__compare__);
    c.method<&Date::toISOString>(Any::$__display__);
    c.method<&Date_Impl::init>(Any::$__init__, "year, month, day").independent();
    c.method<&Date::toISOString>("toISOString");

    c.property<&Date::day>("day").doc("The day of the month for this date.");
    c.property<&Date::month>("month").doc("The month-number for the date.");
    c.property<&Date::year>("year").doc("The year of this date.");
}

constinit once<Any> g_default;

}  // namespace

constinit native_class Date::definition{kCast, {.name = "Date", .define = define_date, .table_hash = &Date_Impl::hash}};

Date::Date() : handle(unchecked, shared_value(g_default, definition, {pack(1970, 1, 1)})) {}

Date::Date(int32_t year, uint8_t month, uint8_t day)
    : handle(unchecked, make_value(definition, {pack(year, month, day)})) {}

Date Date::currentDate() { return DateTime::currentDateTimeUTC().date(); }

String Date::toISOString() const { return padded(year(), 4) + '-' + padded(month(), 2) + '-' + padded(day(), 2); }

}  // namespace quor
