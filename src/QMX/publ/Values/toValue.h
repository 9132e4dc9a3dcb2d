#pragma once

#include "QMX/publ/Values/I_Value.h"

/// Values made from native data, not nullable and bound to no database. They need no registered creators.
/// Each has a reference count of 0: the caller's holder takes the first reference.

namespace qmx {

I_Value* toValue_bool(unsigned int inValue);
I_Value* toValue_byte(unsigned char inValue);
I_Value* toValue_short(short inValue);
I_Value* toValue_ushort(unsigned short inValue);
I_Value* toValue_medium(int inValue);
I_Value* toValue_umedium(unsigned int inValue);
I_Value* toValue_long(int inValue);
I_Value* toValue_ulong(unsigned int inValue);
I_Value* toValue_llong(long long inValue);
I_Value* toValue_ullong(unsigned long long inValue);
I_Value* toValue_float(float inValue);
I_Value* toValue_double(double inValue);
I_Value* toValue_string(String const& inText);
I_Value* toValue_varchar(String const& inText);
/// The only one that is nullable.
I_Value* toValue_text(String const& inText);
I_Value* toValue_date(int inYear, unsigned short inMonth, unsigned short inDay);
I_Value* toValue_time(unsigned short inHours, unsigned short inMinutes, unsigned short inSeconds,
                      unsigned short inMilliseconds);
I_Value* toValue_datetime(int inYear, unsigned short inMonth, unsigned short inDay, unsigned short inHours,
                          unsigned short inMinutes, unsigned short inSeconds, unsigned short inMilliseconds);

}  // namespace qmx
