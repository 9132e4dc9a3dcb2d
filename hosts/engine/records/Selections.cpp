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

/// A list that takes each identifier once and in order, as a bit set does. No empty result of its algebra is null,
/// which to a table would mean all records.
class Listing : public ArraySet {
public:
    explicit Listing(smart_ptr<I_Set const> const& ids) : ArraySet(ids, 0) {}

    smart_ptr<I_Set> Clone(bool withItems) const override { return make_smart<Listing>(withItems ? this : nullptr); }
    void Append(unsigned id) override {
        if (id > back()) return ArraySet::Append(id);
        if (id != kNoRecord) SetItemsInRange(id, id);
    }
    void SetItemsInRange(unsigned from, unsigned to) override {
        auto const range = make_smart<ArraySet>();
        range->SetItemsInRange(from, to);
        UnionInPlace(range);
    }

    smart_ptr<I_Set> Union(smart_ptr<I_Set const> other) const override {
        return make_smart<Listing>(ArraySet::Union(other));
    }
    smart_ptr<I_Set> Intersection(smart_ptr<I_Set const> other) const override {
        return make_smart<Listing>(ArraySet::Intersection(other));
    }
    smart_ptr<I_Set> Difference(smart_ptr<I_Set const> other) const override {
        return make_smart<Listing>(ArraySet::Difference(other));
    }
    smart_ptr<I_Set> SymmetricDifference(smart_ptr<I_Set const> other) const override {
        return make_smart<Listing>(ArraySet::SymmetricDifference(other));
    }
};

/// In ascending order and without repeats, which a query may give.
smart_ptr<Listing> ListingOf(std::vector<Row> const& rowids) {
    auto const set = make_smart<ArraySet>(rowids.size());
    for (Row const& row : rowids) set->Append(RecIDOf(IntegerOf(row[0])));
    set->Sort();
    auto const repeats = std::ranges::unique(*set);
    set->RemoveAt(repeats.begin() - set->begin() + 1, repeats.size());
    return make_smart<Listing>(set);
}

}  // namespace

smart_ptr<I_RowSet> SelectionOf(std::vector<Row> const& rowids, std::int64_t largest, bool asBitSet) {
    if (largest > UINT_MAX || std::ranges::any_of(rowids, [](Row const& row) { return !RecIDOf(IntegerOf(row[0])); }))
        Refuse("selections of records whose rowid lies outside 1 to 4294967295");
    // Taking the identifiers out of a list one by one takes time by the square of their count. A list is made only
    // where even that costs less than the zeros of a large bit set.
    constexpr std::int64_t kSmallBitSet = 1'000'000;
    std::int64_t const costOfList = std::ssize(rowids) * std::ssize(rowids) / 10;
    if (!asBitSet && largest > std::max(kSmallBitSet, costOfList)) return MakeNewRowSet(ListingOf(rowids));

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
