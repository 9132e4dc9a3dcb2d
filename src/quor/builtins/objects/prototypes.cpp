#include "quor/builtins/objects/prototypes.h"

#include "quor/builtins/members/member_search.h"

namespace quor {

using internal::object_kind;

Any prototype_of(Any const& object) {
    Any const subject = internal::unwrap(object);
    if (auto const* hook = internal::magic_method(subject, Any::$__prototype__)) return (*hook)(subject);
    return raw_prototype_of(subject);
}

Any raw_prototype_of(Any const& object) noexcept { return object ? object.get()->prototype() : Any(); }

void set_prototype_of(Any const& object, Any const& prototype) {
    Any const subject = internal::unwrap(object);
    if (auto const* hook = internal::magic_method(subject, Any::$__setPrototype__)) {
        (void)(*hook)(subject, prototype);
    } else {
        raw_set_prototype_of(subject, prototype);
    }
}

void raw_set_prototype_of(Any const& object, Any const& prototype) {
    if (object.is(object_kind::none) || object.get() == prototype.get()) return;
    object.get()->set_prototype(prototype.is(object_kind::none) ? Any() : prototype);
}

}  // namespace quor
