#pragma once

#include <algorithm>
#include <array>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx::ksql {

/// A growing text with a level of indentation.
struct StringDumper {
    /// Entry n holds n tabs.
    static constexpr std::array<char const*, 11> mTabs = [] {
        constexpr char const* kDeepest = "\t\t\t\t\t\t\t\t\t\t";
        std::array<char const*, 11> tabs{};
        for (std::size_t level = 0; level < tabs.size(); ++level) tabs[level] = kDeepest + (tabs.size() - 1 - level);
        return tabs;
    }();

    /// Appends narrow texts and strings.
    template <class... Pieces>
    void Write(Pieces const&... pieces) {
        (mText.append(pieces), ...);
    }

    void WriteNewLine() { Write("\n"); }
    /// Levels beyond the table get its last entry.
    void WriteIndent() { Write(mTabs[std::min<std::size_t>(mLevel, mTabs.size() - 1)]); }

    String mText;
    unsigned short mLevel = 0;
};

}  // namespace qmx::ksql
