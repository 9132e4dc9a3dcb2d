#pragma once

#include <vector>

#include "quor/core/handle/Any.h"
#include "quor/core/support/member_table.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// What one object has been given at run time. Guarded by the object's lock.
/// In the two tables the undefined object marks a member as removed.
struct dynamic_members {
    Any prototype;
    member_table<meta_method_untyped, Any> methods;
    member_table<meta_property_untyped, Any> properties;
    value_vector watchers;
    std::vector<Any> kept;
};

}  // namespace quor::internal
