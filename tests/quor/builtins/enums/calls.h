#pragma once

#include "quor/builtins/iteration/collect_vector.h"
#include "tests/support/runtime.h"

namespace quor::test {

/// Calls an independent method that the class gives its values.
inline Any call_static(Class_Generic const& cls, char const* method, Any const& argument) {
    return cls.definedMethod(method).unwrap()(argument);
}

template <class T>
std::vector<T> items_of(Any const& sequence) {
    return internal::collect_vector<T>(sequence.as<I_Iterable<T>>().unwrap());
}

inline bool is_same_object(Any const& a, Any const& b) { return a && a.get() == b.get(); }

}  // namespace quor::test
