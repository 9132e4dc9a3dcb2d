/*
 * Reads and builds the argument packs of variadic functions. A pack is an `object_value_tuple`
 * marked as an ellipsis, which also records its element type; `pack_ellipsis` makes it and the
 * `Ellipsis_Generic` methods look into it.
 */
#include "quor/builtins/collections/Ellipsis.h"

#include "quor/core/container/object_value_tuple.h"
#include "quor/core/error/Error.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/coerce.h"

namespace quor {

using namespace internal;

argument_span Ellipsis_Generic::items() const noexcept {
    auto const* tuple = object_if<object_value_tuple>();
    return tuple ? tuple->items_unsafe() : argument_span();
}

bool Ellipsis_Generic::is_ellipsis(Any const& value) noexcept {
    auto const* tuple = value.object_if<object_value_tuple>();
    return tuple && tuple->is_ellipsis();
}

Ellipsis_Generic Ellipsis_Generic::cast(Any const& value) {
    for (prototype_walk walk(value); walk->is(object_kind::tuple); walk.next())
        if (is_ellipsis(*walk)) return as_handle<Ellipsis_Generic>(*walk);
    // No pack was found along the prototypes: the empty handle then reads as zero items.
    return empty_handle<Ellipsis_Generic>();
}

bool Ellipsis_Generic::castInstance(Ellipsis_Generic const& pack, Type const& element) {
    return pack.object<object_value_tuple>().elements_type() == element;
}

Any internal::pack_ellipsis(Type const& element, argument_span items) {
    // Coercion replaces items in this copy only, so the caller's arguments stay as they were.
    value_vector packed(items);
    if (!element.isAny()) {
        for (Any& item : packed) {
            if (element.matches(item)) continue;
            item = coerce(item, element).evaluate();
            // If the second of three items fails, its Error is returned and the third is not
            // tried.
            if (is_error_result(item)) return item;
        }
    }
    return object_value_tuple::create_ellipsis(std::move(packed), element);
}

}  // namespace quor
