#include "quor/core/text/NonEmpty.h"

#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/closure.h"
#include "quor/core/text/String.h"
#include "quor/core/type/type_makers.h"

namespace quor {
namespace {

template <class T>
bool is_non_empty(Any const& value) {
    return static_cast<bool>(NonEmpty<T>::cast(value));
}

}  // namespace

template <class T>
Type const& NonEmpty<T>::getType() {
    static constinit internal::once<Type> cell;
    return cell.get("NonEmpty", [] {
        return internal::make_predicate_type(closure<&is_non_empty<T>>(),
                                             "NonEmpty<{}>"_string.arg(T::definition.name()));
    });
}

template class NonEmpty<String>;
template class NonEmpty<ByteArray>;

}  // namespace quor
