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
constexpr std::size_t kScannedDateTimeUnits = 31;
constexpr std::size_t kParsedDateTimeUnits = 39;
constexpr DTFormat kUniversalFormat{.mDateSep = '-', .mDateFormat = kYMD};

/// Reads numbers with one character of any kind between them; after the first miss, only zeros.
class FieldReader {
public:
    explicit FieldReader(std::string_view inText) : mRest(inText) {}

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

std::size_t CharsOfLastPart(std::string_view inDate, char inSep) {
    std::size_t const last = inDate.rfind(inSep);
    return last == npos ? 0 : inDate.size() - last - 1;
}

std::size_t CharsOfYear(std::string_view inDate, DateOrder const& inOrder, char inSep) {
    if (inOrder.parts[2].field == &DateFields::year) return CharsOfLastPart(inDate, inSep);

    std::size_t const first = inDate.find(inSep);
    if (first == npos) return 0;
    if (inOrder.parts[0].field == &DateFields::year) return first;
    std::size_t const second = inDate.find(inSep, first + 1);
    return second == npos ? 0 : second - first - 1;
}

/// The text before the time, whose separators may be the date's too.
std::string_view WithoutTime(std::string_view inText, char inDateSep) {
    return inDateSep == ' ' ? inText : inText.substr(0, inText.find(' '));
}

Scanned ScanDateTime(std::string_view inText, DTFormat const& inFormat) {
    Scanned scanned;
    DateOrder const* const order = FindDateOrder(inFormat.mDateFormat);
    if (inText.empty() || !order) return scanned;

    // A leading minus sign belongs to the year, wherever the year stands.
    bool const negative = inText.starts_with('-');
    if (negative) inText.remove_prefix(1);

    FieldReader fields(inText);
    for (DatePart const& part : order->parts) scanned.date.*part.field = fields.Next();
    if (negative) scanned.date.year = -scanned.date.year;
    scanned.time = fields.NextTime();

    auto const separator = static_cast<char>(inFormat.mDateSep);
    scanned.yearChars = static_cast<unsigned short>(CharsOfYear(WithoutTime(inText, separator), *order, separator));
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

[[noreturn]] void ThrowWrongShape(TextKind const& inKind, std::string_view inText, int inPosition,
                                  DTFormat const& inFormat) {
    throw xValueError(inKind.shapeError, String(inText).c_str(), ToUCharPtr(inPosition).c_str(),
                      inKind.describe(&inFormat).c_str());
}

[[noreturn]] void ThrowOutOfRange(TextKind const& inKind, std::string_view inText) {
    throw xValueError(inKind.rangeError, std::string(inText).c_str());
}

DTFormat const& FormatThatFits(TextKind const& inKind, std::string_view inText, DTFormat const& inFormat) {
    if (inKind.check(inText, &inFormat) == 0) return inFormat;
    if (int const position = inKind.check(inText, &kUniversalFormat))
        ThrowWrongShape(inKind, inText, position, inFormat);
    return kUniversalFormat;
}

DateTimeEncoded ParseWithDate(TextKind const& inKind, std::string_view inText, DTFormat const& inFormat) {
    if (inText.empty()) return 0;

    DTFormat const& format = FormatThatFits(inKind, inText, inFormat);
    auto [date, time, yearChars] = ScanDateTime(inText, format);
    if (!date.IsInRange() || !time.IsInRange()) ThrowOutOfRange(inKind, inText);

    bool const isEmptyDate = date.Pack() == 0;
    if (yearChars < kFullYearChars && !isEmptyDate) date.year = ApplyCenturyRule(date.year, format);
    return JoinDateTime(date.Pack(), time.Pack());
}

unsigned short ScanInto(std::string_view inText, DTFormat const& inFormat, DateTimeEncoded& outDateTime) {
    Scanned const scanned = ScanDateTime(inText, inFormat);
    outDateTime = JoinDateTime(scanned.date.Pack(), scanned.time.Pack());
    return scanned.yearChars;
}

unsigned short ScanInto(std::string_view inText, DTFormat const& inFormat, DateEncoded& outDate) {
    Scanned const scanned = ScanDateTime(inText, inFormat);
    outDate = scanned.date.Pack();
    return scanned.yearChars;
}

}  // namespace

DateEncoded ParseDate(std::string_view inText, DTFormat const& inFormat) {
    return DatePartOf(ParseWithDate(kDateText, inText, inFormat));
}

TimeEncoded ParseTime(std::string_view inText, DTFormat const& inFormat) {
    if (inText.empty()) return 0;
    if (int const position = kTimeText.check(inText, &inFormat)) ThrowWrongShape(kTimeText, inText, position, inFormat);

    TimeFields const time = FieldReader(inText).NextTime();
    if (!time.IsInRange()) ThrowOutOfRange(kTimeText, inText);
    return time.Pack();
}

DateTimeEncoded ParseDateTime(std::string_view inText, DTFormat const& inFormat) {
    return ParseWithDate(kDateTimeText, inText, inFormat);
}

void Convert_str_date_aa_aux(char const* inText, DTFormat const* inFormat, DateEncoded& outDate) {
    outDate = ParseDate(BoundedText(inText), *inFormat);
}

void Convert_str_time_aa_aux(char const* inText, DTFormat const* inFormat, TimeEncoded& outTime) {
    outTime = ParseTime(BoundedText(inText), *inFormat);
}

void Convert_str_datetime_aa_aux(char const* inText, DTFormat const* inFormat, DateTimeEncoded& outDateTime) {
    outDateTime = ParseDateTime(BoundedText(inText), *inFormat);
}

void Convert_str_date_uu_aux(UChar const* inBegin, UChar const* inEnd, DTFormat const* inFormat, DateEncoded& outDate) {
    if (inBegin) outDate = ParseDate(NarrowedText<kMaxDateChars>(inBegin, inEnd).view(), *inFormat);
}

void Convert_str_time_uu_aux(UChar const* inBegin, UChar const* inEnd, DTFormat const* inFormat, TimeEncoded& outTime) {
    if (inBegin) outTime = ParseTime(NarrowedText<kMaxTimeChars>(inBegin, inEnd).view(), *inFormat);
}

void Convert_str_datetime_uu_aux(UChar const* inBegin, UChar const* inEnd, DTFormat const* inFormat,
                                 DateTimeEncoded& outDateTime) {
    if (inBegin) outDateTime = ParseDateTime(NarrowedText<kParsedDateTimeUnits>(inBegin, inEnd).view(), *inFormat);
}

unsigned short Convert_str_date_aa_fast(char const* inText, DTFormat const* inFormat, DateEncoded& outDate) {
    return ScanInto(BoundedText(inText), *inFormat, outDate);
}

unsigned short Convert_str_date_uu_fast(UChar const* inBegin, UChar const* inEnd, DTFormat const* inFormat,
                                        DateEncoded& outDate) {
    return ScanInto(NarrowedText<kMaxDateChars>(inBegin, inEnd).view(), *inFormat, outDate);
}

void Convert_str_time_aa_fast(char const* inText, DTFormat const*, TimeEncoded& outTime) {
    outTime = FieldReader(BoundedText(inText)).NextTime().Pack();
}

void Convert_str_time_uu_fast(UChar const* inBegin, UChar const* inEnd, DTFormat const*, TimeEncoded& outTime) {
    outTime = FieldReader(NarrowedText<kMaxTimeChars>(inBegin, inEnd).view()).NextTime().Pack();
}

unsigned short Convert_str_datetime_aa_fast(char const* inText, DTFormat const* inFormat,
                                            DateTimeEncoded& outDateTime) {
    return ScanInto(BoundedText(inText), *inFormat, outDateTime);
}

unsigned short Convert_str_datetime_uu_fast(UChar const* inBegin, UChar const* inEnd, DTFormat const* inFormat,
                                            DateTimeEncoded& outDateTime) {
    return ScanInto(NarrowedText<kScannedDateTimeUnits>(inBegin, inEnd).view(), *inFormat, outDateTime);
}

void findLastYearSep(char const* inText, unsigned short inSep, unsigned short& outCount) {
    auto const separator = static_cast<char>(inSep);
    outCount = static_cast<unsigned short>(CharsOfLastPart(WithoutTime(BoundedText(inText), separator), separator));
}

}  // namespace qmx
