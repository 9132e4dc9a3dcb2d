#include "hosts/engine/sqlite/Failures.h"

#include <system_error>

#include "QMX/publ/Base/xException.h"

namespace kestrimor::engine {

void Fail(std::string_view message, int status) {
    constexpr unsigned kPrimaryPart = 0xFF;
    throw qmx::ksql::xKSQLException(qmx::kErrSql + (static_cast<unsigned>(status) & kPrimaryPart),
                                    std::string(message));
}

void FailBySystem(std::string const& attempt, int error, int status) {
    Fail(attempt + ": " + std::generic_category().message(error), status);
}

void Refuse(std::string_view feature) {
    throw qmx::xFeatureError(qmx::kErrFeatureNotSupported, "This engine does not support " + std::string(feature));
}

}  // namespace kestrimor::engine
