#pragma once

// Whether a pointer still belongs to a live object of a registered database or is a registered project.
// The pointer is only compared, never followed. A caller that may race with databases being opened,
// changed or closed must hold the engine lock.

#include "qmx_engine_interfaces/forward.h"

namespace qmx {

bool IsValidDbPointer(I_Database const* database);
bool IsValidTablePointer(I_Table const* table);
bool IsValidLinkPointer(I_Link const* link);
bool IsValidKeyValuePointer(I_KeyValue const* store);
bool IsValidIndexStylePointer(I_IndexStyle const* style);
bool IsValidTypePointer(I_Type const* type);

namespace ksql {

class I_KProject;

bool IsValidProjectPointer(I_KProject* project);
bool IsValidCursorPointer(I_Cursor* cursor);
/// A field of a table or of an open cursor.
bool IsValidFieldPointer(I_Field* field);

}  // namespace ksql
}  // namespace qmx
