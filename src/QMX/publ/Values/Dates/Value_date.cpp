#include "QMX/publ/Values/Dates/Value_date.h"

#include "QMX/publ/Values/Dates/Formats/DateParser.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"

namespace qmx {

unsigned int Value_date_imp::get_MaxChars() const { return mDatum < 0 ? kMaxDateChars : kMaxDateChars - 1; }

ShortText Value_date_imp::Print() const { return PrintDate(static_cast<DateEncoded>(mDatum), *get_DTFormat()); }

void Value_date_imp::put_String(UChar const* begin, UChar const* end) {
    auto packed = static_cast<DateEncoded>(mDatum);
    Convert_str_date_uu_aux(begin, end, get_DTFormat(), packed);
    StoreDatum(static_cast<int>(packed));
}

void Value_date_imp::put_String(char const* begin, char const* end) {
    StoreDatum(static_cast<int>(ParseDate(BoundedText(begin, end), *get_DTFormat())));
}

void Value_date_imp::put_Long(int value) { StoreDatum(value); }

int Value_date_imp::get_Long() const { return mDatum; }

void Value_date_imp::put_ULong(unsigned int value) { mDatum = static_cast<int>(value); }

unsigned int Value_date_imp::get_ULong() const { return static_cast<unsigned int>(mDatum); }

long long Value_date_imp::get_LLong() const { return mDatum; }

void Value_date_imp::Init() { StoreNewYear(1); }

void Value_date_imp::Increment() {
    if (mDatum == 0) return Init();
    StoreNextDay();
}

DateFields Value_date_imp::Date() const { return DateFields::Unpack(static_cast<DateEncoded>(mDatum)); }

void Value_date_imp::StoreDate(DateFields const& date) { StoreDatum(static_cast<int>(date.Pack())); }

Value_date::Value_date(int year, unsigned short month, unsigned short day, DTFormat const* format)
    : Value_date_imp(format) {
    put_Date(year, month, day);
}

I_Value_Ptr Value_date::Clone(bool copyData) const { return CloneOf(*this, copyData); }

Value_date_null::Value_date_null(int year, unsigned short month, unsigned short day, DTFormat const* format)
    : policyNullable(format) {
    put_Date(year, month, day);
}

I_Value_Ptr Value_date_null::Clone(bool copyData) const { return CloneOf(*this, copyData); }

}  // namespace qmx
