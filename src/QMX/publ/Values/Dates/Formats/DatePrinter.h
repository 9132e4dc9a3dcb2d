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
ShortText PrintDate(DateEncoded inDate, DTFormat const& inFormat);
/// Such as "13:05:09:250": the time separator stands before the milliseconds too.
ShortText PrintTime(TimeEncoded inTime, DTFormat const& inFormat);
/// The date, a space and the time; empty for an unknown date order.
ShortText PrintDateTime(DateTimeEncoded inDateTime, DTFormat const& inFormat);

// The same into a buffer with room for the longest text and a terminator. Each returns the text's length.
int Convert_date_str_fast(DateEncoded const& inDate, EDateFormat inOrder, char inSep, char* outText);
int Convert_date_str_fast(DateEncoded const& inDate, EDateFormat inOrder, UChar inSep, UChar* outText);
int Convert_time_str_aa_fast(TimeEncoded const& inTime, char inSep, char* outText);
int Convert_time_str_uu_fast(TimeEncoded const& inTime, UChar inSep, UChar* outText);
int Convert_datetime_str_fast(DateTimeEncoded const& inDateTime, EDateFormat inOrder, char inDateSep, char inTimeSep,
                              char* outText);
int Convert_datetime_str_fast(DateTimeEncoded const& inDateTime, EDateFormat inOrder, UChar inDateSep, UChar inTimeSep,
                              UChar* outText);

}  // namespace qmx
