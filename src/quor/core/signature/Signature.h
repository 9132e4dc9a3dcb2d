#pragma once

#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/text/String.h"

namespace quor {

/// The parameters and the result type of a callable.
class Signature : public internal::handle<Signature, I_Immutable, I_Cloneable, I_RuntimeOnly> {
public:
    using handle::handle;

    String toString() const;

    static internal::native_class definition;
};

}  // namespace quor
