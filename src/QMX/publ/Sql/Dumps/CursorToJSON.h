#pragma once

// Cursors as JSON objects: "fields" lists the names and "records" holds one array a record, with binary
// data in Base64. A member without content is left out. A value whose text is not JSON is written as a
// string, so the result is always valid. The functions that write records move the cursor to its end.

#include "QMX/publ/Util_classes/Strings/String.h"
#include "qmx_engine_interfaces/ksql/I_Cursor.h"
#include "qmx_engine_interfaces/ksql/I_SteppingCursor.h"

namespace qmx::ksql {

String CursorToJSON(smart_ptr<I_Cursor> cursor);
String CursorToJSON(smart_ptr<I_SqliteCursor> cursor);
String CursorToJSON(smart_ptr<I_DuckDBCursor> cursor);

/// Only "fields".
String CursorStructureToJSON(smart_ptr<I_SqliteCursor> cursor);
String CursorStructureToJSON(smart_ptr<I_DuckDBCursor> cursor);

/// Only "records".
String CursorDataToJSON(smart_ptr<I_SqliteCursor> cursor);
String CursorDataToJSON(smart_ptr<I_DuckDBCursor> cursor);

}  // namespace qmx::ksql
