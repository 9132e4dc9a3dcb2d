#include "quor/core/object/object_value_external.h"

#include "quor/core/callable/I_Callable.h"
#include "quor/core/object/object_value_weak_ref.h"

namespace quor::internal {
namespace {

constinit meta_method<Any> const $loadObject{"loadObject"};
constinit meta_method<Any> const $loadedObject{"loadedObject"};

}  // namespace

Any object_value_external::load() const { return ask_owner($loadObject); }

Any object_value_external::loaded() const { return ask_owner($loadedObject); }

Any object_value_external::ask_owner(method_key const& method) const {
    Any const owner = owner_.resolve();
    I_Callable_Generic const* cached = method.slot_for(owner);
    if (!cached) return method.call_by_name(owner, borrowed_arguments(Any(key_)), nullptr);
    Any value = (*cached)(owner, key_);
    if (!weak_ || is_error_result(value)) return value;
    return object_value_weak_ref::create(value);
}

}  // namespace quor::internal
