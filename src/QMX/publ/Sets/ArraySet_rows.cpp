/*
 * Treats a flat array of identifiers as rows of a fixed width, numbered from 1, which can be
 * visited, read, or copied by a list of row numbers.
 */
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Sets/ArraySet.h"

namespace qmx {

bool ArraySetIterator::MoveTo(int64_t index) {
    if (!Holds(index)) return false;
    mIndex = index;
    return true;
}

bool ArraySetIterator::GoTo(unsigned row) {
    // So far out that no step leads back into the set.
    constexpr int64_t kNowhere = INT64_MIN / 2;
    // Only full rows exist. With width 3 and 7 items, row 2 starts at index 3 and ends within the
    // items, while row 3 would need 9.
    bool const exists = row != 0 && uint64_t{row} * mWidth <= static_cast<uint64_t>(Count());
    mIndex = exists ? int64_t{row - 1} * mWidth : kNowhere;
    return exists;
}

void ArraySetIterator::ReadRow(unsigned* out) const {
    for (int64_t index = mIndex; index < mIndex + mWidth; ++index)
        *out++ = Holds(index) ? mSet->begin()[index] : kNoRecord;
}

// Copies the rows that `rows` lists, in its iterator's order. `n` only sizes the result;
// UINT32_MAX stands for the count of `rows`.
smart_ptr<ArraySet> CopyItemsExcept(smart_ptr<ArraySet> source, smart_ptr<I_Set> rows, unsigned width, unsigned n) {
    if (n == UINT32_MAX) n = rows->get_Count();
    auto result = make_smart<ArraySet>(ArraySet::CheckedCapacity(uint64_t{n} * width));
    auto const numbers = rows->MakeNewIterator();
    for (unsigned row = numbers->FirstItem(); row != 0; row = numbers->NextItem()) {
        if (uint64_t{row} * width > source->get_Count()) throw xInternalError(kErrInternal, "ArraySet", "no such row");
        result->AppendItems(source->begin() + size_t{row - 1} * width, width);
    }
    return result;
}

smart_ptr<ArraySet> RemoveItemsExcept(smart_ptr<ArraySet> source, smart_ptr<I_Set> rows, unsigned width) {
    // Both counts are 0 after this, so the next line returns the emptied `source` itself.
    if (rows->get_IsEmpty()) source->Clear();
    if (rows->get_Count() == source->get_Count()) return source;
    return CopyItemsExcept(source, rows, width, rows->get_Count());
}

}  // namespace qmx
