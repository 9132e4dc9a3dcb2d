#pragma once

#include <algorithm>
#include <cstdint>

#include "QMX/publ/Base/UChar.h"

namespace qmx {

/// A constant run of 64 tabs.
UChar const* GetIdents();

/// The level of indentation of a text stream.
class Indentation {
public:
    static constexpr uint32_t kMostTabs = 63;

    void Increase() { ++mLevel; }

    /// Level 0 stays.
    void Decrease() { mLevel -= std::min(mLevel, 1U); }

    /// How many of the tabs of `GetIdents` start a line.
    int get_TabCount() const { return static_cast<int>(std::min(mLevel, kMostTabs)); }

private:
    uint32_t mLevel = 0;
};

}  // namespace qmx
