#pragma once

#include "tests/support/faults/fault.h"
#include "tests/support/runtime.h"

// Each test fails every allocation of one piece of work in turn. The work must give BadAlloc and change nothing, or do
// without that memory and be complete; and it must succeed when it is tried again.

namespace quor::test {

using faults::fault;
using faults::growth;

inline void for_each_allocation(std::function<void(fault&)> const& attempt, growth kept = growth::none) {
    faults::for_each_fault(faults::resource::memory, attempt, kept);
}

/// The result of `work`. If the fault makes it fail, calls `expect_unchanged` and gives the result of a second try.
inline Any outcome_of(
    fault& planned, std::function<Any()> const& work, std::function<void()> const& expect_unchanged = [] {}) {
    Any const result = planned.during([&] { return internal::catching(work); });
    if (!internal::is_error_result(result)) return result;
    EXPECT_EQ(error_of(result), error_of(BadAlloc()));
    EXPECT_TRUE(planned.has_struck());
    expect_unchanged();
    return work();
}

}  // namespace quor::test
