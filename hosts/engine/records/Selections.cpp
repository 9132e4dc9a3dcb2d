#include "hosts/engine/records/Selections.h"

#include <algorithm>
#include <climits>

#include "QMX/publ/Sets/BitSet.h"
#include "QMX/publ/Sets/RowSet.h"
#include "hosts/engine/database/Database.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {

using namespace qmx;

smart_ptr<I_RowSet> SelectionOf(std::vector<Row> const& rowids, std::int64_t largest) {
    if (largest > UINT_MAX || std::ranges::any_of(rowids, [](Row const& row) { return !HasRecID(IntegerOf(row[0])); }))
        Refuse("selections of records whose rowid lies outside 1 to 4294967295");
    auto const set = make_smart<BitSet>(static_cast<unsigned>(largest));
    for (Row const& row : rowids) set->Append(RecIDOf(IntegerOf(row[0])));
    return MakeNewRowSet(set);
}

smart_ptr<I_RowSet> SelectionOfFirst(unsigned count) {
    auto const set = make_smart<BitSet>(count);
    if (count > 0) set->SetItemsInRange(1, count);
    return MakeNewRowSet(set);
}

std::string RowidList(I_RowSet const& selection) {
    std::vector<unsigned> ids;
    smart_ptr<I_SetIterator> const iterator = selection.MakeNewIterator();
    for (bool more = iterator && iterator->First(); more; more = iterator->Next()) {
        // 0 stands for no record, though a rowid can be 0.
        if (**iterator != 0) ids.push_back(**iterator);
    }
    return '[' + Joined(ids, ",", [](unsigned id) { return std::to_string(id); }) + ']';
}

}  // namespace kestrimor::engine
