#pragma once

#include <array>
#include <cstdint>

#include "QMX/publ/Util_classes/Readers/JsonAllocator.h"
#include "QMX/publ/Util_classes/Readers/JsonValue.h"

namespace qmx {

/// The results of `json_parse`.
enum JsonParseStatus : int {
    kJsonOk = 0,
    kJsonBadNumber = 1,
    kJsonBadString = 2,
    kJsonBadWord = 3,
    kJsonTooDeep = 4,  ///< More than 32 levels.
    kJsonNothingOpen = 5,
    kJsonWrongBracket = 6,
    kJsonUnexpectedCharacter = 7,
    kJsonKeyNotString = 8,
    kJsonUnexpectedEnd = 9,
};

enum JsonCharacterClass : uint8_t {
    kJsonSpace = 1,
    kJsonDelimiter = 2,
    kJsonSign = 4,
    kJsonDigit = 8,
    kJsonHexLetter = 16,
};

/// The `JsonCharacterClass` of each byte, or 0.
extern std::array<uint8_t, 256> const ctype;

/// Reads the first JSON value of the zero-terminated `text`, decoding its strings in place, so the text is partly
/// overwritten whatever the result. Missing separators and a comma before a closing bracket are accepted.
///
/// Returns a `JsonParseStatus` and sets `*end` just past the value, or at the offending character. Throws
/// `std::bad_alloc` when the allocator fails.
int json_parse(char* text, char** end, JsonValue* value, JsonAllocator& allocator);

}  // namespace qmx
