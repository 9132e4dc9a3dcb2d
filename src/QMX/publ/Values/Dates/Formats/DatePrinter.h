#pragma once

#include "QMX/publ/Values/Dates/DateEncoding.h"
#include "QMX/publ/Values/Dates/Formats/DTFormat.h"
#include "QMX/publ/Values/Numbers/ShortText.h"

namespace qmx {

// The longest texts. Dates and date-times reach them with a negative year only.
inline constexpr std::size_t kMaxDateChars = 11;
inline constexpr std::size_t kMaxTimeChars = 12;
inline constexpr std::size_t kMaxDateTimeChars = kMaxDateChars + 1 + kMaxTimeChars;

/// Two digits for day and month and the last four of the year; empty for an unknown date order.
ShortText PrintDate(DateEncoded date, DTFormat const& format);
/// Such as "13:05:09:250": the time separator stands before the milliseconds too.
ShortText PrintTime(TimeEncoded time, DTFormat const& format);
/// The date, a space and the time; empty for an unknown date order.
ShortText PrintDateTime(DateTimeEncoded dateTime, DTFormat const& format);

// The same into a buffer with room for the longest text and a terminator. Each returns the text's length.
int Convert_date_str_fast(DateEncoded const& date, EDateFormat order, char separator, char* buffer);
int Convert_date_str_fast(DateEncoded const& date, EDateFormat order, UChar separator, UChar* buffer);
int Convert_time_str_aa_fast(TimeEncoded const& time, char separator, char* buffer);
int Convert_time_str_uu_fast(TimeEncoded const& time, UChar separator, UChar* buffer);
int Convert_datetime_str_fast(DateTimeEncoded const& dateTime, EDateFormat order, char dateSep, char timeSep,
                              char* buffer);
int Convert_datetime_str_fast(DateTimeEncoded const& dateTime, EDateFormat order, UChar dateSep, UChar timeSep,
                              UChar* buffer);

}  // namespace qmx
