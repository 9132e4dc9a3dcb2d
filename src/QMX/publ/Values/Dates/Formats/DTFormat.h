#pragma once

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// The order of the parts of a date text. With any other number, checks give -1 and printers give empty text.
enum EDateFormat : unsigned int { kMDY = 0, kDMY = 1, kYMD = 2, kMYD = 3, kDYM = 4, kYDM = 5 };

/// How dates and times are written and read. Texts use only the low 8 bits of the separators.
struct DTFormat {
    UChar mDateSep = '/';
    UChar mTimeSep = ':';
    EDateFormat mDateFormat = kMDY;
    unsigned int mReserved1 = 0;  ///< The engine's; only copied here.
    /// Two-digit years up to this belong to `mHighCentury`, the others to `mLowCentury`; 0 leaves them as they are.
    unsigned short mCenturyBound = 20;
    int mLowCentury = 1900;
    int mHighCentury = 2000;
    unsigned int mReserved2 = 32;  ///< The engine's; only copied here.
};

/// Sets the separators and the date order to the system's: slash, colon and month-day-year, whatever the locale.
void GetCurrentDateTimeFormat(DTFormat& format);

/// Moves a year from 0 to 99 into the format's century; other years stay.
int ApplyCenturyRule(int year, DTFormat const& format);

/// The format as people write it, such as "MM/DD/YYYY".
String GetDateFormat(DTFormat const* format);
/// Such as "hh:mm:ss:ms".
String GetTimeFormat(DTFormat const* format);
/// The two, with a space between.
String GetDateTimeFormat(DTFormat const* format);

}  // namespace qmx
