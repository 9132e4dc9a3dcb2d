#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// An object that carries named values about itself.
class I_HasAnnotations : public internal::handle<I_HasAnnotations, Any> {
public:
    using handle::handle;

    static internal::native_class definition;
};

}  // namespace quor
