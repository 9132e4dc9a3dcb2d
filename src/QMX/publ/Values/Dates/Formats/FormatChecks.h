#pragma once

#include <string_view>

#include "QMX/publ/Values/Dates/Formats/DTFormat.h"

/// Checks of the shape of date and time texts; the numbers' ranges are not looked at.
/// Each gives 0, or the 1-based position of the first character that is misplaced or missing.

namespace qmx {

/// In the pattern `-` is an optional minus sign, `n` a number of at most 255 digits, or as many as the digit after it
/// says, `s` the separator and `e` the end of the text. Other characters are skipped.
int CheckFormatOfDateString(std::string_view text, std::string_view pattern, char separator);

/// -1 when the format has no valid date order.
int CheckDateStringFormat(std::string_view text, DTFormat const* format);

/// Hours, then optionally minutes, seconds and milliseconds. A full stop may stand before the milliseconds.
int CheckFormatOfTimeString(std::string_view text, char separator);

int CheckTimeStringFormat(std::string_view text, DTFormat const* format);

/// A date, optionally followed by one space and a time.
int CheckDateTimeStringFormat(std::string_view text, DTFormat const* format);

}  // namespace qmx
