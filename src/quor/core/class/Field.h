#pragma once

#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"

namespace quor {

/// Describes a field of a class.
class Field : public internal::handle<Field, I_HasAnnotations, I_HasDoc, I_RuntimeOnly> {
public:
    using handle::handle;

    static internal::native_class definition;
};

}  // namespace quor
