#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// A reference that does not keep its target alive.
class WeakRef_Generic : public internal::handle<WeakRef_Generic, Any> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::weak_ref}};
    static internal::native_class definition;
};

template <class T>
class WeakRef : public internal::typed_handle<WeakRef<T>, WeakRef_Generic, T> {
public:
    using WeakRef::typed_handle::typed_handle;
};

}  // namespace quor
