#pragma once

#include "quor/core/text/String.h"

namespace quor {

/// A programming language in which values and types can be written.
class I_Language : public internal::handle<I_Language, Any> {
public:
    using handle::handle;

    Result<String> toCode(Any const& value) const;
    String nativeTypeName(Type const& type) const;

    static internal::native_class definition;
};

}  // namespace quor
