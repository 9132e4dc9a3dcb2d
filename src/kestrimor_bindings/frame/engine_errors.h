#pragma once

#include "QMX/publ/Base/xException.h"

namespace quor::kestrimor {

/// Throws the engine exception that is being handled on, as an object of its own class and an Error at once: a host may
/// catch `qmx::xException` or `std::exception`. The Error has the exception as its cause.
[[noreturn]] void rethrow_as_error(qmx::xException const& failure);

/// The result of `body`, with its engine exceptions thrown on so. Take the turn inside `body`, so that it is over when
/// the Error is made.
template <class Body>
auto throwing_errors(Body const& body) -> decltype(body()) {
    try {
        return body();
    } catch (qmx::xException const& failure) {
        rethrow_as_error(failure);
    }
}

}  // namespace quor::kestrimor
