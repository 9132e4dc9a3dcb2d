#pragma once

#include "QMX/publ/Base/xException.h"
#include "kestrimor_bindings/frame/String.h"
#include "quor/core/error/Error.h"

namespace quor::kestrimor {

/// An `Error` whose message is the text of an engine exception.
class xException : public Error {
public:
    explicit xException(qmx::xException const& exception) : Error(String(exception.get_ErrorString())) {}
};

/// The result of `body`, or an `xException` for the engine exception that it throws. Other exceptions pass.
template <class Body>
auto with_engine_text(Body const& body) -> decltype(body()) {
    try {
        return body();
    } catch (qmx::xException const& exception) {
        return internal::catching([&]() -> Error { return xException(exception); });
    }
}

/// The result of `body`, or `fallback` in place of any failure but a lack of memory.
template <class Body>
Any result_or(Any const& fallback, Body const& body) noexcept {
    try {
        return body();
    } catch (std::bad_alloc const&) {
        return BadAlloc();
    } catch (...) {
        return fallback;
    }
}

}  // namespace quor::kestrimor
