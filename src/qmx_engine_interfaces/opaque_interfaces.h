/*
 * Gives each opaque engine object a C++ type of its own, with no functions beyond those it
 * inherits. Since the classes are complete and show their base, a pointer to one converts to
 * `I_Unknown`, which a mere forward declaration would not allow. Unrelated classes do not convert
 * to one another, so the compiler catches a mix-up.
 */
#pragma once

// Engine objects that this library may hold or compare but never calls.

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/I_Task.h"

namespace qmx {

class I_Connectable : public I_Unknown {};
class I_Encryptable : public I_Unknown {};
class I_IndexStyle : public I_Unknown {};
class I_NotificationCenter : public I_Unknown {};

// The one class here with a richer base: it inherits `Run` and `get_Result`, so it can be passed
// wherever an `I_Task` is expected.
class I_Task_MT : public I_Task {};
class I_TaskManager : public I_Unknown {};
class I_TaskStatistic : public I_Unknown {};

class I_FldApproximate : public I_Unknown {};
class I_FldArray : public I_Unknown {};
class I_FldObjectPtr : public I_Unknown {};
class I_FldObjectsPtr : public I_Unknown {};
class I_FldPicture : public I_Unknown {};
class I_FldString : public I_Unknown {};
class I_FldVariant : public I_Unknown {};

class I_KeyValue_ForLink : public I_Unknown {};
class I_KeyValue_ForTable : public I_Unknown {};

class I_Link2 : public I_Unknown {};
// Not derived from `I_Link2`, so a pointer to one does not convert to the other.
class I_Link2_WithOrder : public I_Unknown {};
class I_LinkOnValues : public I_Unknown {};

class I_Type_Collection : public I_Unknown {};
class I_Type_Composite : public I_Unknown {};

namespace ksql {

class I_SqlConnection : public I_Unknown {};
class I_Server : public I_Unknown {};
/// Describes one client of a server.
class I_ClientInfo : public I_Unknown {};
/// Describes one database of a server.
class I_DatabaseInfo : public I_Unknown {};

/// Made from a `DataSourceDesc`.
class I_DataSource : public I_Unknown {};
class I_DataSourceCursor : public I_Unknown {};

class I_SqliteBLOB : public I_Unknown {};
class I_SqliteDatabase : public I_Unknown {};
class I_SqliteExtension : public I_Unknown {};
class I_SqliteStatement : public I_Unknown {};

class I_DuckDBDatabase : public I_Unknown {};
class I_DuckDBExtension : public I_Unknown {};
class I_DuckDBQueryResult : public I_Unknown {};
class I_DuckDBStatement : public I_Unknown {};

}  // namespace ksql
}  // namespace qmx
