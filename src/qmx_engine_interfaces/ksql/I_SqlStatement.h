#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx::ksql {

/// A prepared SQL statement with rows of parameter values, which stay bound until `init`. A value that is bound may be
/// changed afterwards, so the statement keeps a copy.
class I_SqlStatement : public I_Unknown {
public:
    virtual String const& query() const = 0;
    virtual smart_ptr<I_SqlDatabase> database() const = 0;

    // One parameter of the last row

    virtual void bindNull(unsigned int index) = 0;
    virtual void bindBool(unsigned int index, bool value) = 0;
    virtual void bindInt(unsigned int index, long long value) = 0;
    virtual void bindDouble(unsigned int index, double value) = 0;
    virtual void bindString(unsigned int index, String const& value) = 0;
    /// The bytes are borrowed for the call.
    virtual void bindBinary(unsigned int index, void const* data, unsigned int length) = 0;
    virtual void bindValue(unsigned int index, smart_ptr<I_Value> value) = 0;

    // Rows

    /// Forgets all bound values.
    virtual void init() = 0;
    /// Starts another row.
    virtual void addBindRow() = 0;
    /// Binds the whole of the last row.
    virtual void bind(smart_ptr<ArrayOfValues> values) = 0;

    // Running; see the operations of the same names in `I_SqlDatabase`.

    virtual smart_ptr<I_Cursor> sqlSelect(ECursorLocation location, ELockType lockType, ECursorDirection direction) = 0;
    virtual unsigned int sqlExecute() = 0;
    virtual smart_ptr<QueryResult> sqlQuery(ECursorLocation location, ELockType lockType,
                                            ECursorDirection direction) = 0;
    /// `options` are those of the `QueryResult` to be made.
    virtual smart_ptr<QueryResult> sqlQueryEx(unsigned short options, ECursorLocation location, ELockType lockType,
                                              ECursorDirection direction) = 0;
};

}  // namespace qmx::ksql
