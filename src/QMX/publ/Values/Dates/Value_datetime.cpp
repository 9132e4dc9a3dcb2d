#include "QMX/publ/Values/Dates/Value_datetime.h"

#include "QMX/publ/Values/Dates/Formats/DateParser.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"

namespace qmx {

unsigned int Value_datetime_imp::get_MaxChars() const { return mDatum < 0 ? kMaxDateTimeChars : kMaxDateTimeChars - 1; }

ShortText Value_datetime_imp::Print() const {
    return PrintDateTime(static_cast<DateTimeEncoded>(mDatum), *get_DTFormat());
}

void Value_datetime_imp::put_String(UChar const* begin, UChar const* end) {
    auto packed = static_cast<DateTimeEncoded>(mDatum);
    Convert_str_datetime_uu_aux(begin, end, get_DTFormat(), packed);
    StoreDatum(static_cast<long long>(packed));
}

void Value_datetime_imp::put_String(char const* begin, char const* end) {
    StoreDatum(static_cast<long long>(ParseDateTime(BoundedText(begin, end), *get_DTFormat())));
}

void Value_datetime_imp::put_Date(int year, unsigned short month, unsigned short day) {
    bool const isEmptyDate = year == 0 && month == 0 && day == 0;
    StoreDate({isEmptyDate ? 0 : ApplyCenturyRule(year, *get_DTFormat()), month, day});
}

void Value_datetime_imp::get_DateTime(int& year, unsigned short& month, unsigned short& day, unsigned short& hours,
                                      unsigned short& minutes, unsigned short& seconds,
                                      unsigned short& milliseconds) const {
    get_Date(year, month, day);
    get_Time(hours, minutes, seconds, milliseconds);
}

void Value_datetime_imp::put_DateTime(int year, unsigned short month, unsigned short day, unsigned short hours,
                                      unsigned short minutes, unsigned short seconds, unsigned short milliseconds) {
    Store({year, month, day}, {hours, minutes, seconds, milliseconds});
}

void Value_datetime_imp::put_LLong(long long value) { StoreDatum(value); }

long long Value_datetime_imp::get_LLong() const { return mDatum; }

void Value_datetime_imp::Init() {
    StoreNewYear(1);
    StoreTime(kFirstTime);
}

void Value_datetime_imp::Increment() {
    if (mDatum == 0) return Init();
    if (StoreNextMillisecond(kFirstTime.milliseconds)) StoreNextDay();
}

DateFields Value_datetime_imp::Date() const {
    return DateFields::Unpack(DatePartOf(static_cast<DateTimeEncoded>(mDatum)));
}

void Value_datetime_imp::StoreDate(DateFields const& date) { Store(date, Time()); }

TimeFields Value_datetime_imp::Time() const {
    return TimeFields::Unpack(TimePartOf(static_cast<DateTimeEncoded>(mDatum)));
}

void Value_datetime_imp::StoreTime(TimeFields const& time) { Store(Date(), time); }

void Value_datetime_imp::Store(DateFields const& date, TimeFields const& time) {
    StoreDatum(static_cast<long long>(JoinDateTime(date.Pack(), time.Pack())));
}

Value_datetime::Value_datetime(int year, unsigned short month, unsigned short day, unsigned short hours,
                               unsigned short minutes, unsigned short seconds, unsigned short milliseconds,
                               DTFormat const* format)
    : Value_datetime_imp(format) {
    put_DateTime(year, month, day, hours, minutes, seconds, milliseconds);
}

I_Value_Ptr Value_datetime::Clone(bool copyData) const { return CloneOf(*this, copyData); }

Value_datetime_null::Value_datetime_null(int year, unsigned short month, unsigned short day, unsigned short hours,
                                         unsigned short minutes, unsigned short seconds, unsigned short milliseconds,
                                         DTFormat const* format)
    : policyNullable(format) {
    put_DateTime(year, month, day, hours, minutes, seconds, milliseconds);
}

I_Value_Ptr Value_datetime_null::Clone(bool copyData) const { return CloneOf(*this, copyData); }

}  // namespace qmx
