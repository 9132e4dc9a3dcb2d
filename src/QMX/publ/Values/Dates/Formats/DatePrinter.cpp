#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"

#include "QMX/publ/Values/Dates/Formats/DateOrder.h"

namespace qmx {
namespace {

template <class Char>
DTFormat FormatOf(EDateFormat inOrder, Char inDateSep, Char inTimeSep) {
    return {
        .mDateSep = static_cast<UChar>(inDateSep), .mTimeSep = static_cast<UChar>(inTimeSep), .mDateFormat = inOrder};
}

template <class Char>
int Write(ShortText const& inText, Char* outText) {
    return static_cast<int>(inText.CopyTo(outText) - outText);
}

}  // namespace

ShortText PrintDate(DateEncoded inDate, DTFormat const& inFormat) {
    ShortText text;
    DateOrder const* const order = FindDateOrder(inFormat.mDateFormat);
    if (!order) return text;

    DateFields date = DateFields::Unpack(inDate);
    date.year %= 10000;
    for (DatePart const& part : order->parts) {
        if (text.size() > 0) text.Append(static_cast<char>(inFormat.mDateSep));
        text.AppendPadded(date.*part.field, part.placeholder.size());
    }
    return text;
}

ShortText PrintTime(TimeEncoded inTime, DTFormat const& inFormat) {
    TimeFields const time = TimeFields::Unpack(inTime);
    ShortText text;
    for (int const field : {time.hours, time.minutes, time.seconds})
        text.AppendPadded(field, 2).Append(static_cast<char>(inFormat.mTimeSep));
    return text.AppendPadded(time.milliseconds % 1000, 3);
}

ShortText PrintDateTime(DateTimeEncoded inDateTime, DTFormat const& inFormat) {
    ShortText text = PrintDate(DatePartOf(inDateTime), inFormat);
    if (text.size() > 0) text.Append(' ').Append(PrintTime(TimePartOf(inDateTime), inFormat).view());
    return text;
}

int Convert_date_str_fast(DateEncoded const& inDate, EDateFormat inOrder, char inSep, char* outText) {
    return Write(PrintDate(inDate, FormatOf(inOrder, inSep, inSep)), outText);
}

int Convert_date_str_fast(DateEncoded const& inDate, EDateFormat inOrder, UChar inSep, UChar* outText) {
    return Write(PrintDate(inDate, FormatOf(inOrder, inSep, inSep)), outText);
}

int Convert_time_str_aa_fast(TimeEncoded const& inTime, char inSep, char* outText) {
    return Write(PrintTime(inTime, {.mTimeSep = static_cast<UChar>(inSep)}), outText);
}

int Convert_time_str_uu_fast(TimeEncoded const& inTime, UChar inSep, UChar* outText) {
    return Write(PrintTime(inTime, {.mTimeSep = inSep}), outText);
}

int Convert_datetime_str_fast(DateTimeEncoded const& inDateTime, EDateFormat inOrder, char inDateSep, char inTimeSep,
                              char* outText) {
    return Write(PrintDateTime(inDateTime, FormatOf(inOrder, inDateSep, inTimeSep)), outText);
}

int Convert_datetime_str_fast(DateTimeEncoded const& inDateTime, EDateFormat inOrder, UChar inDateSep, UChar inTimeSep,
                              UChar* outText) {
    return Write(PrintDateTime(inDateTime, FormatOf(inOrder, inDateSep, inTimeSep)), outText);
}

}  // namespace qmx
