#pragma once

// What the registries of databases and of projects share.

#include <vector>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx::registry {

/// Whether `fileName`, cut at its first ".", is `name` in any letter case.
inline bool NameMatches(String const& fileName, UChar const* name) {
    int const dot = fileName.find(UChar('.'));
    return name && (dot < 0 ? fileName : fileName.left(dot)).caseCompare(name) == 0;
}

template <class Item>
void AddOnce(ArrayOfPtrs<Item*>& list, Item* item) {
    if (item && list.FindIndex(item) == 0) list.AddItem(item);
}

/// Null for a position outside the list.
template <class Item>
Item* At(ArrayOfPtrs<Item*> const& list, unsigned position) {
    return position >= 1 && position <= list.get_Count() ? list.ItemAt(position) : nullptr;
}

/// The first item that passes the test, or null. The test may change the list.
template <class Item, class Test>
Item* FindFirst(ArrayOfPtrs<Item*> const& list, Test test) {
    for (unsigned position = 1; Item* item = At(list, position); ++position) {
        if (test(*item)) return item;
    }
    return nullptr;
}

/// Hands each listed item to `close` and takes it off the list, whatever `close` throws.
template <class Item, class Close>
void Drain(ArrayOfPtrs<Item*>& list, Close close) {
    for (Item* item : std::vector<Item*>(list.begin(), list.end())) {
        // Closing one item may have unregistered and destroyed another.
        if (list.FindIndex(item) == 0) continue;
        try {
            close(*item);
        } catch (...) {
            // The others must still be closed.
        }
        list.RemoveItem(item);
    }
}

}  // namespace qmx::registry
