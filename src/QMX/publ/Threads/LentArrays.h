#pragma once

#include <mutex>
#include <vector>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Threads/GlobalLocks.h"

namespace qmx {

/// The items of an array that a database lends, and may change at any time. Null gives none.
template <class Holder>
std::vector<Holder> CopyOfLent(ArrayOfSmartPtrs<Holder> const* array) {
    if (!array) return {};
    std::scoped_lock const lock(GetLentArraysLock());
    return {array->begin(), array->end()};
}

}  // namespace qmx
