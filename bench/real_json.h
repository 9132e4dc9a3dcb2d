#pragma once

#include <fstream>
#include <sstream>
#include <string>

namespace bench {

/// Some 4 MB: the tables of languages and regions from Debian's iso-codes, three times over.
inline std::string RealJson() {
    std::ostringstream text;
    char separator = '[';
    for (int copy = 0; copy < 3; ++copy) {
        for (std::string name : {"iso_639-3", "iso_3166-2"}) {
            text << separator << std::ifstream("/usr/share/iso-codes/json/" + name + ".json").rdbuf();
            separator = ',';
        }
    }
    text << ']';
    return text.str();
}

}  // namespace bench
