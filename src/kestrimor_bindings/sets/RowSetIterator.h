#pragma once

#include "QMX/publ/Sets/I_RowSet.h"
#include "kestrimor_bindings/frame/engine_handle.h"
#include "quor/builtins/iteration/I_Iterator.h"

namespace quor::kestrimor {

/// Walks the identifiers that a selection had when the walk began, reading one ahead.
class RowSetIterator : public engine_handle<RowSetIterator, qmx::I_SetIterator, I_Iterator<Integer>> {
public:
    RowSetIterator(internal::unchecked_t, Any value) noexcept : engine_handle(internal::unchecked, std::move(value)) {}
    explicit RowSetIterator(qmx::I_RowSet const& rows);

    /// The next identifier, or `StopIteration`.
    Any next() const;

    static inline constinit engine_field<qmx::I_SetIterator> const $_iter{"_iter"};
    static inline constinit meta_field_fixed<Any, 1> const $_next{"_next"};
    static constexpr auto const& kField = $_iter;
    static internal::native_class definition;
};

}  // namespace quor::kestrimor
