#pragma once

#include <vector>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/BitSet.h"

namespace qmx::test {

using Ids = std::vector<unsigned>;

inline smart_ptr<ArraySet> ArrayOf(Ids const& ids) {
    auto set = make_smart<ArraySet>();
    for (unsigned id : ids) set->Append(id);
    return set;
}

inline smart_ptr<BitSet> BitsOf(unsigned maximum, Ids const& ids) { return make_smart<BitSet>(maximum, ArrayOf(ids)); }

/// The identifiers of a set or row set in its iterator's order; none for null.
template <class Holder>
Ids Members(Holder const& set) {
    Ids ids;
    if (auto const iterator = set ? set->MakeNewIterator() : nullptr)
        for (unsigned id = iterator->FirstItem(); id != 0; id = iterator->NextItem()) ids.push_back(id);
    return ids;
}

}  // namespace qmx::test
