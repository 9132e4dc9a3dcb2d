#pragma once

#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"

// The bodies of the conversion hooks that the document classes share.

namespace quor::internal {

/// The `__tryConvertTo__` of a class that converts to its text and to nothing else.
template <class Self>
Any convert_to_text(Self const& self, Class_Generic const& target) {
    return target == String::getClass() ? Any(self.toString()) : UnsupportedConversion();
}

/// The `__tryFrom__` of a class with a native `tryFrom`.
template <class Self>
auto try_from_hook(Any const& value, Option<Class_Generic> const& /*target*/) {
    return Self::tryFrom(value);
}

}  // namespace quor::internal
