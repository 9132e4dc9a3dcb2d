#pragma once

#include "quor/core/text/String.h"

namespace quor::internal {

/// How the parts that are classes or Types are called.
struct part_naming {
    String (*of_class)(object_value_class const& cls);
    String (*of_type)(Type const& type);
};

/// The Type's parts in their order, joined by its operator: "A & ( B | C )".
String join_parts(Type const& type, part_naming const& naming);

}  // namespace quor::internal
