#pragma once

#include <type_traits>
#include <utility>

#include "quor/builtins/collections/List.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/text/algorithm/sequence.h"
#include "quor/core/type/coerce.h"

// How texts and byte arrays are split and joined.

namespace quor::internal {

/// The pieces of `whole`, whose `units` are given, as slices; without empty ones in a list of `NonEmpty` pieces.
template <class Piece, class Whole, class View>
List<Piece> pieces_of(Whole const& whole, View units, View separator) {
    constexpr bool kKeepsEmpty = std::is_same_v<Piece, Whole>;
    value_vector pieces;
    sequence::for_each_piece(units, separator, [&](sequence::stretch piece) {
        if (piece.length == 0 && !kKeepsEmpty) return;
        bool const is_whole = piece.length == units.size();
        pieces.push_back(is_whole ? whole
                                  : whole.sliced(static_cast<int64_t>(piece.start), static_cast<int64_t>(piece.end())));
    });
    return as_handle<List<Piece>>(object_value_list::create(std::move(pieces), &Piece::getType));
}

/// Each item is a `Whole`, or an integer that stands for one `Unit`.
template <class Builder, class Unit, class Whole, class Item>
Whole join_with(Whole const& separator, I_Iterable<Item> const& items) {
    Builder result;
    auto const separating_units = separator.view();
    bool is_first = true;
    item_cursor source = items.cursor(Any::getType());
    while (source.next()) {
        if (!std::exchange(is_first, false)) result.append_borrowed(separating_units);
        Any const& item = source.item();
        if (Whole::kCast.kinds.contains(item.kind())) {
            result.append(as_handle<Whole>(item));
            continue;
        }
        Any const converted = coerce(item, Item::getType()).unwrap();
        Whole const whole = Whole::cast(converted);
        Integer const unit = Integer::cast(converted);
        // An item that is neither adds an empty part: if the separator were the only one, the result would borrow it.
        if (whole || !unit) {
            result.append(whole);
        } else {
            result.append(static_cast<Unit>(unit.value()));
        }
    }
    if (source.failure()) throw_error(source.failure());
    return result.build();
}

}  // namespace quor::internal
