/*
 * Defines the shared weak reference without a target, built at compile time and never counted.
 */
#include "quor/core/object/object_value_weak_ref.h"

#include "quor/core/support/immortal.h"

namespace quor::internal {
namespace {

constinit immortal<object_value_weak_ref> g_empty{lifetime::static_};

}  // namespace

constinit object_value* const g_value_weak_ref_empty = &g_empty.value;

}  // namespace quor::internal
