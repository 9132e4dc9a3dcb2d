/*
 * Implements access by index, searching, counting and slicing on an untyped sequence handle.
 * Lists, tuples and texts, which here means byte arrays and strings, are mostly served directly;
 * boxes are asked by position; what remains is dispatched to the method of the value's class.
 * Texts hold numbers, so an item is first turned into a byte or a code unit that the text can
 * hold. Failures are returned in a Result, except in the class and Type functions at the end.
 */
#include "quor/builtins/protocols/collections/I_Sequence.h"

#include <limits>
#include <stdexcept>

#include "quor/builtins/protocols/collections/element_types.h"
#include "quor/builtins/protocols/collections/measuring.h"
#include "quor/builtins/protocols/collections/sequence_search.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/reflection.h"

namespace quor {

using namespace internal;

namespace {

bool is_text(Any const& value) { return value.is(object_kind::byte_array) || value.is(object_kind::string); }

/// Calls `visit` with the byte array or the string that `text` is.
template <class Visit>
auto visit_text(Any const& text, Visit const& visit) {
    // Both calls stand in one conditional, so their results need a common type. This is why
    // visitors whose results differ between the two texts name their return type.
    return text.is(object_kind::byte_array) ? visit(*borrowed<ByteArray>(text.get()))
                                            : visit(*borrowed<String>(text.get()));
}

/// The number as a byte or a code unit of the text; nothing when no such unit has that value.
template <class Text, class Unit = decltype(std::declval<Text>().at(0))>
std::optional<Unit> as_unit_of(Text const&, Integer const& number) {
    // The test for an empty Integer comes first, before its value is read. The range test prevents
    // wrapping: in a byte array, 353 cast to a byte would become 97 and match a unit that nobody
    // asked for.
    if (!number || number.value() < 0 || number.value() > std::numeric_limits<Unit>::max()) return std::nullopt;
    return static_cast<Unit>(number.value());
}

// An index outside the text gives `fallback` and no Error. In a text of length 3, index 2 gives
// the last unit and index 3 the fallback. The range is tested on the normalised index, while the
// text receives the index as it was given.
int64_t unit_at(Any const& sequence, int64_t index, int64_t fallback) {
    return visit_text(sequence, [&](auto const& text) -> int64_t {
        size_t const length = text.view().size();
        return is_inside(normalise(index, length), length) ? text.at(index) : fallback;
    });
}

// Shared by indexOf() and lastIndexOf(), which differ only in direction. Texts, lists and boxes
// are searched here; a tuple is none of these and goes to the dispatch at the end, like an
// instance.
Result<Integer> search(I_Sequence_Generic const& self, Any const& item, int64_t from, search_direction direction) {
    bool const forward = direction == search_direction::forward;
    if (is_text(self)) {
        return visit_text(self, [&](auto const& text) -> int64_t {
            auto const unit = as_unit_of(text, Integer::cast(item));
            // An item that is no number, or one that no unit can equal, is reported as not found
            // without a search.
            if (!unit) return -1;
            return forward ? text.indexOf(*unit, from) : text.lastIndexOf(*unit, from);
        });
    }
    if (auto const* list = self.object_if<object_value_list>())
        return forward ? list->index_of(item, from) : list->last_index_of(item, from);
    if (auto const* box = self.object_if<object_value_boxed_base>()) {
        return catching([&]() -> Result<Integer> {
            auto const item_at = [&](int64_t position) { return box->at(position, nullptr); };
            // A box is searched by fetching its items one at a time. If it does not know its size,
            // the size counts as 0 and there are no positions to look at. Fetching can throw,
            // hence the surrounding catching().
            return search_positions(static_cast<int64_t>(box->size().value_or(0)), item_at, item, from, direction);
        });
    }
    return (forward ? I_Sequence_Generic::$indexOf : I_Sequence_Generic::$lastIndexOf).dispatch(self, item, from);
}

/// Empty for a value that is no built-in sequence.
I_Sequence_Generic builtin_slice(Any const& sequence, int64_t start, int64_t stop) {
    // A value has one kind, so at most one of the branches below fills this. If none does, the
    // handle stays empty and sliced() turns to the `sliced` method of the class.
    Any slice;
    if (is_text(sequence))
        slice = visit_text(sequence, [&](auto const& text) -> Any { return text.sliced(start, stop); });
    if (auto const* list = sequence.object_if<object_value_list>()) slice = list->sliced(start, stop);
    if (auto const* tuple = sequence.object_if<object_value_tuple>()) slice = tuple->sliced(start, stop);
    return as_handle<I_Sequence_Generic>(std::move(slice));
}

}  // namespace

Result<Any> I_Sequence_Generic::at(int64_t index) const {
    if (auto const* items = object_value_sequence::of(*this)) return items->at(index);
    // Past the end of a text the answer is 0, so a caller cannot tell this from a unit whose value
    // is 0 without checking the length.
    if (is_text(*this)) return unit_at(*this, index, 0);
    if (auto const* box = object_if<object_value_boxed_base>())
        return catching([&] { return box->at(index, nullptr); });
    return $at.dispatch(*this, index);
}

Result<Any> I_Sequence_Generic::atOr(int64_t index, Any const& def) const {
    if (auto const* items = object_value_sequence::of(*this)) return items->at_or(index, def);
    // The units are numbers, so the default is read as an Integer too.
    if (is_text(*this)) return unit_at(*this, index, def.asOr<Integer>().value());
    if (auto const* box = object_if<object_value_boxed_base>()) {
        try {
            return box->at(index, &def);
        } catch (...) {
            // Any exception from the box leads to the default, not just one about the index.
            return def;
        }
    }
    return $atOr.dispatch(*this, index, def);
}

// For a text, a number counts single units and a text of the same kind counts as a part; other
// items go to the `count` method. In "banana", 97 gives 3, while 70000 gives 0 because no 16-bit
// unit can hold it.
Result<Integer> I_Sequence_Generic::count(Any const& item) const {
    if (!is_text(*this)) return $count.dispatch(*this, item);
    return visit_text(*this, [&]<class Text>(Text const& text) -> Result<Integer> {
        if (Integer const number = Integer::cast(item)) {
            auto const unit = as_unit_of(text, number);
            return unit ? text.count(*unit) : 0;
        }
        if (Text const part = Text::cast(item)) return text.count(part);
        return $count(text, item);
    });
}

Result<Integer> I_Sequence_Generic::indexOf(Any const& item, int64_t from) const {
    return search(*this, item, from, search_direction::forward);
}

Result<Integer> I_Sequence_Generic::lastIndexOf(Any const& item, int64_t from) const {
    return search(*this, item, from, search_direction::backward);
}

Result<I_Sequence_Generic> I_Sequence_Generic::sliced(int64_t start) const {
    // INT64_MAX stands for no upper limit. An instance is called without a stop instead, so its
    // method can apply its own default.
    if (I_Sequence_Generic slice = builtin_slice(*this, start, INT64_MAX)) return slice;
    return $sliced(*this, start);
}

Result<I_Sequence_Generic> I_Sequence_Generic::sliced(int64_t start, int64_t stop) const {
    if (I_Sequence_Generic slice = builtin_slice(*this, start, stop)) return slice;
    return $sliced(*this, start, stop);
}

Result<Boolean> I_Sequence_Generic::isEmpty() const { return collection_is_empty(*this); }

Result<Integer> I_Sequence_Generic::length() const { return collection_length(*this); }

// The std::out_of_range set as the cause lets code that inspects the Error recognise the kind of
// failure without reading the message.
Error I_Sequence_Generic::errorOutOfRange(I_Sequence_Generic const& sequence, String const& method, int64_t index) {
    Error const error("[{}:{}] Index out of range: {}."_string.arg(quoted(class_of(sequence).name()), method, index));
    error.setCause(std::make_exception_ptr(std::out_of_range("index")));
    return error;
}

// A sequence that cannot tell its element type does not pass, as has_elements_of() answers false
// for it.
bool I_Sequence_Generic::castInstance(I_Sequence_Generic const& sequence, Type const& element) noexcept {
    return has_elements_of(sequence, element);
}

Class_Generic I_Sequence_Generic::genericInstance(Type const& element) { return instantiate(definition, {element}); }

// Finds the class for the element type itself, whereas the iterable and map versions are handed
// theirs by the caller.
Type I_Sequence_Generic::getTypeInstance(Type const& element) {
    return make_collection_type(genericInstance(element), holds_elements_of<I_Sequence_Generic>, {element});
}

bool I_Sequence_Generic::is_sequence_box(Any const& value) noexcept {
    auto const* box = value.object_if<object_value_boxed_base>();
    return box && box->is_sequence();
}

}  // namespace quor
