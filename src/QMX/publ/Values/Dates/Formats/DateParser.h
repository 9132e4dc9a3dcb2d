#pragma once

#include <string_view>

#include "QMX/publ/Values/Dates/DateEncoding.h"
#include "QMX/publ/Values/Dates/Formats/DTFormat.h"

namespace qmx {

/// The checked parsers. Empty text gives the empty datum; text of the wrong shape or with a field out of range throws
/// `xValueError`. Dates are also accepted as year-month-day with hyphens, and a year written with at most three
/// characters goes through the century rule. Milliseconds are a whole number: ".5" is 5.
DateEncoded ParseDate(std::string_view text, DTFormat const& format);
TimeEncoded ParseTime(std::string_view text, DTFormat const& format);
DateTimeEncoded ParseDateTime(std::string_view text, DTFormat const& format);

// The checked parsers for zero-terminated 8-bit text, which may be null. A refused text leaves the result alone.
void Convert_str_date_aa_aux(char const* text, DTFormat const* format, DateEncoded& date);
void Convert_str_time_aa_aux(char const* text, DTFormat const* format, TimeEncoded& time);
void Convert_str_datetime_aa_aux(char const* text, DTFormat const* format, DateTimeEncoded& dateTime);

// The same for the first 11, 12 and 39 units of UTF-16 text. A null text leaves the result alone.
void Convert_str_date_uu_aux(UChar const* begin, UChar const* end, DTFormat const* format, DateEncoded& date);
void Convert_str_time_uu_aux(UChar const* begin, UChar const* end, DTFormat const* format, TimeEncoded& time);
void Convert_str_datetime_uu_aux(UChar const* begin, UChar const* end, DTFormat const* format,
                                 DateTimeEncoded& dateTime);

// The scanners, for text known to be good: they check nothing, take any character as a separator and leave the
// fields that they do not reach 0. Those with a result give the number of characters of the year, 4 for empty text.
unsigned short Convert_str_date_aa_fast(char const* text, DTFormat const* format, DateEncoded& date);
unsigned short Convert_str_date_uu_fast(UChar const* begin, UChar const* end, DTFormat const* format,
                                        DateEncoded& date);
void Convert_str_time_aa_fast(char const* text, DTFormat const* format, TimeEncoded& time);
void Convert_str_time_uu_fast(UChar const* begin, UChar const* end, DTFormat const* format, TimeEncoded& time);
unsigned short Convert_str_datetime_aa_fast(char const* text, DTFormat const* format, DateTimeEncoded& dateTime);
unsigned short Convert_str_datetime_uu_fast(UChar const* begin, UChar const* end, DTFormat const* format,
                                            DateTimeEncoded& dateTime);

/// Counts the characters of the year in a date-time whose date ends with the year; 0 without a date separator.
void findLastYearSep(char const* text, unsigned short separator, unsigned short& count);

}  // namespace qmx
