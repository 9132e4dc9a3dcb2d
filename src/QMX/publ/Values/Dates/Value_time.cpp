#include "QMX/publ/Values/Dates/Value_time.h"

#include "QMX/publ/Values/Dates/Formats/DateParser.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"

namespace qmx {

unsigned int Value_time_imp::get_MaxChars() const { return kMaxTimeChars; }

ShortText Value_time_imp::Print() const { return PrintTime(mDatum, *get_DTFormat()); }

void Value_time_imp::put_String(UChar const* begin, UChar const* end) {
    auto packed = mDatum;
    Convert_str_time_uu_aux(begin, end, get_DTFormat(), packed);
    StoreDatum(packed);
}

void Value_time_imp::put_String(char const* begin, char const* end) {
    StoreDatum(ParseTime(BoundedText(begin, end), *get_DTFormat()));
}

void Value_time_imp::put_Milliseconds(unsigned short milliseconds) {
    TimeFields time = Time();
    time.milliseconds = milliseconds;
    mDatum = time.Pack();
}

void Value_time_imp::put_Long(int value) { mDatum = static_cast<TimeEncoded>(value); }

int Value_time_imp::get_Long() const { return static_cast<int>(mDatum); }

void Value_time_imp::put_ULong(unsigned int value) { StoreDatum(value); }

unsigned int Value_time_imp::get_ULong() const { return mDatum; }

long long Value_time_imp::get_LLong() const { return mDatum; }

void Value_time_imp::Init() { StoreTime(kFirstTime); }

void Value_time_imp::Increment() {
    if (mDatum == 0) return Init();
    StoreNextMillisecond(0);
}

TimeFields Value_time_imp::Time() const { return TimeFields::Unpack(mDatum); }

void Value_time_imp::StoreTime(TimeFields const& time) { StoreDatum(time.Pack()); }

Value_time::Value_time(unsigned short hours, unsigned short minutes, unsigned short seconds,
                       unsigned short milliseconds, DTFormat const* format)
    : Value_time_imp(format) {
    put_Time(hours, minutes, seconds, milliseconds);
}

I_Value_Ptr Value_time::Clone(bool copyData) const { return CloneOf(*this, copyData); }

Value_time_null::Value_time_null(unsigned short hours, unsigned short minutes, unsigned short seconds,
                                 unsigned short milliseconds, DTFormat const* format)
    : policyNullable(format) {
    put_Time(hours, minutes, seconds, milliseconds);
}

I_Value_Ptr Value_time_null::Clone(bool copyData) const { return CloneOf(*this, copyData); }

}  // namespace qmx
