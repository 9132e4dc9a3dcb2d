#include "QMX/publ/Values/Dates/Formats/FormatChecks.h"

#include "QMX/publ/Values/Dates/Formats/DateOrder.h"

namespace qmx {
namespace {

constexpr int kMaxDigits = 255;
// What follows these in a date before a time passes unchecked, and programs rely on that.
constexpr std::size_t kCheckedDateChars = 11;

bool IsDigit(char character) { return character >= '0' && character <= '9'; }

/// Walks a text, and stays on the character that does not fit.
class Cursor {
public:
    explicit Cursor(std::string_view text) : mText(text) {}

    bool AtEnd() const { return mIndex == mText.size(); }
    int Position() const { return static_cast<int>(mIndex) + 1; }

    bool Take(char character) {
        if (AtEnd() || mText[mIndex] != character) return false;
        ++mIndex;
        return true;
    }

    bool TakeNumber(int maxDigits) {
        if (!AtDigit()) return false;
        ++mIndex;
        for (int digits = 1; digits < maxDigits && AtDigit(); ++digits) ++mIndex;
        return !AtDigit();
    }

private:
    bool AtDigit() const { return !AtEnd() && IsDigit(mText[mIndex]); }

    std::string_view mText;
    std::size_t mIndex = 0;
};

/// Matches the first item of a pattern and removes it.
bool TakeItem(Cursor& cursor, std::string_view& pattern, char separator) {
    char const item = pattern.front();
    pattern.remove_prefix(1);
    switch (item) {
        case '-': cursor.Take('-'); return true;
        case 's': return cursor.Take(separator);
        case 'e': return false;
        case 'n': {
            if (pattern.empty() || !IsDigit(pattern.front())) return cursor.TakeNumber(kMaxDigits);
            int const maxDigits = pattern.front() - '0';
            pattern.remove_prefix(1);
            return cursor.TakeNumber(maxDigits);
        }
        default: return true;
    }
}

}  // namespace

int CheckFormatOfDateString(std::string_view text, std::string_view pattern, char separator) {
    Cursor cursor(text);
    while (!pattern.empty() && !cursor.AtEnd())
        if (!TakeItem(cursor, pattern, separator)) return cursor.Position();

    // The last item of a pattern stands for the end of the text.
    return cursor.AtEnd() && pattern.size() <= 1 ? 0 : cursor.Position();
}

int CheckDateStringFormat(std::string_view text, DTFormat const* format) {
    DateOrder const* const order = FindDateOrder(format->mDateFormat);
    return order ? CheckFormatOfDateString(text, order->pattern, static_cast<char>(format->mDateSep)) : -1;
}

int CheckFormatOfTimeString(std::string_view text, char separator) {
    enum Field { kHours, kMinutes, kSeconds, kMilliseconds };

    Cursor cursor(text);
    for (Field const field : {kHours, kMinutes, kSeconds, kMilliseconds}) {
        bool const separated =
            field == kHours || cursor.Take(separator) || (field == kMilliseconds && cursor.Take('.'));
        if (!separated || !cursor.TakeNumber(field == kMilliseconds ? 3 : 2)) break;
        if (cursor.AtEnd()) return 0;
    }
    return cursor.Position();
}

int CheckTimeStringFormat(std::string_view text, DTFormat const* format) {
    return CheckFormatOfTimeString(text, static_cast<char>(format->mTimeSep));
}

int CheckDateTimeStringFormat(std::string_view text, DTFormat const* format) {
    std::size_t const space = text.find(' ');
    if (space == std::string_view::npos) return CheckDateStringFormat(text, format);
    if (space == 0) return 1;

    std::string_view const date = text.substr(0, space);
    if (int const position = CheckDateStringFormat(date.substr(0, kCheckedDateChars), format)) return position;
    int const position = CheckTimeStringFormat(text.substr(space + 1), format);
    return position == 0 ? 0 : position + static_cast<int>(space) + 1;
}

}  // namespace qmx
