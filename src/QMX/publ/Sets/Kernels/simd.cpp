#include "QMX/publ/Sets/Kernels/simd.h"

#include "QMX/publ/Sets/BitSet.h"
#include "QMX/publ/Sets/Kernels/vector_loops.h"

namespace qmx::simd {
namespace {

template <SetOperation operation>
void combine_and_advance(uint8_t*& destination, uint8_t const*& source, uint32_t n) {
    (IsAvailable() ? vector::combine<operation> : plain::combine<operation>)(destination, source, n);
    destination += n;
    source += n;
}

template <class Visit>
void scan(uint32_t const* values, size_t n, plain::Interval<uint32_t> wanted, Visit visit) {
    IsAvailable() ? vector::scan(values, n, wanted, visit) : plain::scan(values, n, wanted, visit);
}

}  // namespace

bool IsAvailable() {
#if defined(__x86_64__)
    static bool const available = __builtin_cpu_supports("avx2") && __builtin_cpu_supports("popcnt");
    return available;
#else
    return false;
#endif
}

void BitOr(uint8_t*& destination, uint8_t const*& source, uint32_t n) {
    combine_and_advance<SetOperation::kUnion>(destination, source, n);
}

void BitAnd(uint8_t*& destination, uint8_t const*& source, uint32_t n) {
    combine_and_advance<SetOperation::kIntersection>(destination, source, n);
}

void BitAndNot(uint8_t*& destination, uint8_t const*& source, uint32_t n) {
    combine_and_advance<SetOperation::kDifference>(destination, source, n);
}

void BitXor(uint8_t*& destination, uint8_t const*& source, uint32_t n) {
    combine_and_advance<SetOperation::kSymmetricDifference>(destination, source, n);
}

uint64_t CountBits(uint8_t const* bytes, size_t n) {
    return (IsAvailable() ? vector::count_bits : plain::count_bits)(bytes, n);
}

void ReverseCopy(uint32_t*& destination, uint32_t*& source, uint32_t& n) {
    if (n == 0) return;
    (IsAvailable() ? vector::reverse_copy : plain::reverse_copy)(destination, source - (n - 1), n);
    destination += n;
    source -= n;
    n = 0;
}

void SeqFill(uint32_t* destination, uint32_t start, uint32_t n) {
    (IsAvailable() ? vector::fill_sequence : plain::fill_sequence)(destination, start, n);
}

uint32_t* FindItem(uint32_t* begin, uint32_t const* end, uint32_t id) {
    uint32_t* found = nullptr;
    scan(begin, end - begin, {.low = id, .span = 0}, [&](size_t i) {
        found = begin + i;
        return false;
    });
    return found;
}

void DeinterleaveRecIDs(uint32_t* destination, uint32_t const* source, uint32_t n) {
    (IsAvailable() ? vector::deinterleave : plain::deinterleave)(destination, source, n);
}

void InterleaveRecIDs(uint32_t* destination, uint32_t const* source, uint32_t n) {
    (IsAvailable() ? vector::interleave : plain::interleave)(destination, source, n);
}

void AppendGroupMapPositions(uint32_t const* words, uint32_t n, uint32_t base, BitSet* set) {
    scan(words, n, {.low = 0, .span = 0, .outside = true}, [=](size_t i) {
        for (uint32_t word = words[i]; word != 0; word &= word - 1) {
            uint64_t const id = base + uint64_t{32} * i + std::countr_zero(word);
            if (id > UINT32_MAX) return false;
            set->Append(static_cast<uint32_t>(id));
        }
        return true;
    });
}

}  // namespace qmx::simd
