#pragma once

#include "quor/builtins/lazy/Computed.h"
#include "quor/capi/boundary.h"
#include "tests/support/runtime.h"

namespace quor::test {

/// Lends a value to a C function.
inline Quor_Object* lent(Any const& value) { return capi::handle_of(value.get()); }

/// Takes over a new reference.
inline Any owned(Quor_Object* handle) { return Any::adopt(capi::object_of(handle)); }

/// Empties the slot and gives the message that it held.
inline std::string take_error() {
    Any const error = owned(Quor_Error_Occurred_Take());
    return error ? error_of(error) : "none";
}

/// Leaves the Error "stale" in the slot.
inline void leave_stale_error() { Quor_Boolean_Value(lent(Error("stale"))); }

template <class Function>
Computed_Generic lazy(Function function, Computed_Generic::Policy policy = Computed_Generic::Policy::LAZY) {
    return Computed_Generic::createInstance(policy, closure(function));
}

class CInterface : public testing::Test {
    void TearDown() override { EXPECT_EQ(take_error(), "none"); }
};

}  // namespace quor::test
