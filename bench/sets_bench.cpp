#include <algorithm>
#include <bit>
#include <numeric>
#include <random>
#include <vector>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/BitSet.h"
#include "bench/comparison.h"

namespace {

using namespace qmx;

constexpr unsigned kBits = 10'000'000;
constexpr unsigned kIds = 1'000'000;

smart_ptr<BitSet> RandomBits(unsigned seed) {
    std::mt19937 random(seed);
    auto set = make_smart<BitSet>(kBits);
    for (unsigned i = 0; i < kBits / 2; ++i) set->Append(1 + random() % kBits);
    return set;
}

smart_ptr<ArraySet> RandomSortedIds(unsigned seed) {
    std::mt19937 random(seed);
    auto set = make_smart<ArraySet>(kIds);
    for (unsigned i = 0; i < kIds; ++i) set->Append(1 + random() % (4 * kIds));
    set->Sort();
    return set;
}

void IntersectBitSets(benchmark::State& state) {
    auto const a = RandomBits(1), b = RandomBits(2);
    for (auto _ : state) {
        a->IntersectionInPlace(b);
        benchmark::DoNotOptimize(a->get_Count());
    }
}

std::vector<uint64_t> WordsOf(smart_ptr<BitSet> const& set) {
    auto const words = set->get_Bits().get_Words();
    return {words.begin(), words.end()};
}

#if defined(__x86_64__)
[[gnu::target("popcnt")]]
#endif
void IntersectWords(benchmark::State& state) {
    std::vector<uint64_t> a = WordsOf(RandomBits(1));
    std::vector<uint64_t> const b = WordsOf(RandomBits(2));
    for (auto _ : state) {
        uint64_t count = 0;
        for (size_t i = 0, n = a.size(); i < n; ++i) count += std::popcount(a[i] &= b[i]);
        benchmark::DoNotOptimize(count);
    }
}

void IntersectArraySets(benchmark::State& state) {
    auto const a = RandomSortedIds(1), b = RandomSortedIds(2);
    for (auto _ : state) benchmark::DoNotOptimize(a->Intersection(b)->get_Count());
}

void IntersectSortedRanges(benchmark::State& state) {
    auto const a = RandomSortedIds(1), b = RandomSortedIds(2);
    std::vector<unsigned> out(kIds);
    for (auto _ : state)
        benchmark::DoNotOptimize(std::set_intersection(a->begin(), a->end(), b->begin(), b->end(), out.data()));
}

/// Collects 20,000 identifiers, a hundred at a time, by `append(collection, begin, end)`.
template <class Collection>
void CollectRuns(benchmark::State& state, auto append) {
    unsigned run[100];
    for (auto _ : state) {
        Collection collection;
        for (unsigned id = 1; id < 20'000; id += std::size(run)) {
            std::iota(std::begin(run), std::end(run), id);
            append(collection, std::begin(run), std::end(run));
        }
        benchmark::DoNotOptimize(collection.end());
    }
}

void AppendRunsToSet(benchmark::State& state) {
    CollectRuns<ArraySet>(state,
                          [](ArraySet& set, unsigned* begin, unsigned* end) { set.AppendSortedRange(begin, end); });
}

void AppendRunsToVector(benchmark::State& state) {
    CollectRuns<std::vector<unsigned>>(
        state, [](auto& ids, unsigned* begin, unsigned* end) { ids.insert(ids.end(), begin, end); });
}

bench::Comparison const bit_sets("bit_set_intersection", 1.25, IntersectBitSets, IntersectWords);
bench::Comparison const array_sets("array_set_intersection", 0.7, IntersectArraySets, IntersectSortedRanges);
bench::Comparison const runs("array_set_append_runs", 2.0, AppendRunsToSet, AppendRunsToVector);

}  // namespace
