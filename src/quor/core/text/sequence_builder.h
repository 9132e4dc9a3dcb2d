#pragma once

#include <cstddef>
#include <string_view>
#include <utility>
#include <variant>

#include "quor/core/support/small_vector.h"
#include "quor/core/text/algorithm/sequence.h"

namespace quor::internal {

/// What the builders of strings and of byte arrays share: they record parts, and copy them once, into one allocation
/// of the final size. A builder belongs to one thread at a time, even when it is const.
template <class Handle, class Unit>
class sequence_builder {
public:
    /// One unit, units that outlive the builder, or a plain string or byte array.
    using part = std::variant<Unit, std::basic_string_view<Unit>, Handle>;

    sequence_builder() noexcept = default;

    /// Copying builds the source, and goes on from the result.
    sequence_builder(sequence_builder const& other) { add(other.build(), other.total_); }
    sequence_builder& operator=(sequence_builder const& other) { return *this = sequence_builder(other); }

    sequence_builder(sequence_builder&& other) noexcept { swap(other); }
    sequence_builder& operator=(sequence_builder&& other) noexcept {
        swap(other);
        return *this;
    }

    void swap(sequence_builder& other) noexcept {
        std::swap(total_, other.total_);
        parts_.swap(other.parts_);
    }

    size_t length() const noexcept { return total_; }

    /// Copies nothing: the units must outlive the builder and, if this stays its only part, the result too.
    void append_borrowed(std::basic_string_view<Unit> units) { add(units, units.size()); }

    void clear() noexcept {
        total_ = 0;
        parts_.clear();
    }

    /// The parts joined, which takes their place in the builder. Without any units it is the shared empty value.
    Handle build() const;
    operator Handle() const { return build(); }

protected:
    template <class Piece>
    void add(Piece&& piece, size_t length) {
        size_t const total = sequence::checked_length(total_, length);
        parts_.emplace_back(std::forward<Piece>(piece));
        total_ = total;
    }

private:
    size_t total_ = 0;
    mutable small_vector<part, 4> parts_;
};

}  // namespace quor::internal
