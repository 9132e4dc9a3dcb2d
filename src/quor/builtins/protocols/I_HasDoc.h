#pragma once

#include "quor/core/text/String.h"

namespace quor {

/// An object with documentation.
class I_HasDoc : public internal::handle<I_HasDoc, Any> {
public:
    using handle::handle;

    String doc() const;

    static internal::native_class definition;
};

}  // namespace quor
