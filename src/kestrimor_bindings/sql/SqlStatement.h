#pragma once

#include "kestrimor_bindings/frame/engine_handle.h"
#include "qmx_engine_interfaces/ksql/I_SqlStatement.h"

namespace quor::kestrimor {

/// A prepared SQL statement. The values bound to it live in the engine.
class SqlStatement : public engine_handle<SqlStatement, qmx::ksql::I_SqlStatement, I_RuntimeOnly> {
public:
    using engine_handle::engine_handle;

    qmx::smart_ptr<qmx::ksql::I_SqlStatement> getSqlStatementPtr() const { return pointer(); }

    static inline constinit engine_field<qmx::ksql::I_SqlStatement> const $_stmt{"_stmt"};
    static constexpr auto const& kField = $_stmt;
    static internal::native_class definition;
};

}  // namespace quor::kestrimor
