#pragma once

#include <cstdint>
#include <vector>

#include "QMX/publ/Sets/I_RowSet.h"
#include "hosts/engine/sqlite/Cell.h"

namespace kestrimor::engine {

/// A bit set for identifiers up to `largest`, holding the first cell of each row. Refuses a rowid that
/// is no record identifier.
qmx::smart_ptr<qmx::I_RowSet> SelectionOf(std::vector<Row> const& rowids, std::int64_t largest);

/// A bit set of 1 to `count`.
qmx::smart_ptr<qmx::I_RowSet> SelectionOfFirst(unsigned count);

/// A selection as the value of one parameter, and the subquery that gives its rowids back.
std::string RowidList(qmx::I_RowSet const& selection);
inline constexpr char kRowidsOfList[] = "(SELECT value FROM json_each(?))";

}  // namespace kestrimor::engine
