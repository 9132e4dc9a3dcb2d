#include "quor/documents/mended_utf8.h"

#include <algorithm>

#include "quor/core/text/encoding/utf.h"

namespace quor::internal {

std::string mended_utf8(std::string_view text) {
    std::string mended;
    for (auto start = text.begin(); start != text.end();) {
        auto const end = std::find_if_not(start + 1, text.end(), is_utf8_continuation);
        std::string_view const character(start, end);
        mended += validate_utf8(character) ? character : kReplacementCharacter;
        start = end;
    }
    return mended;
}

}  // namespace quor::internal
