#pragma once

#include "quor/builtins/scalars/Integer.h"

namespace quor {

/// How prominent a member is in documentation.
class Importance : public internal::handle<Importance, Integer> {
public:
    using handle::handle;

    static Importance cast(Any const& value);
    static internal::native_class definition;
};

}  // namespace quor
