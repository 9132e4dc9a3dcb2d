#pragma once

#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/core/text/String.h"

namespace quor {

/// The integers from a start, by a step, up to but not including a stop. None of them is stored.
class Range : public internal::handle<Range, I_Sequence_Generic, I_Cloneable, I_Immutable> {
public:
    using element_type = Integer;
    using handle::handle;

    /// The one shared empty range.
    Range();
    explicit Range(int64_t stop) : Range(0, stop) {}
    /// A step of 0 counts as 1.
    Range(int64_t start, int64_t stop, int64_t step = 1);

    int64_t start() const noexcept;
    int64_t stop() const noexcept;
    /// Never 0.
    int64_t step() const noexcept;

    /// At most 2^63 - 1. The elements beyond that have no index.
    int64_t length() const noexcept;
    bool isEmpty() const noexcept { return length() == 0; }

    /// A negative index counts from the end. One outside the elements gives 0, or `def`.
    Integer at(int64_t index) const { return atOr(index, 0); }
    Integer atOr(int64_t index, Integer const& def) const;
    bool contains(Integer const& value) const noexcept;

    /// "range(0, 10, 2)"; a step of 1 is left out.
    String toISOString() const;

    internal::iterator_sequence_typed<Integer> begin() const { return {*this, length()}; }
    internal::iterator_sequence_typed<Integer> end() const noexcept { return {}; }

    static inline constinit meta_method<String> const $toISOString{"toISOString"};
    static inline constinit meta_property<Integer> const $$start{"start"};
    static inline constinit meta_property<Integer> const $$step{"step"};
    static inline constinit meta_property<Integer> const $$stop{"stop"};
    static inline constinit meta_field_fixed<Integer, 0> const $_start{"_start"};
    static inline constinit meta_field_fixed<Integer, 1> const $_stop{"_stop"};
    static inline constinit meta_field_fixed<Integer, 2> const $_step{"_step"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::Range};
    static internal::native_class definition;
};

}  // namespace quor
