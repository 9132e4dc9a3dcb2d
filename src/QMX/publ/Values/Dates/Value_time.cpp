#include "QMX/publ/Values/Dates/Value_time.h"

#include "QMX/publ/Values/Dates/Formats/DateParser.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"

namespace qmx {

unsigned int Value_time_imp::get_MaxChars() const { return kMaxTimeChars; }

ShortText Value_time_imp::Print() const { return PrintTime(mDatum, *get_DTFormat()); }

void Value_time_imp::put_String(UChar const* inBegin, UChar const* inEnd) {
    auto packed = mDatum;
    Convert_str_time_uu_aux(inBegin, inEnd, get_DTFormat(), packed);
    StoreDatum(packed);
}

void Value_time_imp::put_String(char const* inBegin, char const* inEnd) {
    StoreDatum(ParseTime(BoundedText(inBegin, inEnd), *get_DTFormat()));
}

void Value_time_imp::put_Milliseconds(unsigned short inMilliseconds) {
    TimeFields time = Time();
    time.milliseconds = inMilliseconds;
    mDatum = time.Pack();
}

void Value_time_imp::put_Long(int inValue) { mDatum = static_cast<TimeEncoded>(inValue); }

int Value_time_imp::get_Long() const { return static_cast<int>(mDatum); }

void Value_time_imp::put_ULong(unsigned int inValue) { StoreDatum(inValue); }

unsigned int Value_time_imp::get_ULong() const { return mDatum; }

long long Value_time_imp::get_LLong() const { return mDatum; }

void Value_time_imp::Init() { StoreTime(kFirstTime); }

void Value_time_imp::Increment() {
    if (mDatum == 0) return Init();
    StoreNextMillisecond(0);
}

TimeFields Value_time_imp::Time() const { return TimeFields::Unpack(mDatum); }

void Value_time_imp::StoreTime(TimeFields const& inTime) { StoreDatum(inTime.Pack()); }

Value_time::Value_time(unsigned short inHours, unsigned short inMinutes, unsigned short inSeconds,
                       unsigned short inMilliseconds, DTFormat const* inFormat)
    : Value_time_imp(inFormat) {
    put_Time(inHours, inMinutes, inSeconds, inMilliseconds);
}

I_Value_Ptr Value_time::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

Value_time_null::Value_time_null(unsigned short inHours, unsigned short inMinutes, unsigned short inSeconds,
                                 unsigned short inMilliseconds, DTFormat const* inFormat)
    : policyNullable(inFormat) {
    put_Time(inHours, inMinutes, inSeconds, inMilliseconds);
}

I_Value_Ptr Value_time_null::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

}  // namespace qmx
