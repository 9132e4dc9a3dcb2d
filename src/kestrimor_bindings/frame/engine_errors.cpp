#include "kestrimor_bindings/frame/engine_errors.h"

#include "quor/core/error/Error.h"

namespace quor::kestrimor {
namespace {

template <class Exception>
struct engine_error : Exception, Error {
    explicit engine_error(Exception const& failure) : Exception(failure), Error(Error::fromCurrentException()) {}
};

/// Throws `failure` as an object of the first class in `Exceptions` that it belongs to; returns if there is none.
template <class... Exceptions>
void throw_as_one_of(qmx::xException const& failure) {
    auto const throw_if = [&]<class Exception>(Exception const* own) {
        if (own) throw engine_error<Exception>(*own);
    };
    (throw_if(dynamic_cast<Exceptions const*>(&failure)), ...);
}

}  // namespace

void rethrow_as_error(qmx::xException const& failure) {
    throw_as_one_of<qmx::ksql::xUserError, qmx::ksql::xKSQLException, qmx::xInternalError, qmx::xFeatureError,
                    qmx::xTypeError, qmx::xValueError, qmx::xOSFileError, qmx::xAspectError, qmx::xCompressorError,
                    qmx::xPictureError, qmx::xExternalError>(failure);
    throw engine_error<qmx::xException>(failure);
}

}  // namespace quor::kestrimor
