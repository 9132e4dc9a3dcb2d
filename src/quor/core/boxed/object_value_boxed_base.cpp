#include "quor/core/boxed/object_value_boxed_base.h"

#include "quor/builtins/iteration/Generator.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/callable/closure.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

Option<Type> object_value_boxed_base::elements_type() const { return {}; }
I_Iterator_Generic object_value_boxed_base::iter() const { return empty_iterator(); }
Result<Any> object_value_boxed_base::at(int64_t, Any const*) const { return {}; }
Any object_value_boxed_base::get(Any const&, Any const& fallback) const { return fallback; }
I_Sequence_Generic object_value_boxed_base::keys() const { return make_list(Any::getType(), {}); }
I_Sequence_Generic object_value_boxed_base::values() const { return make_list(Any::getType(), {}); }

Result<None> object_value_boxed_base::clear() { return Error::notSupported(); }
Result<None> object_value_boxed_base::sequence_append(Any const&) { return Error::notSupported(); }
Result<None> object_value_boxed_base::sequence_insert(int64_t, Any const&) { return Error::notSupported(); }
Result<None> object_value_boxed_base::sequence_set(int64_t, Any const&) { return Error::notSupported(); }
Result<Any> object_value_boxed_base::sequence_pop(int64_t) { return Error::notSupported(); }
Result<None> object_value_boxed_base::sequence_remove_at(int64_t, int64_t) { return Error::notSupported(); }
Result<Boolean> object_value_boxed_base::sequence_remove_one(Any const&) { return Error::notSupported(); }
Result<None> object_value_boxed_base::map_set(Any const&, Any const&) { return Error::notSupported(); }
Result<Any> object_value_boxed_base::map_remove(Any const&) { return Error::notSupported(); }
Result<Boolean> object_value_boxed_base::set_insert(Any const&) { return Error::notSupported(); }
Result<Boolean> object_value_boxed_base::set_remove(Any const&) { return Error::notSupported(); }

I_Iterator_Generic object_value_boxed_base::make_generator(Type const& element, I_Callable<Any> const& next) {
    return Generator_Generic::createInstance(element, next);
}

I_Sequence_Generic object_value_boxed_base::make_list(Type const& element, value_vector&& items) {
    return as_handle<I_Sequence_Generic>(object_value_list::create(std::move(items), element));
}

int object_value_boxed_base::compare_addresses(object_value_boxed_base const* other) const noexcept {
    return compare_identities(*borrowed<Any>(this), *borrowed<Any>(other));
}

Error error_types_mismatch() { return Error("Types mismatch."_string); }

Error error_not_copyable() { return Error("The object is non-copyable."_string); }

I_Iterator_Generic empty_iterator() {
    static constinit once<I_Iterator_Generic> cell;
    return cell.get("empty_iterator", [] {
        return object_value_boxed_base::make_generator(Any::getType(),
                                                       closure([]() -> Any { return StopIteration(); }));
    });
}

}  // namespace quor::internal
