#pragma once

#include <string>

#include "quor/core/type/kinds/TypeValue.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "tests/support/runtime.h"

namespace quor::test {

/// The Type of a text. Throws the reader's Error.
inline Type type(char const* text) { return Type::parse(text).unwrap(); }

inline Type literal(Any value) { return Type(TypeValue(std::move(value))); }

/// The name of the Type that a value is; else what it is instead.
inline std::string type_name(Any const& value) {
    Type const type = Type::cast(value);
    return type ? type.name().c_str() : error_of(value);
}

}  // namespace quor::test
