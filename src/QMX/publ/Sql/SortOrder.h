#pragma once

#include "QMX/publ/Base/Array.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

/// One key of a sort order.
struct SortItem {
    /// Borrowed; null until it is resolved.
    I_Field* field = nullptr;
    /// The field's position in its table, from 1.
    unsigned short fieldIndex = 0;
    /// The direction and the like, for the engine to fill and read.
    unsigned settings = 0;
};

/// The keys by which records are to be sorted, filled by the engine.
class SortOrder : public ArrayOfSimples<SortItem> {
public:
    SortOrder() : Array(kFirstCapacity) {}

    /// Whether a resolved item has this very field.
    bool Include(smart_ptr<I_Field> field) const;
    /// Gives each item without a field the one at its index, if the table has one there.
    void ResolveFieldsByIndex(I_Table* table);
};

smart_ptr<SortOrder> makeNewSortOrder();

}  // namespace qmx
