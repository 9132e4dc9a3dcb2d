/*
 * Implements split, splitSkipEmpty and join for String and ByteArray on shared templates.
 * Splitting walks the raw units to find where pieces start and end, then slices the original
 * handle at those offsets. Joining feeds separators and items to a builder, which makes the result
 * at the end. Strings are first reduced to a plain_string, so that the units and the handle being
 * sliced agree.
 */
#include "quor/builtins/collections/List.h"
#include "quor/core/bytes/byte_array_builder.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/text/algorithm/sequence.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/text/string_builder.h"

namespace quor {

using namespace internal;

namespace {

/// The pieces of `whole`, whose `units` are given, as slices; without empty ones in a list of `NonEmpty` pieces.
template <class Piece, class Whole, class View>
List<Piece> pieces_of(Whole const& whole, View units, View separator) {
    // The element type decides about empty pieces: for "a,,b" a list of String keeps the middle
    // one, a list of NonEmpty<String> drops it.
    constexpr bool kKeepsEmpty = std::is_same_v<Piece, Whole>;
    value_vector pieces;
    sequence::for_each_piece(units, separator, [&](sequence::stretch piece) {
        if (piece.length == 0 && !kKeepsEmpty) return;
        // A piece as long as the input is the input, as when the separator does not occur, so the
        // handle is reused instead of sliced.
        bool const is_whole = piece.length == units.size();
        pieces.push_back(is_whole ? whole
                                  : whole.sliced(static_cast<int64_t>(piece.start), static_cast<int64_t>(piece.end())));
    });
    return as_handle<List<Piece>>(object_value_list::create(std::move(pieces), &Piece::getType));
}

template <class Piece>
List<Piece> split_text(String const& whole, std::u16string_view separator) {
    // This local must outlive the call below, which reads its units through a view.
    plain_string const text(whole);
    return pieces_of<Piece>(text.handle(), text->u16(), separator);
}

template <class Piece>
List<Piece> split_bytes(ByteArray const& whole, unsigned char separator) {
    // The view needs a char with an address, and this copy stays alive until the pieces are made.
    char const byte = static_cast<char>(separator);
    return pieces_of<Piece>(whole, whole.view(), {&byte, 1});
}

/// Each item is a `Whole`, or an integer that stands for one `Unit`.
template <class Builder, class Unit, class Whole, class Item>
Whole join_with(Whole const& separator, I_Iterable<Item> const& items) {
    Builder result;
    bool is_first = true;
    for (Item const& item : items) {
        // The flag is true just for the first item, so separators go between items and not before
        // the first; no items give an empty result.
        if (!std::exchange(is_first, false)) result.append(separator);
        if (Whole const whole = Whole::cast(item)) {
            result.append(whole);
        } else if (Integer const unit = Integer::cast(item)) {
            // An integer is appended as one unit, not as its digits: joining 65 and "b" with "-"
            // gives "A-b".
            result.append(static_cast<Unit>(unit.value()));
        }
    }
    return result.build();
}

}  // namespace

List<String> String::split(char16_t separator) const { return split_text<String>(*this, {&separator, 1}); }
List<String> String::split(String const& separator) const {
    // The temporary plain_string lives until the end of the full expression, so its view stays
    // valid throughout the split.
    return split_text<String>(*this, plain_string(separator)->u16());
}
List<NonEmpty<String>> String::splitSkipEmpty(char16_t separator) const {
    return split_text<NonEmpty<String>>(*this, {&separator, 1});
}

List<NonEmpty<String>> String::splitSkipEmpty(String const& separator) const {
    return split_text<NonEmpty<String>>(*this, plain_string(separator)->u16());
}

// The separator is made plain once, before the loop appends it repeatedly.
String String::join(I_Iterable<Union<Int8, UInt16, String>> const& items) const {
    return join_with<string_builder, char16_t>(plain_string(*this).handle(), items);
}

List<ByteArray> ByteArray::split(unsigned char separator) const { return split_bytes<ByteArray>(*this, separator); }
List<ByteArray> ByteArray::split(ByteArray const& separator) const {
    // Byte arrays expose their units through view directly, so no plain form is needed first.
    return pieces_of<ByteArray>(*this, view(), separator.view());
}
List<NonEmpty<ByteArray>> ByteArray::splitSkipEmpty(unsigned char separator) const {
    return split_bytes<NonEmpty<ByteArray>>(*this, separator);
}

List<NonEmpty<ByteArray>> ByteArray::splitSkipEmpty(ByteArray const& separator) const {
    return pieces_of<NonEmpty<ByteArray>>(*this, view(), separator.view());
}

ByteArray ByteArray::join(I_Iterable<Union<UInt8, ByteArray>> const& parts) const {
    return join_with<byte_array_builder, unsigned char>(*this, parts);
}

}  // namespace quor
