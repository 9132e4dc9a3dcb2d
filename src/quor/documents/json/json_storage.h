#pragma once

#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_list.h"
#include "quor/documents/json/JsonDocument.h"

// The list beneath a JsonArray and the map beneath a JsonObject.

namespace quor::internal {

/// A new array of items that are JSON values. It is much cheaper than a call of the class.
JsonArray new_json_array(value_vector items);

/// A new object over a map that `new_json_members` has made.
JsonObject new_json_object(object_value_hash_map::pointer members);
object_value_hash_map::pointer new_json_members(size_t capacity = 0);

/// Empty for an object that was never initialised.
object_value_hash_map::pointer raw_json_members(JsonObject const& object);

// Snapshots of the first items and members. They throw the Error of a value that cannot be loaded.
value_vector json_items(JsonArray const& array, size_t limit = INT64_MAX);
value_pairs json_members(JsonObject const& object, size_t limit = INT64_MAX);

/// "An invalid object.", for a container without storage.
Error error_no_json_storage();

/// New arrays and objects at every level; all else is shared. Throws for a cycle and for too deep a nesting.
Any copy_json_tree(Any const& value);

}  // namespace quor::internal
