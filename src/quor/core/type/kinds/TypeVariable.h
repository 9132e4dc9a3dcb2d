#pragma once

#include "quor/builtins/protocols/I_HasName.h"
#include "quor/core/text/String.h"

namespace quor {

/// Names a type that is fixed later, such as the parameter of a generic. In a type text it is written "@T".
class TypeVariable : public internal::handle<TypeVariable, I_HasName> {
public:
    using handle::handle;

    /// The name has no "@".
    explicit TypeVariable(String name);

    String name() const { return $_name.raw(*this).asOr<String>(); }

    static inline constinit meta_field_fixed<String, 0> const $_name{"_name"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::TypeVariable};
    static internal::native_class definition;
};

}  // namespace quor
