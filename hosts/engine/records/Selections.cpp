#include "hosts/engine/records/Selections.h"

#include <algorithm>
#include <climits>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/BitSet.h"
#include "QMX/publ/Sets/RowSet.h"
#include "hosts/engine/database/Database.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

/// In ascending order and without repeats, which a query may give.
smart_ptr<ArraySet> ArraySetOf(std::vector<Row> const& rowids) {
    auto const set = make_smart<ArraySet>(rowids.size());
    for (Row const& row : rowids) set->Append(RecIDOf(IntegerOf(row[0])));
    set->Sort();
    auto const repeats = std::ranges::unique(*set);
    set->RemoveAt(repeats.begin() - set->begin() + 1, repeats.size());
    return set;
}

}  // namespace

smart_ptr<I_RowSet> SelectionOf(std::vector<Row> const& rowids, std::int64_t largest, bool asBitSet) {
    if (largest > UINT_MAX || std::ranges::any_of(rowids, [](Row const& row) { return !RecIDOf(IntegerOf(row[0])); }))
        Refuse("selections of records whose rowid lies outside 1 to 4294967295");
    // A bit set that is both large and larger than a list of the identifiers isn't worth its zeros.
    constexpr std::int64_t kSmallBitSet = 1'000'000;
    std::int64_t const bitsOfList = 32 * std::ssize(rowids);
    if (!asBitSet && largest > std::max(kSmallBitSet, bitsOfList)) return MakeNewRowSet(ArraySetOf(rowids));

    auto const set = make_smart<BitSet>(RecIDOf(largest));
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
    for (bool more = iterator && iterator->First(); more; more = iterator->Next()) ids.push_back(**iterator);
    return '[' + Joined(ids, ",", [](unsigned id) { return std::to_string(id); }) + ']';
}

}  // namespace kestrimor::engine
