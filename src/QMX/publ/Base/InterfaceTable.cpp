#include "QMX/publ/Base/InterfaceTable.h"

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

void* InterfaceTableQueryInterface(void const* self, INTERFACE_ITEM const* table, unsigned id) {
    auto* const start = static_cast<std::byte*>(const_cast<void*>(self));
    if (id == kIID_Unknown) return start + table->offset;
    for (auto const* row = table; row->id != 0; ++row) {
        if (row->id == id) return start + row->offset;
    }
    return nullptr;
}

}  // namespace qmx
