#pragma once

#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx::ksql {

/// Makes a permanent table with the cursor's fields and, on request, its records. Null, with nothing
/// made, without a cursor or a database. Call it in a transaction: otherwise each record waits for the disk, and what
/// was copied before a failure stays.
smart_ptr<I_Table> CopyCursorToNewTable(smart_ptr<I_Cursor> cursor, smart_ptr<I_SqlDatabase> database,
                                        String const& name, EStorageType storage, bool copyRecords);

/// Gives `target` a plain field for each field of `source`: its name, type, nullability and properties,
/// but no method, index or default.
void CloneFieldsLight(smart_ptr<I_Table> source, smart_ptr<I_Table> target);

/// Copies the first `fieldCount` values of the current record by position. Identity fields of the
/// target are left to the engine.
void Clone_Current_Record_Light(unsigned short fieldCount, smart_ptr<I_Table> source, smart_ptr<I_Table> target);

}  // namespace qmx::ksql
