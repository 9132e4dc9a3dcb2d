#pragma once

#include <new>

#include "quor/core/error/Error.h"

namespace quor::internal {

/// Passes a result on, but throws `std::bad_alloc` for BadAlloc. It belongs wherever an Error is taken for "no" and
/// the work goes on: a lack of memory says nothing about the question, and must not be remembered as its answer.
template <class Outcome>
Outcome unless_out_of_memory(Outcome result) {
    if (is_error_result(result) && BadAlloc::is_the_instance(result)) throw std::bad_alloc();
    return result;
}

}  // namespace quor::internal
