#include "QMX/publ/Values/Dates/Formats/DTFormat.h"

#include "QMX/publ/Values/Dates/Formats/DateOrder.h"
#include "QMX/publ/Values/Numbers/NumberCast.h"

namespace qmx {
namespace {

String Joined(std::initializer_list<std::string_view> parts, UChar separator) {
    String text;
    for (std::string_view const part : parts) {
        if (!text.isEmpty()) text += separator;
        text.append(part.data(), static_cast<int>(part.size()));
    }
    return text;
}

}  // namespace

void GetCurrentDateTimeFormat(DTFormat& format) {
    constexpr DTFormat kDefaults;
    format.mDateSep = kDefaults.mDateSep;
    format.mTimeSep = kDefaults.mTimeSep;
    format.mDateFormat = kDefaults.mDateFormat;
}

int ApplyCenturyRule(int year, DTFormat const& format) {
    if (year < 0 || year > 99 || format.mCenturyBound == 0) return year;
    return WrappingAdd(year, year > format.mCenturyBound ? format.mLowCentury : format.mHighCentury);
}

String GetDateFormat(DTFormat const* format) {
    DateOrder const* const order = FindDateOrder(format->mDateFormat);
    if (!order) return String();
    auto const& [first, second, third] = order->parts;
    return Joined({first.placeholder, second.placeholder, third.placeholder}, format->mDateSep);
}

String GetTimeFormat(DTFormat const* format) { return Joined({"hh", "mm", "ss", "ms"}, format->mTimeSep); }

String GetDateTimeFormat(DTFormat const* format) {
    String text = GetDateFormat(format);
    text += " ";
    text += GetTimeFormat(format);
    return text;
}

}  // namespace qmx
