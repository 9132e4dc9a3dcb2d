#include "QMX/publ/Values/Dates/Formats/DateParser.h"

#include <algorithm>
#include <climits>
#include <string>

#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"
#include "QMX/publ/Util_classes/Strings/ScanInteger.h"
#include "QMX/publ/Values/Dates/Formats/DateOrder.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/Dates/Formats/FormatChecks.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"

namespace qmx {
namespace {

constexpr auto npos = std::string_view::npos;
constexpr unsigned short kFullYearChars = 4;
// The two readers take different lengths of a text, and programs rely on both.
constexpr std::size_t kScannedDateTimeUnits = 31;
constexpr std::size_t kParsedDateTimeUnits = 39;
constexpr DTFormat kUniversalFormat{.mDateSep = '-', .mDateFormat = kYMD};

/// Reads numbers with one character of any kind between them; after the first miss, only zeros.
class FieldReader {
public:
    explicit FieldReader(std::string_view text) : mRest(text) {}

    int Next() {
        Digits const digits = ScanInteger(mRest.data(), mRest.size());
        mRest.remove_prefix(digits.end == 0 ? mRest.size() : std::min(digits.end + 1, mRest.size()));
        return static_cast<int>(std::clamp<long long>(digits.AsSigned(), -INT_MAX, INT_MAX));
    }

