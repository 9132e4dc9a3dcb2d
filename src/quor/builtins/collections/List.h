#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_MutableSequence.h"

namespace quor {

/// The built-in mutable sequence.
class List_Generic : public internal::handle<List_Generic, I_MutableSequence_Generic, I_Cloneable> {
public:
    using handle::handle;

    /// A new list without an element type.
    List_Generic();
    explicit List_Generic(std::span<Any const> items);

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::list},
                                               .bit = internal::builtin_class::List};
    static internal::native_class definition;
};

template <class T>
class List : public internal::typed_handle<List<T>, List_Generic, T> {
public:
    using List::typed_handle::typed_handle;
};

}  // namespace quor
