#pragma once

#include <cstdint>
#include <initializer_list>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// The hash by which maps and sets find a key. Values that compare equal have the same, except that an instance only
/// shares it with others if its class sees to that. It differs from run to run.
uint64_t key_hash(Any const& key);

/// The hash of an instance that compares by these fields.
uint64_t hash_fields(Any const& self, std::initializer_list<fixed_field_key const*> fields);

}  // namespace quor::internal
