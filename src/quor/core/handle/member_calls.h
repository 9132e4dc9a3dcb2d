#pragma once

#include "quor/core/handle/Union.h"
#include "quor/core/handle/arguments.h"

namespace quor {
namespace internal {

/// The class to which a method's declared result must conform for it to count as a `meta_method<T>`.
template <class T>
constexpr native_class* required_result_class() noexcept {
    if constexpr (requires { T::definition; }) {
        return &T::definition;
    } else {
        return nullptr;
    }
}

}  // namespace internal

template <class T>
template <class... Args>
Result<T> meta_method<T>::operator()(Any const& self, Args&&... arguments) const {
    return Result<T>::from(call_by_name(self, internal::borrowed_arguments(static_cast<Any const&>(arguments)...),
                                        internal::required_result_class<T>()));
}

template <class T>
template <class... Args>
Result<T> meta_method<T>::dispatch(Any const& self, Args&&... arguments) const {
    return Result<T>::from(call_by_slot(self, internal::borrowed_arguments(static_cast<Any const&>(arguments)...),
                                        internal::required_result_class<T>()));
}

template <class T>
Result<T> meta_property<T>::operator()(Any const& self) const {
    return Result<T>::from(self.propertyValue(*this));
}

template <class T>
Result<T> meta_property<T>::dispatch(Any const& self) const {
    return Result<T>::from(read_by_slot(self));
}

template <class T, uint32_t N>
T meta_field_fixed<T, N>::load(Any const& self) const {
    return T::cast(raw(self));
}

}  // namespace quor
