#pragma once

#include "QMX/publ/Sets/I_RowSet.h"
#include "kestrimor_bindings/frame/engine_handle.h"
#include "kestrimor_bindings/frame/turn.h"
#include "quor/builtins/collections/mutable/I_MutableSet.h"
#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/core/support/single_threaded.h"

namespace quor::kestrimor {

/// A selection of records, by their identifiers.
class RowSet : public engine_handle<RowSet, qmx::I_RowSet, I_MutableSet<Integer>, I_Cloneable, I_RuntimeOnly> {
public:
    RowSet(internal::unchecked_t, Any value) noexcept : engine_handle(internal::unchecked, std::move(value)) {}

    /// A new instance: a `RowSetArray` for an array set. Null, and a row set around nothing, stand for a
    /// new, empty array set, so a selection of nothing never reaches the engine as a null one, which means every
    /// record.
    explicit RowSet(qmx::smart_ptr<qmx::I_RowSet> rows);

    qmx::smart_ptr<qmx::I_RowSet> getRowSetPtr() const { return pointer(); }
    in_turn<qmx::I_RowSet> inTurn() const { return in_turn(pointer()); }
    operator qmx::smart_ptr<qmx::I_RowSet const>() const { return pointer(); }
    /// An engine takes no turn, so it gets a copy once there are threads that could change the set meanwhile.
    qmx::smart_ptr<qmx::I_RowSet> forEngine() const {
        return internal::is_single_threaded() ? pointer() : clone().pointer();
    }

    RowSet clone() const { return RowSet(inTurn()->Clone(true)); }
    RowSet deepClone() const { return clone(); }

    static inline constinit engine_field<qmx::I_RowSet> const $_set{"_set"};
    static constexpr auto const& kField = $_set;
    static internal::native_class definition;
};

}  // namespace quor::kestrimor
