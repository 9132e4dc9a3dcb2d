#pragma once

#include "kestrimor_bindings/sets/RowSet.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"

namespace quor::kestrimor {

/// A selection that keeps its identifiers in an order, so that they can be read by position.
class RowSetArray : public internal::handle<RowSetArray, RowSet, I_Sequence<Integer>> {
public:
    using handle::handle;

    Result<Integer> at(int64_t index) const;
    Integer atOr(int64_t index, Integer const& def) const;

    /// A new set of the identifiers from `start` up to `stop`. It is empty when `start` lies before the first.
    RowSetArray sliced(int64_t start, Option<Integer> const& stop = {}) const;

    static internal::native_class definition;
};

}  // namespace quor::kestrimor
