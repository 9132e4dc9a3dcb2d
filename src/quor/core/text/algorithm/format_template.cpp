/*
 * Splits a template into parts that each pair the literal text before a placeholder with the
 * argument's number. The parser cuts every finished part off the front of the pattern, so
 * positions count from the start of what is left. A brace that opens nothing valid stays in the
 * literal text, and the search goes on behind it.
 */
#include "quor/core/text/algorithm/format_template.h"

#include <limits>
#include <stdexcept>

namespace quor::internal {
namespace {

int32_t placeholder_number(std::u16string_view digits) {
    int64_t number = 0;
    for (char16_t const digit : digits) {
        number = number * 10 + (digit - u'0');
        // Checking after every digit keeps the 64-bit value from overflowing, however many digits
        // follow.
        if (number > std::numeric_limits<int32_t>::max()) throw std::out_of_range("Placeholder number is too large.");
    }
    return static_cast<int32_t>(number);
}

}  // namespace

std::vector<format_part> parse_format_template(std::u16string_view pattern) {
    std::vector<format_part> parts;
    int32_t next_automatic = 0;
    size_t searched = 0;
    for (size_t brace; (brace = pattern.find(u'{', searched)) != pattern.npos;) {
        size_t const end = pattern.find_first_not_of(u"0123456789", brace + 1);
        if (end == pattern.npos) break;
        std::u16string_view const digits = pattern.substr(brace + 1, end - brace - 1);
        if (pattern[end] == u'}') {
            parts.push_back({digits.empty() ? next_automatic++ : placeholder_number(digits), pattern.substr(0, brace)});
        } else if (pattern[end] == u'{' && digits.empty()) {
            // The text up to `end` includes the first brace of "{{", and the removal below drops
            // the second.
            parts.push_back({format_part::kNoArgument, pattern.substr(0, end)});
        } else {
            // The character at `end` may open a placeholder itself: in "{1{}" the search resumes
            // at the second brace, which gives the text "{1" and an automatic argument.
            searched = end;
            continue;
        }
        pattern.remove_prefix(end + 1);
        searched = 0;
    }
    if (!pattern.empty()) parts.push_back({format_part::kNoArgument, pattern});
    return parts;
}

}  // namespace quor::internal
