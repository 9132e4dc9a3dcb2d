#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <new>
#include <string_view>

#include "quor/core/support/indexes.h"

/// The algorithms that strings and byte arrays share. `View` is `std::u16string_view` for code units and
/// `std::string_view` for bytes; a single unit is a view of length one. An empty needle occurs nowhere.
///
/// Those that give a new sequence call `make(length, write)`, which allocates `length` units, has `write(Unit*)` fill
/// them and returns the result. They throw `std::bad_alloc` for a length that cannot be represented.
namespace quor::internal::sequence {

constexpr int64_t kNotFound = -1;
constexpr int64_t kMaxLength = std::numeric_limits<int64_t>::max();

/// A run of units inside a sequence.
struct stretch {
    size_t start = 0;
    size_t length = 0;

    size_t end() const noexcept { return start + length; }
    bool operator==(stretch const&) const = default;
};

/// From `start` up to `stop`. The stop is clipped to the end, but a start out of range selects nothing.
constexpr stretch slice(size_t length, int64_t start, int64_t stop = kMaxLength) noexcept {
    start = normalise(start, length);
    stop = std::min(normalise(stop, length), static_cast<int64_t>(length));
    if (start < 0 || stop <= start) return {};
    return {static_cast<size_t>(start), static_cast<size_t>(stop - start)};
}

template <class View>
typename View::value_type at_or(View units, int64_t position, typename View::value_type fallback) noexcept {
    position = normalise(position, units.size());
    return is_inside(position, units.size()) ? units[static_cast<size_t>(position)] : fallback;
}

/// The first occurrence at or after `from`.
template <class View>
int64_t find(View units, View needle, size_t from = 0) noexcept {
    size_t const found = needle.empty() ? View::npos : units.find(needle, from);
    return found == View::npos ? kNotFound : static_cast<int64_t>(found);
}

/// The last occurrence that starts at or before `from`, which counts from the end if negative.
template <class View>
int64_t find_last(View units, View needle, int64_t from) noexcept {
    from = normalise(from, units.size());
    size_t const found = needle.empty() || from < 0 ? View::npos : units.rfind(needle, static_cast<size_t>(from));
    return found == View::npos ? kNotFound : static_cast<int64_t>(found);
}

/// Calls `visit(stretch)` for what lies before, between and after the separators, which are found from the left and
/// do not overlap: n separators give n + 1 pieces.
template <class View, class Visit>
void for_each_piece(View units, View separator, Visit visit) {
    size_t start = 0;
    for (int64_t found; (found = find(units, separator, start)) != kNotFound;) {
        visit(stretch{start, static_cast<size_t>(found) - start});
        start = static_cast<size_t>(found) + separator.size();
    }
    visit(stretch{start, units.size() - start});
}

template <class View>
size_t count(View units, View needle) noexcept {
    size_t pieces = 0;
    for_each_piece(units, needle, [&](stretch) { ++pieces; });
    return pieces - 1;
}

/// The pieces `first` to `last` with the separators between them. Both count from the end if negative, and are clipped.
template <class View>
stretch section(View units, View separator, int64_t first, int64_t last) noexcept {
    size_t const pieces = count(units, separator) + 1;
    first = std::max<int64_t>(normalise(first, pieces), 0);
    last = normalise(last, pieces);
    stretch result;
    int64_t index = 0;
    for_each_piece(units, separator, [&](stretch piece) {
        if (index == first && first <= last) result.start = piece.start;
        if (index >= first && index <= last) result.length = piece.end() - result.start;
        ++index;
    });
    return result;
}

/// `base + each * times`.
inline size_t checked_length(size_t base, size_t each, size_t times = 1) {
    if (each != 0 && times > (static_cast<size_t>(kMaxLength) - base) / each) throw std::bad_alloc();
    return base + each * times;
}

/// `after` in place of every `before`; what was put in is not searched again.
template <class View, class Make>
auto replaced(View units, View before, View after, Make make) {
    size_t const occurrences = count(units, before);
    return make(checked_length(units.size() - occurrences * before.size(), after.size(), occurrences), [&](auto* out) {
        for_each_piece(units, before, [&](stretch piece) {
            if (piece.start > 0) out = std::ranges::copy(after, out).out;
            out = std::ranges::copy(units.substr(piece.start, piece.length), out).out;
        });
    });
}

template <class View, class Make>
auto repeated(View units, size_t times, Make make) {
    size_t const length = checked_length(0, units.size(), times);
    return make(length, [&](auto* out) {
        // Each copy doubles what is there.
        size_t done = units.copy(out, length);
        for (; done < length; done *= 2) std::copy_n(out, std::min(done, length - done), out + done);
    });
}

enum class side { left, right };

/// `width` must not be below the length.
template <class View, class Make>
auto padded(View units, side where, size_t width, typename View::value_type fill, Make make) {
    return make(width, [&](auto* out) {
        size_t const gap = width - units.size();
        std::fill_n(where == side::left ? out : out + units.size(), gap, fill);
        units.copy(where == side::left ? out + gap : out, units.size());
    });
}

/// The characters in reverse order. `first_length(View)` is the number of units in the first character of a view.
template <class View, class FirstLength, class Make>
auto reversed(View units, FirstLength first_length, Make make) {
    return make(units.size(), [&](auto* out) {
        for (View rest = units; !rest.empty();) {
            size_t const length = first_length(rest);
            std::copy_n(rest.data(), length, out + (rest.size() - length));
            rest.remove_prefix(length);
        }
    });
}

}  // namespace quor::internal::sequence
