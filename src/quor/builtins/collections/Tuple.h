#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_Tuple.h"

namespace quor {

/// The built-in sequence of fixed length.
class Tuple_Generic : public internal::handle<Tuple_Generic, I_Tuple_Generic, I_Cloneable> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::tuple}};
    static internal::native_class definition;
};

template <class... Ts>
class Tuple : public internal::typed_handle<Tuple<Ts...>, Tuple_Generic, Ts...> {
public:
    using Tuple::typed_handle::typed_handle;
};

}  // namespace quor
