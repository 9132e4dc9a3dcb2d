#pragma once

#include "QMX/publ/Values/Dates/DateEncoding.h"

/// Clocks and calendar arithmetic. All functions may be called from any thread.

namespace qmx {

/// Microseconds since 1970-01-01 00:00 UTC.
long long GetUnixTime_Microseconds();
/// The same moment in units of 100 nanoseconds.
unsigned long long GetMagicTimeStamp();
/// Seconds since 1970-01-01 00:00, with the local time counted as if it were UTC.
long long GetUnixTimeStamp();
/// The steady clock: only differences mean anything.
long long GetTimeStamp_Milliseconds();

// The local date and time.
DateEncoded GetCurrentDate();
void GetCurrentDate(int& year, unsigned short& month, unsigned short& day);
void GetCurrTime(unsigned short& hours, unsigned short& minutes, unsigned short& seconds, unsigned short& milliseconds);
DateTimeEncoded GetCurrentDateTime();
void GetCurrentDateTime(int& year, unsigned short& month, unsigned short& day, unsigned short& hours,
                        unsigned short& minutes, unsigned short& seconds, unsigned short& milliseconds);

/// The Julian day number of a moment of the Gregorian calendar.
double GetJDate(int year, int month, int day, int hour, int minute, int second);

/// A day number, for differences. Years below 70 count from 2000, and years from 70 to 199 from 1900.
int GetDaysCount(int year, unsigned short month, unsigned short day);

/// The seconds from `right` to `left`, both packed date-times; milliseconds are ignored.
long long GetDateTimeDifference(long long left, long long right);

/// Reads YYYY/MM/DD by position, whatever the separators. Throws `std::out_of_range` below 8 characters.
DateEncoded GetDate(char const* text);

/// The day on which the library was built.
DateEncoded GetBuildDate();

}  // namespace qmx
