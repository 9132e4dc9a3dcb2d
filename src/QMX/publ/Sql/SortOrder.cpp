#include "QMX/publ/Sql/SortOrder.h"

#include <algorithm>

#include "qmx_engine_interfaces/I_Field.h"
#include "qmx_engine_interfaces/I_Table.h"

namespace qmx {

bool SortOrder::Include(smart_ptr<I_Field> field) const {
    return field && std::ranges::find(*this, field.get(), &SortItem::field) != end();
}

void SortOrder::ResolveFieldsByIndex(I_Table* table) {
    for (SortItem& item : *this) {
        if (!item.field) item.field = table->Field(item.fieldIndex).get();
    }
}

smart_ptr<SortOrder> makeNewSortOrder() { return make_smart<SortOrder>(); }

}  // namespace qmx
