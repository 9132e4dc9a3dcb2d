#pragma once

#include <string>
#include <string_view>

namespace qmx {

/// The text with the letters A to Z in lower case, whatever the process's locale.
inline std::string AsciiLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}

}  // namespace qmx
