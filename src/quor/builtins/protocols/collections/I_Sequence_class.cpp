/*
 * Supplies the default behaviour of the sequence protocol and registers it in the class
 * definition. Counting, searching and slicing need only `__len__` and `at` from a concrete class.
 * They pass through `with_length`, which takes the length once, and then read items by position,
 * so a sequence that changes its size meanwhile is still walked by the first length.
 * `define_sequence` ties these functions to their method names and declares what a concrete class
 * must supply.
 */
#include "quor/builtins/iteration/SequenceIterator.h"
#include "quor/builtins/protocols/collections/element_types.h"
#include "quor/builtins/protocols/collections/measuring.h"
#include "quor/builtins/protocols/collections/sequence_search.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_list.h"

namespace quor {

using namespace internal;

namespace {

using Self = I_Sequence_Generic;

/// What `body` makes of the sequence's length, which is never negative; or the Error that is given for the length.
template <class Body>
auto with_length(Self const& self, Body const& body) -> decltype(body(0)) {
    // The length can be lazy, so it is evaluated before it is tested for an error and unwrapped.
    Result<Integer> const length = self.length().evaluate();
    if (length.isError()) return length.error();
    // A `__len__` of -3 reaches the body as 0, so loops and index arithmetic there need no check
    // of their own.
    return body(std::max<int64_t>(length.unwrap().value(), 0));
}

// Shared by both directions. With length 5, a backward search from -1 starts at position 4 and
// runs down to 0, and a forward one from -7 starts at 0. A forward search from 9 has no position
// to look at and gives -1.
Result<Integer> search(Self const& self, Any const& item, int64_t from, search_direction direction) {
    return with_length(self, [&](int64_t length) -> Result<Integer> {
        return search_positions(length, [&](int64_t position) { return self.at(position); }, item, from, direction);
    });
}

struct I_Sequence_Impl {
    static I_Iterator_Generic iter(Self const& self) { return SequenceIterator_Generic::make(self); }

    static Result<Integer> count(Self const& self, Any const& item) {
        return with_length(self, [&](int64_t length) -> Result<Integer> {
            int64_t equal = 0;
            // The comparison adds 1 for an equal item and 0 for another.
            for (int64_t i = 0; i < length; ++i) equal += compare_objects_value(item, self.at(i)) == 0;
            return equal;
        });
    }

    static Result<Integer> indexOf(Self const& self, Any const& item, Integer const& from) {
        return search(self, item, from.value(), search_direction::forward);
    }

    static Result<Integer> lastIndexOf(Self const& self, Any const& item, Integer const& from) {
        return search(self, item, from.value(), search_direction::backward);
    }

    static Result<Self> sliced(Self const& self, Integer const& start, Option<Integer> const& stop) {
        return with_length(self, [&](int64_t length) -> Result<Self> {
            // Without a `stop` the slice runs to the length. With length 5, start 1 and stop 3
            // take the items 1 and 2, while start 4 and stop 2 never enter the loop and give an
            // empty list.
            size_t const end = clamp_index(stop.unwrapOr(length).value(), length);
            value_vector items;
            for (size_t i = clamp_index(start.value(), length); i < end; ++i) {
                Result<Any> item = self.at(static_cast<int64_t>(i));
                // One failing item fails the whole slice, and the items gathered so far are
                // dropped.
                if (item.isError()) return item.error();
                items.push_back(std::move(item));
            }
            // The result is a list whatever kind `self` is, and it takes over the element type of
            // `self` instead of deriving one from the items.
            return as_handle<Self>(object_value_list::create(std::move(items), self.elementsType()));
        });
    }
};

void define_sequence(class_builder& c) {
    c.abstract().default_parameters<Any>().extends<I_Iterable_Generic>().instantiates<I_Iterable_Generic>();
    c.doc("Base class for sequences (iterable object with known count of elements).");
    c.type_factory<&instantiation_type<&holds_elements_of<Self>>>();

    c.method<&I_Sequence_Impl::iter>(Self::$iter).overrides<I_Iterable_Generic>().importance(kImportanceSecondary);
    c.abstract_method(Self::$at, "( self, index: Integer ) -> @T")
        .importance(kImportancePrimary)
        .doc("Returns object from sequence by index");
    c.abstract_method(Self::$atOr, "( self, index: Integer, def: @T ) -> @T")
        .importance(kImportanceSecondary)
        .doc("Returns object from sequence by index or default value");
    c.method<&I_Sequence_Impl::count>(Self::$count, "self, item")
        .importance(kImportanceSecondary)
        .doc("Returns count of occurrences of an object in the sequence.");
    c.method<&I_Sequence_Impl::indexOf>(Self::$indexOf, "self, item, from")
        .defaults(0)
        .importance(kImportanceSecondary)
        .doc("Returns index of first instance of an object in the sequence, or -1 if not found.");
    // The default of -1 stands for the last position, so a call without `from` searches the whole
    // sequence.
    c.method<&I_Sequence_Impl::lastIndexOf>(Self::$lastIndexOf, "self, item, from")
        .defaults(-1)
        .importance(kImportanceSecondary)
        .doc("Returns index of last instance of an object in the sequence, or -1 if not found.");
    c.method<&I_Sequence_Impl::sliced>(Self::$sliced,
                                       "( self, start: Integer = 0, stop: Integer? = none ) -> I_Sequence<@T>")
        .defaults(0, None())
        .importance(kImportanceSecondary)
        .doc("Returns sequence's part.");
    // Rests on `__len__` alone, so a concrete class need not define `__isEmpty__` itself.
    c.property<&default_is_empty<Self>>(Self::$$__isEmpty__)
        .importance(kImportanceSecondary)
        .doc("TRUE if the sequence doesn't contain any elements.");
    c.abstract_property<Integer>(Self::$$__len__)
        .importance(kImportancePrimary)
        .doc("Count of elements in the sequence.");
}

}  // namespace

// Constant initialisation makes this object usable from the initialisers of other files.
// `define_sequence` is only stored here, not called.
constinit native_class I_Sequence_Generic::definition{kCast, {.name = "I_Sequence<T>", .define = define_sequence}};

}  // namespace quor
