#include "quor/builtins/members/member_search.h"

#include "quor/core/class/Generic.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/object/object_value_weak_ref.h"

namespace quor::internal {

Any unwrap_once(Any const& wrapped) {
    auto const* reference = wrapped.object_if<object_value_weak_ref>();
    return reference ? reference->resolve() : result_unwrap_lazy(wrapped);
}

Any lookup_class::class_of_builtin(Any const& value) {
    auto const* cls = value.object_if<object_value_class>();
    if (!cls) return raw_class_of(value);
    return (cls->parameter_count() != 0 ? Generic_Generic::definition : Class_Generic::definition).get();
}

String class_name_of(Any const& value) { return class_object(class_of(value)).name(); }

}  // namespace quor::internal
