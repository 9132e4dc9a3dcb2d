#include "QMX/publ/Values/Dates/Formats/FormatChecks.h"

#include "QMX/publ/Values/Dates/Formats/DateOrder.h"

namespace qmx {
namespace {

constexpr int kMaxDigits = 255;
constexpr std::size_t kCheckedDateChars = 11;

bool IsDigit(char inChar) { return inChar >= '0' && inChar <= '9'; }

/// Walks a text, and stays on the character that does not fit.
class Cursor {
public:
    explicit Cursor(std::string_view inText) : mText(inText) {}

    bool AtEnd() const { return mIndex == mText.size(); }
    int Position() const { return static_cast<int>(mIndex) + 1; }

    bool Take(char inChar) {
        if (AtEnd() || mText[mIndex] != inChar) return false;
        ++mIndex;
        return true;
    }

    bool TakeNumber(int inMaxDigits) {
        if (!AtDigit()) return false;
        ++mIndex;
        for (int digits = 1; digits < inMaxDigits && AtDigit(); ++digits) ++mIndex;
        return !AtDigit();
    }

private:
    bool AtDigit() const { return !AtEnd() && IsDigit(mText[mIndex]); }

    std::string_view mText;
    std::size_t mIndex = 0;
};

/// Matches the first item of a pattern and removes it.
bool TakeItem(Cursor& ioText, std::string_view& ioPattern, char inSep) {
    char const item = ioPattern.front();
    ioPattern.remove_prefix(1);
    switch (item) {
        case '-': ioText.Take('-'); return true;
        case 's': return ioText.Take(inSep);
        case 'e': return false;
        case 'n': {
            if (ioPattern.empty() || !IsDigit(ioPattern.front())) return ioText.TakeNumber(kMaxDigits);
            int const maxDigits = ioPattern.front() - '0';
            ioPattern.remove_prefix(1);
            return ioText.TakeNumber(maxDigits);
        }
        default: return true;
    }
}

}  // namespace

int CheckFormatOfDateString(std::string_view inText, std::string_view inPattern, char inSep) {
    Cursor text(inText);
    while (!inPattern.empty() && !text.AtEnd())
        if (!TakeItem(text, inPattern, inSep)) return text.Position();

    // The last item of a pattern stands for the end of the text.
    return text.AtEnd() && inPattern.size() <= 1 ? 0 : text.Position();
}

int CheckDateStringFormat(std::string_view inText, DTFormat const* inFormat) {
    DateOrder const* const order = FindDateOrder(inFormat->mDateFormat);
    return order ? CheckFormatOfDateString(inText, order->pattern, static_cast<char>(inFormat->mDateSep)) : -1;
}

int CheckFormatOfTimeString(std::string_view inText, char inSep) {
    enum Field { kHours, kMinutes, kSeconds, kMilliseconds };

    Cursor text(inText);
    for (Field const field : {kHours, kMinutes, kSeconds, kMilliseconds}) {
        bool const separated = field == kHours || text.Take(inSep) || (field == kMilliseconds && text.Take('.'));
        if (!separated || !text.TakeNumber(field == kMilliseconds ? 3 : 2)) break;
        if (text.AtEnd()) return 0;
    }
    return text.Position();
}

int CheckTimeStringFormat(std::string_view inText, DTFormat const* inFormat) {
    return CheckFormatOfTimeString(inText, static_cast<char>(inFormat->mTimeSep));
}

int CheckDateTimeStringFormat(std::string_view inText, DTFormat const* inFormat) {
    std::size_t const space = inText.find(' ');
    if (space == std::string_view::npos) return CheckDateStringFormat(inText, inFormat);
    if (space == 0) return 1;

    std::string_view const date = inText.substr(0, space);
    if (int const position = CheckDateStringFormat(date.substr(0, kCheckedDateChars), inFormat)) return position;
    int const position = CheckTimeStringFormat(inText.substr(space + 1), inFormat);
    return position == 0 ? 0 : position + static_cast<int>(space) + 1;
}

}  // namespace qmx