    TimeFields NextTime() { return {Next(), Next(), Next(), Next()}; }

private:
    std::string_view mRest;
};

/// The numbers as they are written, not yet cut to the widths of the packed fields.
struct Scanned {
    DateFields date;
    TimeFields time;
    unsigned short yearChars = kFullYearChars;
};

std::size_t CharsOfLastPart(std::string_view date, char separator) {
    std::size_t const last = date.rfind(separator);
    return last == npos ? 0 : date.size() - last - 1;
}

std::size_t CharsOfYear(std::string_view date, DateOrder const& order, char separator) {
    if (order.parts[2].field == &DateFields::year) return CharsOfLastPart(date, separator);

    std::size_t const first = date.find(separator);
    if (first == npos) return 0;
    if (order.parts[0].field == &DateFields::year) return first;
    std::size_t const second = date.find(separator, first + 1);
    return second == npos ? 0 : second - first - 1;
}

/// The text before the time, whose separators may be the date's too.
std::string_view WithoutTime(std::string_view text, char dateSep) {
    return dateSep == ' ' ? text : text.substr(0, text.find(' '));
}

Scanned ScanDateTime(std::string_view text, DTFormat const& format) {
    Scanned scanned;
    DateOrder const* const order = FindDateOrder(format.mDateFormat);
    if (text.empty() || !order) return scanned;

    // A leading minus sign belongs to the year, wherever the year stands.
    bool const negative = text.starts_with('-');
    if (negative) text.remove_prefix(1);

    FieldReader fields(text);
    for (DatePart const& part : order->parts) scanned.date.*part.field = fields.Next();
    if (negative) scanned.date.year = -scanned.date.year;
    scanned.time = fields.NextTime();

    auto const separator = static_cast<char>(format.mDateSep);
    scanned.yearChars = static_cast<unsigned short>(CharsOfYear(WithoutTime(text, separator), *order, separator));
    return scanned;
}

/// What tells the three checked parsers apart.
struct TextKind {
    int (*check)(std::string_view, DTFormat const*);
    String (*describe)(DTFormat const*);
    unsigned int shapeError;
    unsigned int rangeError;
};

constexpr TextKind kDateText{CheckDateStringFormat, GetDateFormat, kErrDateSyntax, kErrDateRange};
constexpr TextKind kTimeText{CheckTimeStringFormat, GetTimeFormat, kErrTimeSyntax, kErrTimeRange};
constexpr TextKind kDateTimeText{CheckDateTimeStringFormat, GetDateTimeFormat, kErrDateTimeSyntax, kErrDateTimeRange};

[[noreturn]] void ThrowWrongShape(TextKind const& kind, std::string_view text, int position, DTFormat const& format) {
    throw xValueError(kind.shapeError, String(text).c_str(), ToUCharPtr(position).c_str(),
                      kind.describe(&format).c_str());
}

[[noreturn]] void ThrowOutOfRange(TextKind const& kind, std::string_view text) {
    throw xValueError(kind.rangeError, std::string(text).c_str());
}

DTFormat const& FormatThatFits(TextKind const& kind, std::string_view text, DTFormat const& format) {
    if (kind.check(text, &format) == 0) return format;
    if (int const position = kind.check(text, &kUniversalFormat)) ThrowWrongShape(kind, text, position, format);
    return kUniversalFormat;
}

DateTimeEncoded ParseWithDate(TextKind const& kind, std::string_view text, DTFormat const& format) {
    if (text.empty()) return 0;

    DTFormat const& fitting = FormatThatFits(kind, text, format);
    auto [date, time, yearChars] = ScanDateTime(text, fitting);
    if (!date.IsInRange() || !time.IsInRange()) ThrowOutOfRange(kind, text);

    bool const isEmptyDate = date.Pack() == 0;
    if (yearChars < kFullYearChars && !isEmptyDate) date.year = ApplyCenturyRule(date.year, fitting);
    return JoinDateTime(date.Pack(), time.Pack());
}

unsigned short ScanInto(std::string_view text, DTFormat const& format, DateTimeEncoded& dateTime) {
    Scanned const scanned = ScanDateTime(text, format);
    dateTime = JoinDateTime(scanned.date.Pack(), scanned.time.Pack());
    return scanned.yearChars;
}

unsigned short ScanInto(std::string_view text, DTFormat const& format, DateEncoded& date) {
    Scanned const scanned = ScanDateTime(text, format);
    date = scanned.date.Pack();
    return scanned.yearChars;
}

}  // namespace

DateEncoded ParseDate(std::string_view text, DTFormat const& format) {
    return DatePartOf(ParseWithDate(kDateText, text, format));
}

TimeEncoded ParseTime(std::string_view text, DTFormat const& format) {
    if (text.empty()) return 0;
    if (int const position = kTimeText.check(text, &format)) ThrowWrongShape(kTimeText, text, position, format);

    TimeFields const time = FieldReader(text).NextTime();
    if (!time.IsInRange()) ThrowOutOfRange(kTimeText, text);
    return time.Pack();
}

DateTimeEncoded ParseDateTime(std::string_view text, DTFormat const& format) {
    return ParseWithDate(kDateTimeText, text, format);
}

void Convert_str_date_aa_aux(char const* text, DTFormat const* format, DateEncoded& date) {
    date = ParseDate(BoundedText(text), *format);
}

void Convert_str_time_aa_aux(char const* text, DTFormat const* format, TimeEncoded& time) {
    time = ParseTime(BoundedText(text), *format);
}

void Convert_str_datetime_aa_aux(char const* text, DTFormat const* format, DateTimeEncoded& dateTime) {
    dateTime = ParseDateTime(BoundedText(text), *format);
}

void Convert_str_date_uu_aux(UChar const* begin, UChar const* end, DTFormat const* format, DateEncoded& date) {
    if (begin) date = ParseDate(NarrowedText<kMaxDateChars>(begin, end).view(), *format);
}

void Convert_str_time_uu_aux(UChar const* begin, UChar const* end, DTFormat const* format, TimeEncoded& time) {
    if (begin) time = ParseTime(NarrowedText<kMaxTimeChars>(begin, end).view(), *format);
}

void Convert_str_datetime_uu_aux(UChar const* begin, UChar const* end, DTFormat const* format,
                                 DateTimeEncoded& dateTime) {
    if (begin) dateTime = ParseDateTime(NarrowedText<kParsedDateTimeUnits>(begin, end).view(), *format);
}

unsigned short Convert_str_date_aa_fast(char const* text, DTFormat const* format, DateEncoded& date) {
    return ScanInto(BoundedText(text), *format, date);
}

unsigned short Convert_str_date_uu_fast(UChar const* begin, UChar const* end, DTFormat const* format,
                                        DateEncoded& date) {
    return ScanInto(NarrowedText<kMaxDateChars>(begin, end).view(), *format, date);
}

void Convert_str_time_aa_fast(char const* text, DTFormat const*, TimeEncoded& time) {
    time = FieldReader(BoundedText(text)).NextTime().Pack();
}

void Convert_str_time_uu_fast(UChar const* begin, UChar const* end, DTFormat const*, TimeEncoded& time) {
    time = FieldReader(NarrowedText<kMaxTimeChars>(begin, end).view()).NextTime().Pack();
}

unsigned short Convert_str_datetime_aa_fast(char const* text, DTFormat const* format, DateTimeEncoded& dateTime) {
    return ScanInto(BoundedText(text), *format, dateTime);
}

unsigned short Convert_str_datetime_uu_fast(UChar const* begin, UChar const* end, DTFormat const* format,
                                            DateTimeEncoded& dateTime) {
    return ScanInto(NarrowedText<kScannedDateTimeUnits>(begin, end).view(), *format, dateTime);
}

void findLastYearSep(char const* text, unsigned short separator, unsigned short& count) {
    auto const narrowed = static_cast<char>(separator);
    count = static_cast<unsigned short>(CharsOfLastPart(WithoutTime(BoundedText(text), narrowed), narrowed));
}

}  // namespace qmx
