#include "QMX/publ/Values/Dates/Value_date.h"

#include "QMX/publ/Values/Dates/Formats/DateParser.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"

namespace qmx {

unsigned int Value_date_imp::get_MaxChars() const { return mDatum < 0 ? kMaxDateChars : kMaxDateChars - 1; }

ShortText Value_date_imp::Print() const { return PrintDate(static_cast<DateEncoded>(mDatum), *get_DTFormat()); }

void Value_date_imp::put_String(UChar const* inBegin, UChar const* inEnd) {
    auto packed = static_cast<DateEncoded>(mDatum);
    Convert_str_date_uu_aux(inBegin, inEnd, get_DTFormat(), packed);
    StoreDatum(static_cast<int>(packed));
}

void Value_date_imp::put_String(char const* inBegin, char const* inEnd) {
    StoreDatum(static_cast<int>(ParseDate(BoundedText(inBegin, inEnd), *get_DTFormat())));
}

void Value_date_imp::put_Long(int inValue) { StoreDatum(inValue); }

int Value_date_imp::get_Long() const { return mDatum; }

void Value_date_imp::put_ULong(unsigned int inValue) { mDatum = static_cast<int>(inValue); }

unsigned int Value_date_imp::get_ULong() const { return static_cast<unsigned int>(mDatum); }

long long Value_date_imp::get_LLong() const { return mDatum; }

void Value_date_imp::Init() { StoreNewYear(1); }

void Value_date_imp::Increment() {
    if (mDatum == 0) return Init();
    StoreNextDay();
}

DateFields Value_date_imp::Date() const { return DateFields::Unpack(static_cast<DateEncoded>(mDatum)); }

void Value_date_imp::StoreDate(DateFields const& inDate) { StoreDatum(static_cast<int>(inDate.Pack())); }

Value_date::Value_date(int inYear, unsigned short inMonth, unsigned short inDay, DTFormat const* inFormat)
    : Value_date_imp(inFormat) {
    put_Date(inYear, inMonth, inDay);
}

I_Value_Ptr Value_date::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

Value_date_null::Value_date_null(int inYear, unsigned short inMonth, unsigned short inDay, DTFormat const* inFormat)
    : policyNullable(inFormat) {
    put_Date(inYear, inMonth, inDay);
}

I_Value_Ptr Value_date_null::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

}  // namespace qmx
