#include "QMX/publ/Values/toValue.h"

#include <memory>

#include "QMX/publ/Values/Dates/Value_date.h"
#include "QMX/publ/Values/Dates/Value_datetime.h"
#include "QMX/publ/Values/Dates/Value_time.h"
#include "QMX/publ/Values/Numbers/Value_Real.h"
#include "QMX/publ/Values/Texts/Value_Text.h"

namespace qmx {
namespace {

I_Value* WithDatum(I_Value* inNewValue, double inDatum) {
    inNewValue->put_Double(inDatum);
    return inNewValue;
}

I_Value* WithText(std::unique_ptr<I_Value> inNewValue, String const& inText) {
    inNewValue->put_String(inText.c_str(), inText.end());
    return inNewValue.release();
}

}  // namespace

I_Value* toValue_bool(unsigned int inValue) { return new Value_bool(inValue != 0); }

I_Value* toValue_byte(unsigned char inValue) { return new Value_byte(inValue); }

I_Value* toValue_short(short inValue) { return new Value_short(inValue); }

I_Value* toValue_ushort(unsigned short inValue) { return new Value_ushort(inValue); }

I_Value* toValue_medium(int inValue) { return new Value_medium(inValue); }

I_Value* toValue_umedium(unsigned int inValue) { return new Value_umedium(inValue); }

I_Value* toValue_long(int inValue) { return new Value_long(inValue); }

I_Value* toValue_ulong(unsigned int inValue) { return new Value_ulong(inValue); }

I_Value* toValue_llong(long long inValue) { return new Value_llong(inValue); }

I_Value* toValue_ullong(unsigned long long inValue) { return new Value_ullong(inValue); }

I_Value* toValue_float(float inValue) { return WithDatum(new Value_float, inValue); }

I_Value* toValue_double(double inValue) { return WithDatum(new Value_double, inValue); }

I_Value* toValue_string(String const& inText) {
    return WithText(std::make_unique<Value_string>(inText.length() + 1), inText);
}

I_Value* toValue_varchar(String const& inText) { return toValue_string(inText); }

I_Value* toValue_text(String const& inText) { return WithText(std::make_unique<Value_text_null>(nullptr), inText); }

I_Value* toValue_date(int inYear, unsigned short inMonth, unsigned short inDay) {
    return new Value_date(inYear, inMonth, inDay);
}

I_Value* toValue_time(unsigned short inHours, unsigned short inMinutes, unsigned short inSeconds,
                      unsigned short inMilliseconds) {
    return new Value_time(inHours, inMinutes, inSeconds, inMilliseconds);
}

I_Value* toValue_datetime(int inYear, unsigned short inMonth, unsigned short inDay, unsigned short inHours,
                          unsigned short inMinutes, unsigned short inSeconds, unsigned short inMilliseconds) {
    return new Value_datetime(inYear, inMonth, inDay, inHours, inMinutes, inSeconds, inMilliseconds);
}

}  // namespace qmx
