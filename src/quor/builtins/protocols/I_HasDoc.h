#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// An object with documentation.
class I_HasDoc : public internal::handle<I_HasDoc, Any> {
public:
    using handle::handle;

    static internal::native_class definition;
};

}  // namespace quor
