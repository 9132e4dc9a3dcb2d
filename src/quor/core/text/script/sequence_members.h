/*
 * Adapts loosely typed script arguments to the overloaded native methods of a string or byte
 * array. A member that takes an operand passes it to visit, which finds out whether it holds one
 * unit or a whole sequence and calls the visitor with the native type. Overload resolution inside
 * the visitor then selects the native method.
 */
#pragma once

#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/None.h"
#include "quor/builtins/scalars/ranged_integers.h"
#include "quor/core/text/NonEmpty.h"

namespace quor::internal {

/// The script members that strings and byte arrays have in common. Each picks the native form for one `Unit` or for a
/// whole `Sequence`, by what its argument is.
template <class Sequence, class Unit>
struct sequence_members {
    using unit_handle = ranged_handle_for<Unit>;
    using operand = Union<unit_handle, Sequence>;

    // The visitor is compiled for both a Unit and a Sequence, and both calls must return the same
    // type, or the deduced return type fails to compile.
    template <class Visit>
    static auto visit(operand const& value, Visit const& visitor) {
        // A failed cast gives a handle that tests false, and the value is then taken as a
        // Sequence.
        if (unit_handle const unit = unit_handle::cast(value)) return visitor(static_cast<Unit>(unit.value()));
        return visitor(Sequence::cast(value));
    }

    static Unit atOr(Sequence const& self, int64_t index, Unit fallback) { return self.atOr(index, fallback); }

    static int64_t count(Sequence const& self, operand const& value) {
        return visit(value, [&](auto const& sought) { return self.count(sought); });
    }

    // The script name is find, but the native method is indexOf.
    static int64_t find(Sequence const& self, operand const& what, int64_t from) {
        return visit(what, [&](auto const& sought) { return self.indexOf(sought, from); });
    }

    static int64_t lastIndexOf(Sequence const& self, operand const& other, int64_t from) {
        return visit(other, [&](auto const& sought) { return self.lastIndexOf(sought, from); });
    }

    static bool startsWith(Sequence const& self, operand const& other) {
        return visit(other, [&](auto const& prefix) { return self.startsWith(prefix); });
    }

    static bool endsWith(Sequence const& self, operand const& other) {
        return visit(other, [&](auto const& suffix) { return self.endsWith(suffix); });
    }

    // Without a stop the one-argument form is called, so no end index has to be made up.
    static Sequence sliced(Sequence const& self, int64_t start, Option<Integer> const& stop) {
        return stop ? self.sliced(start, stop.unwrap().value()) : self.sliced(start);
    }

    // Two nested visits cover the four pairings of unit and sequence.
    static Sequence replaced(Sequence const& self, operand const& from, operand const& to) {
        return visit(from, [&](auto const& before) {
            return visit(to, [&](auto const& after) { return self.replaced(before, after); });
        });
    }

    static List<Sequence> split(Sequence const& self, operand const& separator) {
        return visit(separator, [&](auto const& at) { return self.split(at); });
    }

    static List<NonEmpty<Sequence>> splitSkipEmpty(Sequence const& self, operand const& separator) {
        return visit(separator, [&](auto const& at) { return self.splitSkipEmpty(at); });
    }
};

}  // namespace quor::internal
