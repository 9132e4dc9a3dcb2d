#pragma once

#include "QMX/publ/Base/xException.h"

namespace quor::kestrimor {

/// Throws a copy of `failure` that is also an Error: a host may catch either `qmx::xException` or `std::exception`.
/// Call it from the handler that has caught `failure`, which becomes the Error's cause.
[[noreturn]] void rethrow_as_error(qmx::xException const& failure);

/// Returns the result of `body`, and passes its engine exceptions to `rethrow_as_error`. Take the turn inside `body`,
/// so that it is over when the Error is made.
template <class Body>
auto throwing_errors(Body const& body) -> decltype(body()) {
    try {
        return body();
    } catch (qmx::xException const& failure) {
        rethrow_as_error(failure);
    }
}

}  // namespace quor::kestrimor
