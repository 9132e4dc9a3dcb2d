#include "QMX/publ/Values/Dates/Formats/DTFormat.h"

#include "QMX/publ/Values/Dates/Formats/DateOrder.h"
#include "QMX/publ/Values/Numbers/NumberCast.h"

namespace qmx {
namespace {

String Joined(std::initializer_list<std::string_view> inParts, UChar inSeparator) {
    String text;
    for (std::string_view const part : inParts) {
        if (!text.isEmpty()) text += inSeparator;
        text.append(part.data(), static_cast<int>(part.size()));
    }
    return text;
}

}  // namespace

void GetCurrentDateTimeFormat(DTFormat& ioFormat) {
    constexpr DTFormat kDefaults;
    ioFormat.mDateSep = kDefaults.mDateSep;
    ioFormat.mTimeSep = kDefaults.mTimeSep;
    ioFormat.mDateFormat = kDefaults.mDateFormat;
}

int ApplyCenturyRule(int inYear, DTFormat const& inFormat) {
    if (inYear < 0 || inYear > 99 || inFormat.mCenturyBound == 0) return inYear;
    return WrappingAdd(inYear, inYear > inFormat.mCenturyBound ? inFormat.mLowCentury : inFormat.mHighCentury);
}

String GetDateFormat(DTFormat const* inFormat) {
    DateOrder const* const order = FindDateOrder(inFormat->mDateFormat);
    if (!order) return String();
    auto const& [first, second, third] = order->parts;
    return Joined({first.placeholder, second.placeholder, third.placeholder}, inFormat->mDateSep);
}

String GetTimeFormat(DTFormat const* inFormat) { return Joined({"hh", "mm", "ss", "ms"}, inFormat->mTimeSep); }

String GetDateTimeFormat(DTFormat const* inFormat) {
    String text = GetDateFormat(inFormat);
    text += " ";
    text += GetTimeFormat(inFormat);
    return text;
}

}  // namespace qmx
