#pragma once

#include <array>
#include <cstddef>
#include <string_view>

#include "QMX/publ/Values/Dates/DateEncoding.h"
#include "QMX/publ/Values/Dates/Formats/DTFormat.h"

namespace qmx {

// Patterns for `CheckFormatOfDateString`.
inline constexpr char kMDY_FormatStr[] = "-n2sn2s-ne";
inline constexpr char kYMD_FormatStr[] = "-nsn2sn2e";
inline constexpr char kMYD_FormatStr[] = "-n2s-nsn2e";
inline constexpr char const* kDMY_FormatStr = kMDY_FormatStr;
inline constexpr char const* kYDM_FormatStr = kYMD_FormatStr;
inline constexpr char const* kDYM_FormatStr = kMYD_FormatStr;

/// One of the three parts of a date text.
struct DatePart {
    int DateFields::* field;
    std::string_view placeholder;  ///< As long as the printed part.
};

inline constexpr DatePart kYearPart{&DateFields::year, "YYYY"};
inline constexpr DatePart kMonthPart{&DateFields::month, "MM"};
inline constexpr DatePart kDayPart{&DateFields::day, "DD"};

/// All that depends on an `EDateFormat`.
struct DateOrder {
    std::array<DatePart, 3> parts;
    char const* pattern;
};

inline constexpr std::array kDateOrders{
    DateOrder{{kMonthPart, kDayPart, kYearPart}, kMDY_FormatStr},
    DateOrder{{kDayPart, kMonthPart, kYearPart}, kDMY_FormatStr},
    DateOrder{{kYearPart, kMonthPart, kDayPart}, kYMD_FormatStr},
    DateOrder{{kMonthPart, kYearPart, kDayPart}, kMYD_FormatStr},
    DateOrder{{kDayPart, kYearPart, kMonthPart}, kDYM_FormatStr},
    DateOrder{{kYearPart, kDayPart, kMonthPart}, kYDM_FormatStr},
};

/// Null for a number that is no format.
constexpr DateOrder const* FindDateOrder(EDateFormat format) {
    return format < kDateOrders.size() ? &kDateOrders[format] : nullptr;
}

}  // namespace qmx
