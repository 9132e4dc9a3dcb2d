#pragma once

#include "quor/builtins/protocols/I_Sequence.h"

namespace quor {

/// A sequence of fixed length with a type for each position.
class I_Tuple_Generic : public internal::handle<I_Tuple_Generic, I_Sequence_Generic> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::tuple},
                                               .bit = internal::builtin_class::I_Tuple};
    static internal::native_class definition;
};

template <class... Ts>
class I_Tuple : public internal::typed_handle<I_Tuple<Ts...>, I_Tuple_Generic, Ts...> {
public:
    using I_Tuple::typed_handle::typed_handle;
};

}  // namespace quor
