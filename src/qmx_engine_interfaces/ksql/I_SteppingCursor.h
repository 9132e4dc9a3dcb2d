#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx::ksql {

/// A forward-only cursor of an outside data source. It starts before its first row; columns count from 0.
class I_SteppingCursor : public I_Unknown {
public:
    virtual unsigned int get_ColumnCount() const = 0;
    virtual String const& get_ColumnName(unsigned int column) const = 0;
    /// Moves to the next row; false past the last one.
    virtual bool Step() = 0;
    virtual smart_ptr<I_Value> get_ColumnValue(unsigned int column) = 0;
};

class I_SqliteCursor : public I_SteppingCursor {};
class I_DuckDBCursor : public I_SteppingCursor {};

}  // namespace qmx::ksql
