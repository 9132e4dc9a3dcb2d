#pragma once

#include "quor/core/type/Type.h"

namespace quor {

/// One value, as a part of a Type.
class TypeValue : public internal::handle<TypeValue, Any> {
public:
    using handle::handle;
    explicit TypeValue(Any value);

    Any value() const { return $_value.raw(*this); }

    static inline constinit meta_field_fixed<Any, 0> const $_value{"_value"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::TypeValue};
    static internal::native_class definition;
};

/// Names the Type that matches exactly one number or boolean.
template <auto Value>
struct Literal {
    static Type const& getType() {
        static constinit internal::once<Type> cell;
        return cell.get("Literal", [] { return Type(TypeValue(Any(Value))); });
    }
};

}  // namespace quor
