#pragma once

#include "QMX/publ/Values/I_Value.h"

/// Values made from native data, not nullable and bound to no database. They need no registered creators.
/// Each has a reference count of 0: the caller's holder takes the first reference.

namespace qmx {

I_Value* toValue_bool(unsigned int value);
I_Value* toValue_byte(unsigned char value);
I_Value* toValue_short(short value);
I_Value* toValue_ushort(unsigned short value);
I_Value* toValue_medium(int value);
I_Value* toValue_umedium(unsigned int value);
I_Value* toValue_long(int value);
I_Value* toValue_ulong(unsigned int value);
I_Value* toValue_llong(long long value);
I_Value* toValue_ullong(unsigned long long value);
I_Value* toValue_float(float value);
I_Value* toValue_double(double value);
I_Value* toValue_string(String const& text);
I_Value* toValue_varchar(String const& text);
/// The only one that is nullable.
I_Value* toValue_text(String const& text);
I_Value* toValue_date(int year, unsigned short month, unsigned short day);
I_Value* toValue_time(unsigned short hours, unsigned short minutes, unsigned short seconds,
                      unsigned short milliseconds);
I_Value* toValue_datetime(int year, unsigned short month, unsigned short day, unsigned short hours,
                          unsigned short minutes, unsigned short seconds, unsigned short milliseconds);

}  // namespace qmx
