/*
 * Compares texts in three ways without building new strings. Code-point order looks for the first
 * differing UTF-16 units and ranks them so that surrogates come last. Natural order splits
 * trailing digits from each text, settles the stems first and the numbers second, and falls back
 * to the comparison that ignores case when the texts do not split alike. Wildcard matching walks
 * text and pattern together and returns to the latest asterisk when they stop agreeing.
 */
#include "quor/core/text/algorithm/comparison.h"

#include "quor/core/text/algorithm/characters.h"

#include <algorithm>
#include <optional>

namespace quor::internal {
namespace {

template <class T>
int order(T const& left, T const& right) {
    return int{right < left} - int{left < right};
}

/// Moves the surrogates behind the units from U+E000 on, where the code points of their pairs belong.
int rank(char16_t unit) { return unit < 0xD800 ? unit : unit < 0xE000 ? unit + 0x2000 : unit - 0x800; }

// Gives 4 for "file10", the full size where no digit ends the text, and 0 for a text of digits
// alone or an empty one.
size_t length_before_trailing_digits(std::string_view text) {
    size_t const last_other = text.find_last_not_of("0123456789");
    return last_other == text.npos ? 0 : last_other + 1;
}

// Compares values without converting them, so a run of any length cannot overflow. "007" and "10"
// become "7" and "10", and the shorter run is the smaller number. Runs that differ only in leading
// zeros are equal.
int compare_digit_runs(std::string_view left, std::string_view right) {
    for (std::string_view* digits : {&left, &right})
        digits->remove_prefix(std::min(digits->find_first_not_of('0'), digits->size()));
    return left.size() == right.size() ? order(left, right) : order(left.size(), right.size());
}

}  // namespace

int compare_by_code_point(std::u16string_view left, std::u16string_view right) noexcept {
    auto const [in_left, in_right] = std::ranges::mismatch(left, right);
    // One text is a prefix of the other here, so there may be no unit to read on one side; the
    // shorter text comes first.
    if (in_left == left.end() || in_right == right.end()) return order(left.size(), right.size());
    return order(rank(*in_left), rank(*in_right));
}

int compare_naturally(std::string_view left, std::string_view right) noexcept {
    size_t const stem = length_before_trailing_digits(left);
    // The number decides only if both texts end in digits and their stems are equally long in
    // bytes.
    if (stem != length_before_trailing_digits(right) || stem == left.size() || stem == right.size())
        return compare_ignoring_case(left, right);
    if (int const by_stem = compare_ignoring_case(left.substr(0, stem), right.substr(0, stem))) return by_stem;
    return compare_digit_runs(left.substr(stem), right.substr(stem));
}

bool matches_wildcard(std::u16string_view text, std::u16string_view pattern) noexcept {
    // Only the latest asterisk ever needs to take more: this is where both sides go on from after it.
    struct retry_point {
        std::u16string_view text, pattern;
    };
    std::optional<retry_point> retry;
    while (!text.empty()) {
        if (pattern.starts_with(u'*')) {
            pattern.remove_prefix(1);
            // The asterisk takes nothing at first. Each later mismatch lets it take one more unit
            // and tries the rest of the pattern again.
            retry = {text, pattern};
        } else if (pattern.starts_with(u'?') || pattern.starts_with(text.front())) {
            pattern.remove_prefix(1);
            text.remove_prefix(1);
        } else if (retry) {
            retry->text.remove_prefix(1);
            text = retry->text;
            pattern = retry->pattern;
        } else {
            return false;
        }
    }
    // With the text used up, only asterisks can still match, as they accept an empty run.
    return pattern.find_first_not_of(u'*') == pattern.npos;
}

}  // namespace quor::internal
