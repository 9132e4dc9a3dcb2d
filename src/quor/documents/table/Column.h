#pragma once

#include "quor/builtins/protocols/I_HasName.h"
#include "quor/core/type/Type.h"

namespace quor {

/// The name and the type of a table's column. Nothing checks the values that are stored. A C++ loop over those of one
/// column converts each to its type, or throws an Error.
///
/// Where a Column is expected, a name, a Type, or a sequence of a name and a Type will do.
class Column : public internal::handle<Column, I_HasName> {
public:
    using handle::handle;

    explicit Column(String const& name, Type const& type = Any::getType());

    /// `Any` when the property cannot be read.
    Type type() const;
    /// A frozen column ignores it.
    void setType(Type const& type) const;

    static inline constinit meta_property<Type> const $$type{"type"};
    static inline constinit meta_field_fixed<String, 0> const $_name{"_name"};
    static inline constinit meta_field_fixed<Type, 1> const $_type{"_type"};

    static internal::native_class definition;
};

}  // namespace quor
