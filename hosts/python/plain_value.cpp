#include "hosts/python/plain_value.h"

#include <datetime.h>

#include <chrono>
#include <cstdlib>
#include <optional>

#include "hosts/python/conversion.h"
#include "hosts/python/slots.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/builtins/time/Duration.h"

namespace kestrimor::python {
namespace {

// These functions import Python's C modules, `_datetime` and `_decimal`: a script may have a `datetime.py` of its own.

void import_datetime() {
    if (PyDateTimeAPI) return;
    Object const capsule =
        owned(PyObject_GetAttrString(owned(PyImport_ImportModule("_datetime")).get(), "datetime_CAPI"));
    PyDateTimeAPI = static_cast<PyDateTime_CAPI*>(PyCapsule_GetPointer(capsule.get(), PyDateTime_CAPSULE_NAME));
    if (!PyDateTimeAPI) throw Raised();
}

/// Null until something has imported `_decimal`.
Object loaded_decimal_class() {
    Object const module(PyImport_GetModule(owned(PyUnicode_FromString("_decimal")).get()));
    if (PyErr_Occurred()) throw Raised();
    return module ? owned(PyObject_GetAttrString(module.get(), "Decimal")) : nullptr;
}

Object decimal_class() {
    if (Object loaded = loaded_decimal_class()) return loaded;
    owned(PyImport_ImportModule("_decimal"));
    return loaded_decimal_class();
}

/// Imports nothing: without `_decimal` there are no decimals.
bool is_decimal(PyObject* object) {
    Object const loaded = loaded_decimal_class();
    return loaded && succeeded(PyObject_IsInstance(object, loaded.get()));
}

// ---- To Python

/// Raises `ValueError` for a moment beyond Python's calendar.
Object from_moment(Date const& date, Time const& time) {
    auto* const api = PyDateTimeAPI;
    if (!time) return owned(PyDate_FromDate(date.year(), date.month(), date.day()));

    Object zone(Py_NewRef(Py_None));
    if (Option<Integer> const offset = time.timeZoneOffset())
        zone = owned(PyTimeZone_FromOffset(owned(PyDelta_FromDSU(0, offset.unwrap().value(), 0)).get()));
    int const hour = time.hour(), minute = time.minute(), second = time.second();
    int const microseconds = time.nanoSeconds() / Duration::kMicrosecond;
    return owned(date ? api->DateTime_FromDateAndTime(date.year(), date.month(), date.day(), hour, minute, second,
                                                      microseconds, zone.get(), api->DateTimeType)
                      : api->Time_FromTime(hour, minute, second, microseconds, zone.get(), api->TimeType));
}

Object from_duration(Duration const& span) {
    int64_t const microseconds = std::chrono::floor<std::chrono::microseconds>(std::chrono::nanoseconds(span)).count();
    constexpr int64_t kSecond = Duration::kSecond / Duration::kMicrosecond,
                      kDay = Duration::kDay / Duration::kMicrosecond;
    return owned(PyDelta_FromDSU(static_cast<int>(microseconds / kDay), static_cast<int>(microseconds % kDay / kSecond),
                                 static_cast<int>(microseconds % kSecond)));
}

// ---- To the runtime

/// The seconds east of UTC; nothing for a time without a zone.
std::optional<int32_t> offset_of(PyObject* time) {
    Object const offset = owned(PyObject_CallMethod(time, "utcoffset", nullptr));
    if (offset.get() == Py_None) return std::nullopt;
    if (!PyDelta_Check(offset.get())) raise(PyExc_TypeError, "utcoffset() should return None or a timedelta");
    constexpr int32_t kSecondsPerDay = Duration::kDay / Duration::kSecond;
    return PyDateTime_DELTA_GET_DAYS(offset.get()) * kSecondsPerDay + PyDateTime_DELTA_GET_SECONDS(offset.get());
}

Time to_time(int hour, int minute, int second, int microseconds, std::optional<int32_t> offset) {
    uint32_t const nanoseconds = microseconds * Duration::kMicrosecond;
    return offset ? Time(hour, minute, second, nanoseconds, *offset) : Time(hour, minute, second, nanoseconds);
}

Any to_moment(PyObject* object, bool has_date, bool has_time) {
    auto const offset = has_time ? offset_of(object) : std::nullopt;
    return unlocked([&]() -> Any {
        if (!has_date)
            return to_time(PyDateTime_TIME_GET_HOUR(object), PyDateTime_TIME_GET_MINUTE(object),
                           PyDateTime_TIME_GET_SECOND(object), PyDateTime_TIME_GET_MICROSECOND(object), offset);
        Date const date(PyDateTime_GET_YEAR(object), PyDateTime_GET_MONTH(object), PyDateTime_GET_DAY(object));
        if (!has_time) return date;
        return DateTime(date,
                        to_time(PyDateTime_DATE_GET_HOUR(object), PyDateTime_DATE_GET_MINUTE(object),
                                PyDateTime_DATE_GET_SECOND(object), PyDateTime_DATE_GET_MICROSECOND(object), offset));
    });
}

Any to_duration(PyObject* delta) {
    int64_t const seconds =
        PyDateTime_DELTA_GET_DAYS(delta) * (Duration::kDay / Duration::kSecond) + PyDateTime_DELTA_GET_SECONDS(delta);
    int64_t nanoseconds;
    if (__builtin_mul_overflow(seconds, Duration::kSecond, &nanoseconds) ||
        __builtin_add_overflow(nanoseconds, PyDateTime_DELTA_GET_MICROSECONDS(delta) * Duration::kMicrosecond,
                               &nanoseconds))
        raise(PyExc_OverflowError, "the span is too long for a Duration");
    return unlocked([&] { return Duration(nanoseconds); });
}

Any to_decimal(PyObject* number) {
    // 1e999999999 would become a text of a gigabyte.
    constexpr Py_ssize_t kMostZeros = 1'000'000;
    Py_ssize_t const exponent = PyLong_AsSsize_t(owned(PyObject_CallMethod(number, "adjusted", nullptr)).get());
    if (exponent == -1 && PyErr_Occurred()) throw Raised();
    if (std::abs(exponent) > kMostZeros) {
        if (!succeeded(PyObject_IsTrue(number))) return unlocked([] { return Decimal(); });
        Py_ssize_t const length = succeeded(PyObject_Size(owned(PyObject_Str(number)).get()));
        if (std::abs(exponent) - length > kMostZeros) raise(PyExc_OverflowError, "the decimal's exponent is too large");
    }
    Object const text = owned(PyObject_Format(number, owned(PyUnicode_FromString("f")).get()));
    std::string const digits(utf8_of(text.get()));
    auto const decimal = unlocked([&] { return Decimal::fromString(digits); });
    if (decimal.isError()) raise(PyExc_TypeError, "the runtime has no decimal " + digits);
    return decimal.unwrap();
}

}  // namespace

Object plain_value_of(Any const& value) {
    if (auto const* integer = value.object_if<internal::object_value_integer_base>()) return to_int(*integer);
    auto const as = examiner_of(value);
    if (String const text = as(String::cast)) return to_str(text);
    if (Decimal const decimal = as(Decimal::cast))
        return owned(PyObject_CallOneArg(decimal_class().get(), to_str(decimal.toString()).get()));

    import_datetime();
    if (Duration const span = as(Duration::cast)) return from_duration(span);
    DateTime const both = as(DateTime::cast);
    Date const date = both ? both.date() : as(Date::cast);
    Time const time = both ? both.time() : as(Time::cast);
    if (!date && !time) return nullptr;
    try {
        return from_moment(date, time);
    } catch (Raised) {
        if (!PyErr_ExceptionMatches(PyExc_ValueError)) throw;
        PyErr_Clear();
        return nullptr;
    }
}

int64_t nanoseconds_beyond(Any const& value) {
    int64_t nanoseconds = 0;
    if (Duration const span = Duration::cast(value)) {
        nanoseconds = span.totalNanoseconds();
    } else if (DateTime const both = DateTime::cast(value)) {
        nanoseconds = both.time().nanoSeconds();
    } else if (Time const time = Time::cast(value)) {
        nanoseconds = time.nanoSeconds();
    }
    int64_t const rest = nanoseconds % Duration::kMicrosecond;
    return rest < 0 ? rest + Duration::kMicrosecond : rest;
}

Any to_runtime_counterpart(PyObject* object) {
    import_datetime();
    bool const has_date = PyDate_Check(object);
    bool const has_time = PyDateTime_Check(object) || PyTime_Check(object);
    if (has_date || has_time) return to_moment(object, has_date, has_time);
    if (PyDelta_Check(object)) return to_duration(object);
    return is_decimal(object) ? to_decimal(object) : Any();
}

}  // namespace kestrimor::python
