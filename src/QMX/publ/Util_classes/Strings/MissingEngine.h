#pragma once

namespace qmx {

/// Throws `std::logic_error`; not an `xException`, because those hold strings.
[[noreturn]] void ThrowMissingEngine();

/// What a hook for one of the engine's routines holds until the engine sets it.
template <class R, class... Args>
R MissingRoutine(Args...) {
    ThrowMissingEngine();
}

}  // namespace qmx
