#pragma once

#include <gmock/gmock.h>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/objects/prototypes.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/type/Type.h"
#include "tests/support/recorder.h"

namespace quor::test {

using internal::as_handle;
using internal::class_builder;
using internal::make_constant_callable;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

// Doesn't keep the target alive; the caller must hold it for as long as the reference is to
// resolve.
inline Any weak(Any const& target) { return internal::object_value_weak_ref::create(target); }

inline Any lazy(Any const& result) {
    return Computed_Generic::createInstance(Computed_Generic::Policy::LAZY, closure([result] { return result; }));
}

/// An instance of a new class "Sample", which `define` declares.
template <class Define>
Any instance_of(Define const& define) {
    class_builder c("Sample");
    define(c);
    return c.unwrap()().unwrap();
}

/// Makes two objects each other's prototype for a scope.
class prototype_ring {
public:
    prototype_ring(Any const& a, Any const& b) : first_(a) {
        set_prototype_of(a, b);
        set_prototype_of(b, a);
    }
    // Clearing one link is enough to open the ring; `b` keeps `a` as its prototype afterwards.
    ~prototype_ring() { set_prototype_of(first_, Any()); }

private:
    Any const first_;
};

}  // namespace quor::test
