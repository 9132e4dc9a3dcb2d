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
void ReadUnits(I_Value const* inSource, I_Value* outTarget,
               void (*inParse)(UChar const*, UChar const*, DTFormat const*, Encoded&)) {
    Interface const* const target = query<Interface>(outTarget);
    if (!target) return;

    auto datum = ReadDatum<Encoded>(outTarget);
    WideText const text(*inSource);
    inParse(text.view().data(), text.view().data() + text.view().size(), target->get_DTFormat(), datum);
    WriteDatum(datum, outTarget);
}

template <class Interface, class Encoded>
void ReadBytes(I_Value const* inSource, I_Value* outTarget, std::size_t inMaxBytes,
               Encoded (*inParse)(std::string_view, DTFormat const&)) {
    Interface const* const target = query<Interface>(outTarget);
    if (!target || !inSource->begin()) return;

    std::string_view const text = BoundedText(inSource->begin(), inSource->end()).substr(0, inMaxBytes);
    Encoded const datum = inParse(text, *target->get_DTFormat());
    WriteDatum(datum, outTarget);
}

template <class Interface, class Encoded>
void WriteUnits(I_Value const* inSource, I_Value* outTarget, ShortText (*inPrint)(Encoded, DTFormat const&)) {
    if (Interface const* const source = query<Interface>(inSource))
        StoreConvertedText(inPrint(ReadDatum<Encoded>(inSource), *source->get_DTFormat()), outTarget);
}

template <class From, class To>
void CopyDate(I_Value const* inSource, I_Value* outTarget) {
    From const* const source = query<From>(inSource);
    To* const target = query<To>(outTarget);
    if (source && target) target->put_Date(source->get_Year(), source->get_Month(), source->get_Day());
}

template <class From, class To>
void CopyTime(I_Value const* inSource, I_Value* outTarget) {
    From const* const source = query<From>(inSource);
    To* const target = query<To>(outTarget);
    if (source && target)
        target->put_Time(source->get_Hours(), source->get_Minutes(), source->get_Seconds(), source->get_Milliseconds());
}

}  // namespace

void Convert_str_date(I_Value const* inSource, I_Value* outTarget) {
    ReadUnits<I_ValueDate>(inSource, outTarget, Convert_str_date_uu_aux);
}

void Convert_str_time(I_Value const* inSource, I_Value* outTarget) {
    ReadUnits<I_ValueTime>(inSource, outTarget, Convert_str_time_uu_aux);
}

void Convert_str_datetime(I_Value const* inSource, I_Value* outTarget) {
    ReadUnits<I_ValueDateTime>(inSource, outTarget, Convert_str_datetime_uu_aux);
}

void Convert_bin_date(I_Value const* inSource, I_Value* outTarget) {
    ReadBytes<I_ValueDate>(inSource, outTarget, kMaxDateChars, ParseDate);
}

void Convert_bin_time(I_Value const* inSource, I_Value* outTarget) {
    ReadBytes<I_ValueTime>(inSource, outTarget, kMaxTimeChars, ParseTime);
}

void Convert_bin_datetime(I_Value const* inSource, I_Value* outTarget) {
    ReadBytes<I_ValueDateTime>(inSource, outTarget, kMaxDateTimeChars, ParseDateTime);
}

void Convert_date_str(I_Value const* inSource, I_Value* outTarget) {
    WriteUnits<I_ValueDate>(inSource, outTarget, PrintDate);
}

void Convert_time_str(I_Value const* inSource, I_Value* outTarget) {
    WriteUnits<I_ValueTime>(inSource, outTarget, PrintTime);
}

void Convert_datetime_str(I_Value const* inSource, I_Value* outTarget) {
    WriteUnits<I_ValueDateTime>(inSource, outTarget, PrintDateTime);
}

void Convert_date_datetime(I_Value const* inSource, I_Value* outTarget) {
    CopyDate<I_ValueDate, I_ValueDateTime>(inSource, outTarget);
}

void Convert_time_datetime(I_Value const* inSource, I_Value* outTarget) {
    CopyTime<I_ValueTime, I_ValueDateTime>(inSource, outTarget);
}

void Convert_datetime_date(I_Value const* inSource, I_Value* outTarget) {
    CopyDate<I_ValueDateTime, I_ValueDate>(inSource, outTarget);
}

void Convert_datetime_time(I_Value const* inSource, I_Value* outTarget) {
    CopyTime<I_ValueDateTime, I_ValueTime>(inSource, outTarget);
}

void Convert_date_time(I_Value const*, I_Value* outTarget) { outTarget->put_Long(0); }

void Convert_time_date(I_Value const*, I_Value* outTarget) { outTarget->put_Long(0); }

}  // namespace qmx
