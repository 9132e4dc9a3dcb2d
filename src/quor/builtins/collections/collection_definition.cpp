/*
 * Supplies checks and set-up steps for collection classes: which types may be keys, when a class
 * becomes runtime-only, and what a call of the class runs.
 */
#include "quor/builtins/collections/collection_definition.h"

#include <algorithm>

#include "quor/builtins/multimethods/Multimethod.h"

namespace quor::internal {

bool may_be_key_type(Type const& type) { return type.isTypeVariable() || type.conformsTo(I_Immutable::getClass()); }

void inherit_runtime_only(object_value_class& cls, std::span<Type const> contents) {
    Class_Generic const runtime_only = I_RuntimeOnly::getClass();
    // A single runtime-only type among the contents is enough; with no contents the class stays as
    // it was.
    if (std::ranges::any_of(contents, [&](Type const& type) { return type.conformsTo(runtime_only); }))
        cls.add_parent_unsafe(runtime_only);
}

void set_constructors(object_value_class& cls, I_Callable_Generic const& empty, I_Callable_Generic const& from_items) {
    // Both constructors go into one multimethod under the class's name, which picks between them
    // by the arguments.
    cls.set_factory(Multimethod<Any>(cls.name(), empty, from_items));
}

void describe_constructors(Option<I_Iterable_Generic> const&) {}

}  // namespace quor::internal
