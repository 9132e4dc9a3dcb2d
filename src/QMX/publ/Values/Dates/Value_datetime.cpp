#include "QMX/publ/Values/Dates/Value_datetime.h"

#include "QMX/publ/Values/Dates/Formats/DateParser.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"

namespace qmx {

unsigned int Value_datetime_imp::get_MaxChars() const { return mDatum < 0 ? kMaxDateTimeChars : kMaxDateTimeChars - 1; }

ShortText Value_datetime_imp::Print() const {
    return PrintDateTime(static_cast<DateTimeEncoded>(mDatum), *get_DTFormat());
}

void Value_datetime_imp::put_String(UChar const* inBegin, UChar const* inEnd) {
    auto packed = static_cast<DateTimeEncoded>(mDatum);
    Convert_str_datetime_uu_aux(inBegin, inEnd, get_DTFormat(), packed);
    StoreDatum(static_cast<long long>(packed));
}

void Value_datetime_imp::put_String(char const* inBegin, char const* inEnd) {
    StoreDatum(static_cast<long long>(ParseDateTime(BoundedText(inBegin, inEnd), *get_DTFormat())));
}

void Value_datetime_imp::put_Date(int inYear, unsigned short inMonth, unsigned short inDay) {
    bool const isEmptyDate = inYear == 0 && inMonth == 0 && inDay == 0;
    StoreDate({isEmptyDate ? 0 : ApplyCenturyRule(inYear, *get_DTFormat()), inMonth, inDay});
}

void Value_datetime_imp::get_DateTime(int& outYear, unsigned short& outMonth, unsigned short& outDay,
                                      unsigned short& outHours, unsigned short& outMinutes, unsigned short& outSeconds,
                                      unsigned short& outMilliseconds) const {
    get_Date(outYear, outMonth, outDay);
    get_Time(outHours, outMinutes, outSeconds, outMilliseconds);
}

void Value_datetime_imp::put_DateTime(int inYear, unsigned short inMonth, unsigned short inDay, unsigned short inHours,
                                      unsigned short inMinutes, unsigned short inSeconds,
                                      unsigned short inMilliseconds) {
    Store({inYear, inMonth, inDay}, {inHours, inMinutes, inSeconds, inMilliseconds});
}

void Value_datetime_imp::put_LLong(long long inValue) { StoreDatum(inValue); }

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

void Value_datetime_imp::StoreDate(DateFields const& inDate) { Store(inDate, Time()); }

TimeFields Value_datetime_imp::Time() const {
    return TimeFields::Unpack(TimePartOf(static_cast<DateTimeEncoded>(mDatum)));
}

void Value_datetime_imp::StoreTime(TimeFields const& inTime) { Store(Date(), inTime); }

void Value_datetime_imp::Store(DateFields const& inDate, TimeFields const& inTime) {
    StoreDatum(static_cast<long long>(JoinDateTime(inDate.Pack(), inTime.Pack())));
}

Value_datetime::Value_datetime(int inYear, unsigned short inMonth, unsigned short inDay, unsigned short inHours,
                               unsigned short inMinutes, unsigned short inSeconds, unsigned short inMilliseconds,
                               DTFormat const* inFormat)
    : Value_datetime_imp(inFormat) {
    put_DateTime(inYear, inMonth, inDay, inHours, inMinutes, inSeconds, inMilliseconds);
}

I_Value_Ptr Value_datetime::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

Value_datetime_null::Value_datetime_null(int inYear, unsigned short inMonth, unsigned short inDay,
                                         unsigned short inHours, unsigned short inMinutes, unsigned short inSeconds,
                                         unsigned short inMilliseconds, DTFormat const* inFormat)
    : policyNullable(inFormat) {
    put_DateTime(inYear, inMonth, inDay, inHours, inMinutes, inSeconds, inMilliseconds);
}

I_Value_Ptr Value_datetime_null::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

}  // namespace qmx
