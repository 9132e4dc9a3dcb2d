#pragma once

#include "quor/builtins/protocols/I_Sequence.h"

namespace quor {

/// A sequence that can be changed.
class I_MutableSequence_Generic : public internal::handle<I_MutableSequence_Generic, I_Sequence_Generic> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::list},
                                               .bit = internal::builtin_class::I_MutableSequence};
    static internal::native_class definition;
};

template <class T>
class I_MutableSequence : public internal::typed_handle<I_MutableSequence<T>, I_MutableSequence_Generic, T> {
public:
    using I_MutableSequence::typed_handle::typed_handle;
};

}  // namespace quor
