#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "quor/core/handle/Any.h"
#include "quor/core/object/dependents.h"
#include "quor/core/support/member_table.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// In the two tables the undefined object marks a member as removed.
struct added_members {
    Any prototype;
    member_table<meta_method_untyped, Any> methods;
    member_table<meta_property_untyped, Any> properties;
    std::atomic<constant_table const*> constants{nullptr};  ///< See `object_value::set_constants`.
    std::vector<Any> kept;
    std::vector<weak_hold> earlier_owners;  ///< Of a container that several instances share.
};

/// What one object has been given at run time. Guarded by the object's lock. Most such objects have only a watcher.
struct dynamic_members {
    small_vector<Any, 2> watchers;
    dependents_ptr dependents;             ///< Made on first need.
    std::unique_ptr<added_members> added;  ///< Made on first need.
};

}  // namespace quor::internal
