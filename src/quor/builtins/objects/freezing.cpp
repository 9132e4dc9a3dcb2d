#include "quor/builtins/objects/freezing.h"

#include "quor/builtins/members/member_search.h"
#include "quor/core/type/type_makers.h"

namespace quor {

Type const& Frozen::getType() {
    static constinit internal::once<Type> cell;
    return cell.get("Frozen", [] {
        Type type = internal::make_predicate_type(closure<&Frozen::is_frozen>(), "Frozen"_string);
        type.get()->set_prototype(closure<&internal::freeze_impl>());
        return type;
    });
}

Any internal::freeze_impl(Any const& object) {
    for (prototype_walk walk(object, prototype_walk::unwrapping::none); walk; walk.go_to(unwrap_once(*walk))) {
        walk->get()->freeze();
        if (is_wrapped(*walk)) continue;
        if (auto const* hook = magic_method(*walk, Any::$__freeze__)) (void)(*hook)(*walk);
        break;
    }
    return object;
}

}  // namespace quor
