#pragma once

#include <mutex>
#include <vector>

#include "QMX/publ/Base/Array.h"

namespace qmx {

/// Guards an array of tables, fields or the like that a database lends: an engine takes it to change the array, and
/// others to read it. Arrays may share one, so take no lock inside.
std::mutex& LockOfLent(void const* array);

/// The items of an array that a database lends, and may change at any time. Null gives none.
template <class Holder>
std::vector<Holder> CopyOfLent(ArrayOfSmartPtrs<Holder> const* array) {
    if (!array) return {};
    std::scoped_lock const lock(LockOfLent(array));
    return {array->begin(), array->end()};
}

}  // namespace qmx
