#pragma once

#include "quor/builtins/enums/enumeration.h"
#include "quor/builtins/lazy/object_value_computed.h"

namespace quor::details {

inline constexpr internal::enum_declaration kPolicy{
    .name = "Policy",
    .constants = "CACHED, DEFERRED, EAGER, LAZY",
    .doc = "Controls when and how often the underlying function is invoked."};

/// The policies of lazy values, which scripts reach as `Computed.Policy`.
class Policy : public internal::enumeration<Policy, kPolicy> {
public:
    using Value = internal::lazy_policy;
    using enumeration::enumeration;
};

}  // namespace quor::details
