#pragma once

#include "QMX/publ/Base/I_Serializable.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

/// The fields' own value objects for the current record, with a null entry for each BLOB and Picture.
/// Null for a table without fields.
smart_ptr<ArrayOfValues> GetNotBLOBValues(smart_ptr<I_Table> table);

/// The serialisable side of each value, with a null entry where there is none. Null for an empty list.
smart_ptr<ArrayOfSmartPtrs<smart_ptr<I_Serializable>>> GetSerializables(smart_ptr<ArrayOfValues> values);

}  // namespace qmx
