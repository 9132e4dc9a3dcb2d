#pragma once

#include "QMX/publ/Sql/Results/QueryResult.h"
#include "kestrimor_bindings/frame/engine_handle.h"

namespace quor::kestrimor {

/// The outcome of one SQL command, which scripts can only read.
class QueryResult : public engine_handle<QueryResult, qmx::ksql::QueryResult, I_RuntimeOnly> {
public:
    using engine_handle::engine_handle;

    qmx::smart_ptr<qmx::ksql::QueryResult> getQueryResultPtr() const { return pointer(); }

    static inline constinit engine_field<qmx::ksql::QueryResult> const $_qr{"_qr"};
    static constexpr auto const& kField = $_qr;
    static internal::native_class definition;
};

}  // namespace quor::kestrimor
