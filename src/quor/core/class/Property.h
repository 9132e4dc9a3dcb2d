#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/text/String.h"

namespace quor {

/// Describes a property: its getter, its setter and its documentation.
class Property : public internal::handle<Property, I_Cloneable, I_HasAnnotations, I_HasDoc, I_RuntimeOnly> {
public:
    using handle::handle;
    Property(I_Callable_Generic getter, String doc);
    Property(I_Callable_Generic getter, I_Callable_Generic setter, String doc);

    /// What the getter gives for `object`.
    Any getValue(Any const& object) const;

    static internal::native_class definition;
};

}  // namespace quor
