#include "quor/core/callable/callable_classes.h"

#include "quor/core/type/type_makers.h"

namespace quor::internal {

Type make_callable_type(Class_Generic const& cls, Type const& result, cast_rule rule) {
    auto const predicate = closure([result, rule](Any const& value) {
        auto const callable = as_handle<I_Callable_Generic>(cast_by_rule(value, rule));
        return callable && I_Callable_Generic::castInstance(callable, result);
    });
    return make_class_type(cls, predicate, Type::conformancePredicate(cls));
}

Type make_callable_object_type(Class_Generic const& cls, Type const& result, cast_rule rule) {
    rule.walks_prototypes = false;
    return make_callable_type(cls, result, rule);
}

}  // namespace quor::internal
