#include "QMX/publ/Values/Dates/DateConverters.h"

#include "QMX/publ/Values/Dates/Formats/DateParser.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/Dates/I_ValueDate.h"
#include "QMX/publ/Values/Dates/I_ValueDateTime.h"
#include "QMX/publ/Values/Dates/I_ValueTime.h"
#include "QMX/publ/Values/I_Value.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"
#include "QMX/publ/Values/Numbers/NativeDatum.h"
#include "QMX/publ/Values/Texts/TextConverters.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {
namespace {

template <class Interface, class Encoded>
void ReadUnits(I_Value const* source, I_Value* target,
               void (*parse)(UChar const*, UChar const*, DTFormat const*, Encoded&)) {
    Interface const* const to = query<Interface>(target);
    if (!to) return;

    // The empty text gives the empty date, whether or not it has a buffer.
    Encoded datum{};
    WideText const text(*source);
    parse(text.view().data(), text.view().data() + text.view().size(), to->get_DTFormat(), datum);
    WriteDatum(datum, target);
}

template <class Interface, class Encoded>
void ReadBytes(I_Value const* source, I_Value* target, std::size_t maxBytes,
               Encoded (*parse)(std::string_view, DTFormat const&)) {
    Interface const* const to = query<Interface>(target);
    if (!to) return;

    std::string_view const text = BoundedText(source->begin(), source->end()).substr(0, maxBytes);
    Encoded const datum = parse(text, *to->get_DTFormat());
    WriteDatum(datum, target);
}

template <class Interface, class Encoded>
void WriteUnits(I_Value const* source, I_Value* target, ShortText (*print)(Encoded, DTFormat const&)) {
    if (Interface const* const from = query<Interface>(source))
        StoreConvertedText(print(ReadDatum<Encoded>(source), *from->get_DTFormat()), target);
}

template <class From, class To>
void CopyDate(I_Value const* source, I_Value* target) {
    From const* const from = query<From>(source);
    To* const to = query<To>(target);
    if (from && to) to->put_Date(from->get_Year(), from->get_Month(), from->get_Day());
}

template <class From, class To>
void CopyTime(I_Value const* source, I_Value* target) {
    From const* const from = query<From>(source);
    To* const to = query<To>(target);
    if (from && to) to->put_Time(from->get_Hours(), from->get_Minutes(), from->get_Seconds(), from->get_Milliseconds());
}

}  // namespace

void Convert_str_date(I_Value const* source, I_Value* target) {
    ReadUnits<I_ValueDate>(source, target, Convert_str_date_uu_aux);
}

void Convert_str_time(I_Value const* source, I_Value* target) {
    ReadUnits<I_ValueTime>(source, target, Convert_str_time_uu_aux);
}

void Convert_str_datetime(I_Value const* source, I_Value* target) {
    ReadUnits<I_ValueDateTime>(source, target, Convert_str_datetime_uu_aux);
}

void Convert_bin_date(I_Value const* source, I_Value* target) {
    ReadBytes<I_ValueDate>(source, target, kMaxDateChars, ParseDate);
}

void Convert_bin_time(I_Value const* source, I_Value* target) {
    ReadBytes<I_ValueTime>(source, target, kMaxTimeChars, ParseTime);
}

void Convert_bin_datetime(I_Value const* source, I_Value* target) {
    ReadBytes<I_ValueDateTime>(source, target, kMaxDateTimeChars, ParseDateTime);
}

void Convert_date_str(I_Value const* source, I_Value* target) { WriteUnits<I_ValueDate>(source, target, PrintDate); }

void Convert_time_str(I_Value const* source, I_Value* target) { WriteUnits<I_ValueTime>(source, target, PrintTime); }

void Convert_datetime_str(I_Value const* source, I_Value* target) {
    WriteUnits<I_ValueDateTime>(source, target, PrintDateTime);
}

void Convert_date_datetime(I_Value const* source, I_Value* target) {
    CopyDate<I_ValueDate, I_ValueDateTime>(source, target);
}

void Convert_time_datetime(I_Value const* source, I_Value* target) {
    CopyTime<I_ValueTime, I_ValueDateTime>(source, target);
}

void Convert_datetime_date(I_Value const* source, I_Value* target) {
    CopyDate<I_ValueDateTime, I_ValueDate>(source, target);
}

void Convert_datetime_time(I_Value const* source, I_Value* target) {
    CopyTime<I_ValueDateTime, I_ValueTime>(source, target);
}

void Convert_date_time(I_Value const*, I_Value* target) { target->put_Long(0); }

void Convert_time_date(I_Value const*, I_Value* target) { target->put_Long(0); }

}  // namespace qmx
