#pragma once

// The cursors of outside data sources as indented XML. The functions that write data step the cursor
// to its end. A null cursor gives empty sections. Characters that XML forbids, such as most control
// characters, are written as U+FFFD.

#include "QMX/publ/Sql/Dumps/StringDumper.h"
#include "qmx_engine_interfaces/ksql/I_SteppingCursor.h"

namespace qmx::ksql {

/// Field names and rows.
String CursorToXML(smart_ptr<I_SqliteCursor> cursor);
String CursorToXML(smart_ptr<I_DuckDBCursor> cursor);

String CursorStructureToXML(smart_ptr<I_SqliteCursor> cursor);
String CursorStructureToXML(smart_ptr<I_DuckDBCursor> cursor);

String CursorDataToXML(smart_ptr<I_SqliteCursor> cursor);
String CursorDataToXML(smart_ptr<I_DuckDBCursor> cursor);

/// Appends the content of the structure section and returns the dumper's whole text.
String CursorStructureToXML_(StringDumper& dumper, smart_ptr<I_SteppingCursor> cursor);
/// Appends the content of the data section and returns the dumper's whole text.
String CursorDataToXML_(StringDumper& dumper, smart_ptr<I_SteppingCursor> cursor);

}  // namespace qmx::ksql
