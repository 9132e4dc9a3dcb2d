/*
 * Keeps a start, a stop and a step in three fields of a newly allocated object and computes
 * length, elements and membership from them on demand. The constructor fills the fields, and the
 * later calculations read them back through `start()`, `stop()` and `step()`. `precedes` settles
 * the direction, so the same formulas serve rising and falling ranges. Gaps are measured as
 * unsigned numbers, because two signed 64-bit values can lie up to 2^64 - 1 apart.
 */
#include "quor/builtins/collections/Range.h"

#include <algorithm>

#include "quor/core/container/container.h"
#include "quor/core/text/String.h"

namespace quor {
namespace {

using namespace internal;

/// 0 for a slot that holds no integer.
int64_t read_field(fixed_field_key const& field, Range const& range) noexcept {
    return as_handle<Integer>(field.raw(range)).value();
}

/// How far apart two numbers are, which may be more than a signed number holds.
uint64_t distance(int64_t a, int64_t b) noexcept {
    return static_cast<uint64_t>(std::max(a, b)) - static_cast<uint64_t>(std::min(a, b));
}

/// Whether `value` lies before `stop` for one who goes by `step`.
bool precedes(int64_t value, int64_t stop, int64_t step) noexcept { return step > 0 ? value < stop : value > stop; }

Range const& shared_empty_range() {
    // `Range(0)` goes through the three-number constructor; calling the default constructor here
    // would lead straight back into this function.
    static constinit once<Range> cell;
    return cell.get("Range()", [] { return Range(0); });
}

}  // namespace

Range::Range() : Range(shared_empty_range()) {}

Range::Range(int64_t start, int64_t stop, int64_t step) : handle(unchecked, definition.allocate()) {
    $_start.store(*this, start);
    $_stop.store(*this, stop);
    $_step.store(*this, step == 0 ? 1 : step);
}

int64_t Range::start() const noexcept { return read_field($_start, *this); }

int64_t Range::stop() const noexcept { return read_field($_stop, *this); }

int64_t Range::step() const noexcept {
    int64_t const stored = read_field($_step, *this);
    return stored == 0 ? 1 : stored;
}

int64_t Range::length() const noexcept {
    int64_t const first = start(), bound = stop(), stride = step();
    if (!precedes(first, bound, stride)) return 0;
    // `precedes` has ensured a gap of at least 1, so the subtraction cannot wrap. For 0, 10, 3
    // this is (10 - 1) / 3 + 1 = 4, the elements being 0, 3, 6 and 9.
    uint64_t const count = (distance(first, bound) - 1) / distance(stride, 0) + 1;
    return static_cast<int64_t>(std::min<uint64_t>(count, INT64_MAX));
}

Integer Range::atOr(int64_t index, Integer const& def) const {
    auto const count = static_cast<size_t>(length());
    index = normalise(index, count);
    if (!is_inside(index, count)) return def;

    // The element fits, though the product may not.
    uint64_t const offset = static_cast<uint64_t>(step()) * static_cast<uint64_t>(index);
    // Unsigned arithmetic wraps modulo 2^64, where signed overflow would be undefined. With start
    // 10, step -3 and index 2, the offset is 2^64 - 6 and the sum wraps to 4.
    return static_cast<int64_t>(static_cast<uint64_t>(start()) + offset);
}

bool Range::contains(Integer const& value) const noexcept {
    int64_t const number = value.value(), first = start(), stride = step();
    // The number must not come before the start, must come before the stop, and must be a whole
    // count of steps away. For 10, 0, -3 the number 4 passes: it is 6 from the start, and 6 % 3 is
    // 0.
    return !precedes(number, first, stride) && precedes(number, stop(), stride) &&
           distance(first, number) % distance(stride, 0) == 0;
}

String Range::toISOString() const {
    return (step() == 1 ? "range({}, {})"_string : "range({}, {}, {})"_string).arg(start(), stop(), step());
}

}  // namespace quor
