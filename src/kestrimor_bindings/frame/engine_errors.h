#pragma once

#include "QMX/publ/Base/xException.h"
#include "quor/core/error/Error.h"

namespace quor::kestrimor {

/// The result of `body`. An engine exception is thrown as an Error, which has it as its cause: a host that catches
/// `std::exception` would miss it otherwise. Take the turn inside `body`, so that it is over when the Error is made.
template <class Body>
auto throwing_errors(Body const& body) -> decltype(body()) {
    try {
        return body();
    } catch (qmx::xException const&) {
        throw Error::fromCurrentException();
    }
}

}  // namespace quor::kestrimor
