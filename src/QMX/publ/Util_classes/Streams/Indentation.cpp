#include "QMX/publ/Util_classes/Streams/Indentation.h"

#include <array>

namespace qmx {

UChar const* GetIdents() {
    static constexpr auto kTabs = [] {
        std::array<UChar, Indentation::kMostTabs + 1> tabs{};
        tabs.fill('\t');
        return tabs;
    }();
    return kTabs.data();
}

}  // namespace qmx
