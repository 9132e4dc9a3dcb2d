#include "hosts/engine/sqlite/Failures.h"

#include <string>

#include "QMX/publ/Base/xException.h"

namespace kestrimor::engine {

void Fail(std::string_view message) { throw qmx::ksql::xKSQLException(qmx::kErrSql, std::string(message)); }

void Refuse(std::string_view feature) {
    throw qmx::xFeatureError(qmx::kErrFeatureNotSupported, "This engine does not support " + std::string(feature));
}

}  // namespace kestrimor::engine
