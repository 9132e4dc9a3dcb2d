// Date and number text, through the readers of both layers. The first byte chooses the foundation's date format.

#include <cmath>
#include <cstdlib>
#include <string>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/Dates/Formats/DateParser.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "fuzz/support/target.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/error/Error.h"

namespace fuzz {
namespace {

using namespace qmx;

constexpr DTFormat kFormats[] = {
    {.mDateSep = '/', .mDateFormat = kMDY}, {.mDateSep = '.', .mDateFormat = kDMY},
    {.mDateSep = '-', .mDateFormat = kYMD}, {.mDateSep = ',', .mDateFormat = kMYD},
    {.mDateSep = ':', .mDateFormat = kDYM}, {.mDateSep = '/', .mDateFormat = kYDM, .mCenturyBound = 0},
};

bool is_same(double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); }

/// The readers of numbers agree with the C library's, and with each other.
void read_numbers(char const* text) {
    require(va_atoull(text) == std::strtoull(text, nullptr, 10));
    require(va_atol(text) == static_cast<int>(std::strtoll(text, nullptr, 10)));
    if (auto const number = quor::String(text).toFloat(); !number.isError())
        require(is_same(number.unwrap().value(), va_atof(text)));
}

/// What the checked parsers accept is printed as a text that gives the same.
void read_dates(std::string const& text, DTFormat const& format) {
    DateTimeEncoded moment = 0;
    Convert_str_datetime_aa_fast(text.c_str(), &format, moment);

    if (succeeds<xValueError>([&] { moment = ParseDateTime(text, format); })) {
        constexpr int kLargestPrintedYear = 9999;
        if (std::abs(DateFields::Unpack(DatePartOf(moment)).year) <= kLargestPrintedYear)
            require(ParseDateTime(PrintDateTime(moment, format).view(), format) == moment);
    }
    if (TimeEncoded time = 0; succeeds<xValueError>([&] { time = ParseTime(text, format); }))
        require(ParseTime(PrintTime(time, format).view(), format) == time);
}

/// A value of each type takes the text directly, and from a text value.
void fill_values(String const& text) {
    I_Value_Ptr const source = internal::CreateValue(kTypeText, kNullableValueFlag);
    source->put_String(text);
    for (unsigned const type : {kTypeBoolean, kTypeByte, kTypeShort, kTypeMedium, kTypeULong, kTypeLLong, kTypeULLong,
                                kTypeFloat, kTypeDouble, kTypeMoney, kTypeDate, kTypeTime, kTypeDateTime}) {
        I_Value_Ptr const value = internal::CreateValue(type, 0);
        succeeds<xValueError>([&] {
            value->put_String(text);
            value->get_String();
            value->put_String(text.getBufferA());
            ConvertValue(source.get(), value.get());
            value->get_String();
        });
    }
}

/// What the runtime reads is printed as a text that prints the same.
void read_scalars(quor::String const& text) {
    using quor::DateTime, quor::Decimal;
    (void)text.toInteger();
    if (auto const decimal = Decimal::fromString(text); !decimal.isError()) {
        quor::String const printed = decimal.unwrap().toString();
        require(Decimal::fromString(printed).unwrap().toString() == printed);
        (void)decimal.unwrap().toInteger();
    }
    if (auto const moment = DateTime::fromISOString(text); !moment.isError()) {
        quor::String const printed = moment.unwrap().toISOString();
        require(DateTime::fromISOString(printed).unwrap().toISOString() == printed);
        succeeds<quor::Error>([&] { (void)DateTime::time_point(moment.unwrap()); });
    }
}

}  // namespace

void run(std::string_view input) {
    DTFormat const& format = kFormats[take_byte(input) % std::size(kFormats)];
    std::string const text(input);
    read_numbers(text.c_str());
    read_dates(text, format);
    fill_values(String(input));
    read_scalars(input);
}

}  // namespace fuzz
