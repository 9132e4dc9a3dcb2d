#include "QMX/publ/Values/toValue.h"

#include <memory>

#include "QMX/publ/Values/Dates/Value_date.h"
#include "QMX/publ/Values/Dates/Value_datetime.h"
#include "QMX/publ/Values/Dates/Value_time.h"
#include "QMX/publ/Values/Numbers/Value_Real.h"
#include "QMX/publ/Values/Texts/Value_Text.h"

namespace qmx {
namespace {

I_Value* WithDatum(I_Value* newValue, double datum) {
    newValue->put_Double(datum);
    return newValue;
}

I_Value* WithText(std::unique_ptr<I_Value> newValue, String const& text) {
    newValue->put_String(text.c_str(), text.end());
    return newValue.release();
}

}  // namespace

I_Value* toValue_bool(unsigned int value) { return new Value_bool(value != 0); }

I_Value* toValue_byte(unsigned char value) { return new Value_byte(value); }

I_Value* toValue_short(short value) { return new Value_short(value); }

I_Value* toValue_ushort(unsigned short value) { return new Value_ushort(value); }

I_Value* toValue_medium(int value) { return new Value_medium(value); }

I_Value* toValue_umedium(unsigned int value) { return new Value_umedium(value); }

I_Value* toValue_long(int value) { return new Value_long(value); }

I_Value* toValue_ulong(unsigned int value) { return new Value_ulong(value); }

I_Value* toValue_llong(long long value) { return new Value_llong(value); }

I_Value* toValue_ullong(unsigned long long value) { return new Value_ullong(value); }

I_Value* toValue_float(float value) { return WithDatum(new Value_float, value); }

I_Value* toValue_double(double value) { return WithDatum(new Value_double, value); }

I_Value* toValue_string(String const& text) {
    return WithText(std::make_unique<Value_string>(text.length() + 1), text);
}

I_Value* toValue_varchar(String const& text) { return toValue_string(text); }

I_Value* toValue_text(String const& text) { return WithText(std::make_unique<Value_text_null>(nullptr), text); }

I_Value* toValue_date(int year, unsigned short month, unsigned short day) { return new Value_date(year, month, day); }

I_Value* toValue_time(unsigned short hours, unsigned short minutes, unsigned short seconds,
                      unsigned short milliseconds) {
    return new Value_time(hours, minutes, seconds, milliseconds);
}

I_Value* toValue_datetime(int year, unsigned short month, unsigned short day, unsigned short hours,
                          unsigned short minutes, unsigned short seconds, unsigned short milliseconds) {
    return new Value_datetime(year, month, day, hours, minutes, seconds, milliseconds);
}

}  // namespace qmx
