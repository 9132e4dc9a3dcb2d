#pragma once

#include "quor/builtins/scalars/Integer.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/error/Error.h"

namespace quor {

/// An error in evaluated code, with its place in the text where that is known.
class EvaluationError : public internal::handle<EvaluationError, Error> {
public:
    using handle::handle;
    explicit EvaluationError(String message, Option<Integer> position = {}, Option<Integer> line = {},
                             Option<Integer> column = {}, Option<Integer> length = {});

    /// The offset counts from 0; lines and columns count from 1.
    Option<Integer> position() const { return $_position.load(*this); }
    Option<Integer> line() const { return $_line.load(*this); }
    Option<Integer> column() const { return $_column.load(*this); }
    Option<Integer> length() const { return $_length.load(*this); }

    // Unlike `setMessage`, these notify nobody and also change a frozen error.
    void setPosition(Option<Integer> value) const { $_position.store(*this, std::move(value)); }
    void setLine(Option<Integer> value) const { $_line.store(*this, std::move(value)); }
    void setColumn(Option<Integer> value) const { $_column.store(*this, std::move(value)); }
    void setLength(Option<Integer> value) const { $_length.store(*this, std::move(value)); }

    static inline constinit meta_property<Option<Integer>> const $$position{"position"};
    static inline constinit meta_property<Option<Integer>> const $$line{"line"};
    static inline constinit meta_property<Option<Integer>> const $$column{"column"};
    static inline constinit meta_property<Option<Integer>> const $$length{"length"};
    static inline constinit meta_field_fixed<Option<Integer>, 3> const $_position{"_position"};
    static inline constinit meta_field_fixed<Option<Integer>, 4> const $_line{"_line"};
    static inline constinit meta_field_fixed<Option<Integer>, 5> const $_column{"_column"};
    static inline constinit meta_field_fixed<Option<Integer>, 6> const $_length{"_length"};

    static internal::native_class definition;
};

}  // namespace quor
