#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"

#include "QMX/publ/Values/Dates/Formats/DateOrder.h"

namespace qmx {
namespace {

template <class Char>
DTFormat FormatOf(EDateFormat order, Char dateSep, Char timeSep) {
    return {.mDateSep = static_cast<UChar>(dateSep), .mTimeSep = static_cast<UChar>(timeSep), .mDateFormat = order};
}

template <class Char>
int Write(ShortText const& text, Char* buffer) {
    return static_cast<int>(text.CopyTo(buffer) - buffer);
}

}  // namespace

ShortText PrintDate(DateEncoded date, DTFormat const& format) {
    ShortText text;
    DateOrder const* const order = FindDateOrder(format.mDateFormat);
    if (!order) return text;

    DateFields fields = DateFields::Unpack(date);
    fields.year %= 10000;
    for (DatePart const& part : order->parts) {
        if (text.size() > 0) text.Append(static_cast<char>(format.mDateSep));
        text.AppendPadded(fields.*part.field, part.placeholder.size());
    }
    return text;
}

ShortText PrintTime(TimeEncoded time, DTFormat const& format) {
    TimeFields const fields = TimeFields::Unpack(time);
    ShortText text;
    for (int const field : {fields.hours, fields.minutes, fields.seconds})
        text.AppendPadded(field, 2).Append(static_cast<char>(format.mTimeSep));
    return text.AppendPadded(fields.milliseconds % 1000, 3);
}

ShortText PrintDateTime(DateTimeEncoded dateTime, DTFormat const& format) {
    ShortText text = PrintDate(DatePartOf(dateTime), format);
    if (text.size() > 0) text.Append(' ').Append(PrintTime(TimePartOf(dateTime), format).view());
    return text;
}

int Convert_date_str_fast(DateEncoded const& date, EDateFormat order, char separator, char* buffer) {
    return Write(PrintDate(date, FormatOf(order, separator, separator)), buffer);
}

int Convert_date_str_fast(DateEncoded const& date, EDateFormat order, UChar separator, UChar* buffer) {
    return Write(PrintDate(date, FormatOf(order, separator, separator)), buffer);
}

int Convert_time_str_aa_fast(TimeEncoded const& time, char separator, char* buffer) {
    return Write(PrintTime(time, {.mTimeSep = static_cast<UChar>(separator)}), buffer);
}

int Convert_time_str_uu_fast(TimeEncoded const& time, UChar separator, UChar* buffer) {
    return Write(PrintTime(time, {.mTimeSep = separator}), buffer);
}

int Convert_datetime_str_fast(DateTimeEncoded const& dateTime, EDateFormat order, char dateSep, char timeSep,
                              char* buffer) {
    return Write(PrintDateTime(dateTime, FormatOf(order, dateSep, timeSep)), buffer);
}

int Convert_datetime_str_fast(DateTimeEncoded const& dateTime, EDateFormat order, UChar dateSep, UChar timeSep,
                              UChar* buffer) {
    return Write(PrintDateTime(dateTime, FormatOf(order, dateSep, timeSep)), buffer);
}

}  // namespace qmx
