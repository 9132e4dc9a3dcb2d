/*
 * Defines the class that scripts see for mutable sequences, with `extend`, `removeAll`, `removeIf`
 * and `swapItemsAt` ready made. These work through the public handle, calling `append`,
 * `removeOne`, `at`, `removeAt` and `set`, so a subclass's own versions and the frozen test apply
 * at every step. The other members are abstract. Generic instances and their types are built here
 * too, with the same instance test as the type factory.
 */
#include "quor/builtins/collections/collection_definition.h"
#include "quor/builtins/collections/mutable/I_MutableSequence.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

using namespace internal;
using Self = I_MutableSequence_Generic;

// Position 0 is the single type argument, `T`, which is handed to `castInstance`.
constexpr instantiation_test kIsInstance = casts_to_instance<Self, 0>;

/// What a class gets for supplying the abstract members. The changes made before a failure stay.
/// Each takes `self` by value: a watcher may let go of it between two changes.
struct I_MutableSequence_Impl {
    // Appends while the cursor is still walking, without gathering the items first as a list does.
    static Result<None> extend(Self self, I_Iterable_Generic const& items) {
        return for_each_item(items.cursor(), [&](Any const& item) { return self.append(item); });
    }

    // Searches afresh after each removal. For 3 in [3, 1, 3] `removeOne` answers true, true and
    // false, and the result is 2. The loop relies on `removeOne` answering false once no equal
    // item is left.
    static Result<Integer> removeAll(Self self, Any const& item) {
        for (int64_t removed = 0;; ++removed) {
            Result<Boolean> const found = self.removeOne(item).evaluate();
            // Tested before `isTrue`, since an Error is not true either and would pass for the end
            // of the search.
            if (found.isError()) return found.error();
            if (!found.isTrue()) return removed;
        }
    }

    /// From the back, so that a removal moves no item that is still to be looked at.
    static Result<Integer> removeIf(Self self, I_Callable<Boolean> const& filter) {
        // The length is read once, so items that the filter appends meanwhile are not looked at.
        Result<Integer> const length = self.length().evaluate();
        if (length.isError()) return length;

        int64_t removed = 0;
        // `remaining` is one more than the index in hand. With [4, 7, 8] and a filter for even
        // numbers, index 2 is removed, index 1 stays, index 0 is removed, and the result is 2. An
        // empty sequence skips the loop and gives 0.
        for (int64_t remaining = length.unwrap().value(); remaining > 0; --remaining) {
            Result<Any> const item = self.at(remaining - 1).evaluate();
            if (item.isError()) return item.error();
            Result<Boolean> const selected = filter(item).evaluate();
            // A failing filter ends the walk with its Error, and the count of what was already
            // removed is not reported.
            if (selected.isError()) return selected.error();
            if (!selected.isTrue()) continue;
            if (Error error = failure_of(self.removeAt(remaining - 1, 1))) return error;
            ++removed;
        }
        return removed;
    }

    // Both items are read before either is written, so an index that cannot be read fails with the
    // sequence untouched.
    static Result<None> swapItemsAt(Self self, int64_t index1, int64_t index2) {
        // Neither index is looked at in this case, so equal indices succeed even when they are out
        // of range.
        if (index1 == index2) return {};
        Result<Any> const first = self.at(index1).evaluate();
        if (first.isError()) return first.error();
        Result<Any> const second = self.at(index2).evaluate();
        if (second.isError()) return second.error();

        // After this step [a, b] is [b, b], and a survives only in `first` until the second `set`
        // puts it back.
        if (Error error = failure_of(self.set(index1, second))) return error;
        if (Error error = failure_of(self.set(index2, first))) {
            // Or the first item would be lost. Should this fail too, the earlier Error is the one that matters.
            failure_of(self.set(index1, first));
            return error;
        }
        return {};
    }
};

void define_mutable_sequence(class_builder& c) {
    c.abstract().default_parameters<Any>().extends<I_Sequence_Generic>().instantiates<I_Sequence_Generic>();
    c.doc("Base class for mutable sequences. For example, for 'List' class.");
    // Invariant to agree with `castInstance`, which wants the very same element type or an untyped
    // sequence.
    c.type_factory<&instantiation_type<kIsInstance, variance::invariant>>();

    c.method<&I_MutableSequence_Impl::extend>(Self::$extend, "( self, items: I_Iterable<@T> ) -> Error?")
        .importance(kImportanceSecondary)
        .doc("Appends items to the tail of the sequence.");
    c.method<&I_MutableSequence_Impl::removeAll>(Self::$removeAll, "( self, obj: @T ) -> Integer")
        .importance(kImportanceSecondary)
        .doc("Removes all instances of the object and returns the count of removed elements.");
    c.method<&I_MutableSequence_Impl::removeIf>(Self::$removeIf, "( self, filter: I_Callable<Boolean> ) -> Integer")
        .importance(kImportanceSecondary)
        .doc("Removes all elements that match the predicate and returns the count of removed elements.");
    c.method<&I_MutableSequence_Impl::swapItemsAt>(Self::$swapItemsAt,
                                                   "( self, index1: Integer, index2: Integer ) -> Error?")
        .importance(kImportanceSecondary)
        .doc("Swaps two elements at specified positions.");

    c.abstract_method(Self::$append, "( self, obj: @T ) -> Error?")
        .importance(kImportancePrimary)
        .doc("Appends an object to the sequence.");
    c.abstract_method(Self::$appendAt, "( self, index: Integer, obj: @T ) -> Error?")
        .importance(kImportancePrimary)
        .doc("Inserts object at a specified position.");
    c.abstract_method(Self::$clear, "( self: @Self ) -> Error?")
        .importance(kImportancePrimary)
        .doc("Removes all elements from the sequence.");
    // The default stands in three places that must agree: this signature, `defaults` and the C++
    // declaration of `pop`. The same holds for the count of 1 in `removeAt`.
    c.abstract_method(Self::$pop, "( self, index: Integer = -1 ) -> @T")
        .defaults(-1)
        .importance(kImportancePrimary)
        .doc("Retrieves object from the sequence by index and also removes it.");
    c.abstract_method(Self::$removeAt, "( self, index: Integer, count: Integer = 1 ) -> Error?")
        .defaults(1)
        .importance(kImportancePrimary)
        .doc("Removes element(s) from the sequence by index.");
    c.abstract_method(Self::$removeOne, "( self, obj: @T ) -> Boolean")
        .importance(kImportanceSecondary)
        .doc("Removes a first instance of the object.");
    c.abstract_method(Self::$set, "( self, index: Integer, obj: @T ) -> Error?")
        .importance(kImportanceSecondary)
        .doc("Replaces element in the sequence.");
}

}  // namespace

// `constinit` has the definition ready before any dynamic initializer runs, so start-up code
// elsewhere can refer to it.
constinit native_class I_MutableSequence_Generic::definition{
    kCast, {.name = "I_MutableSequence<T>", .define = define_mutable_sequence}};

Class_Generic I_MutableSequence_Generic::genericInstance(Type const& element) {
    return instantiate(definition, {element});
}

Type I_MutableSequence_Generic::getTypeInstance(Type const& element) {
    // Instantiates the class itself, unlike the map's version, which is given one. An Error thrown
    // by `genericInstance` passes through to the caller.
    return make_collection_type(genericInstance(element), kIsInstance, {element}, variance::invariant);
}

}  // namespace quor
