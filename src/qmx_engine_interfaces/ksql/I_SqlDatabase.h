#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx::ksql {

/// The SQL side of a database. `bindings` holds the parameters' values in order and may be null.
class I_SqlDatabase : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_SqlDatabase;

    virtual smart_ptr<I_SqlStatement> createStatement(String const& query) = 0;

    /// Runs a command that gives records.
    virtual smart_ptr<I_Cursor> sqlSelect(String const& query, ECursorLocation location, ELockType lockType,
                                          ECursorDirection direction, smart_ptr<ArrayOfValues> bindings) = 0;
    /// Runs any other command and returns the number of affected records.
    virtual unsigned int sqlExecute(String const& query, smart_ptr<ArrayOfValues> bindings) = 0;
    /// Runs a command of either kind.
    virtual smart_ptr<QueryResult> sqlQuery(String const& query, ECursorLocation location, ELockType lockType,
                                            ECursorDirection direction, smart_ptr<ArrayOfValues> bindings) = 0;

    /// The number of open cursors.
    virtual unsigned int cursorCount() const = 0;
    /// An open cursor, counted from 1 and borrowed; null for any other position.
    virtual I_Cursor* cursor(unsigned int position) const = 0;

    /// The database whose SQL side this is.
    virtual smart_ptr<I_Database> get_BaseDatabase() = 0;
};

}  // namespace qmx::ksql
