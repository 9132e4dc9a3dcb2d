/*
 * Defines the class that scripts see for mutable sets, along with its generic instances and their
 * types. A subclass supplies `clear`, `insert` and `remove`; `extend` comes ready made and feeds
 * the items to `insert` one at a time. One instance test serves both the type factory and
 * `getTypeInstance`.
 */
#include "quor/builtins/collections/collection_definition.h"
#include "quor/builtins/collections/mutable/I_MutableSet.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

using namespace internal;
using Self = I_MutableSet_Generic;

constexpr instantiation_test kIsInstance = casts_to_instance<Self, 0>;

/// The items inserted before a failure stay. By value: a watcher may let go of the set between two changes.
Result<None> insert_each(Self self, I_Iterable<I_Immutable> const& items) {
    // The cursor is asked for `I_Immutable` items, as a set holds nothing else. The true or false
    // that `insert` answers does not matter here, so an item that is already present does not stop
    // the walk.
    return for_each_item(items.cursor(I_Immutable::getType()), [&](Any const& item) { return self.insert(item); });
}

void define_mutable_set(class_builder& c) {
    c.abstract().default_parameters<I_Immutable>().extends<I_Set_Generic>().instantiates<I_Set_Generic>();
    c.doc("Base class for mutable sets. For example, 'HashSet' class.");
    // Invariant, in line with the exact comparison in `castInstance`.
    c.type_factory<&instantiation_type<kIsInstance, variance::invariant>>();

    c.method<&insert_each>(Self::$extend, "( self: @Self, items: I_Iterable<@T> )")
        .importance(kImportanceSecondary)
        .doc("Inserts objects in the set.");
    c.abstract_method(Self::$clear, "( self: @Self )").doc("Clears the set.");
    c.abstract_method(Self::$insert, "( self: @Self, obj: @T ) -> Boolean").doc("Inserts object in the set.");
    c.abstract_method(Self::$remove, "( self: @Self, obj: @T ) -> Boolean").doc("Removes object from the set.");
}

}  // namespace

constinit native_class I_MutableSet_Generic::definition{kCast,
                                                        {.name = "I_MutableSet<T>", .define = define_mutable_set}};

Class_Generic I_MutableSet_Generic::genericInstance(Type const& element) { return instantiate(definition, {element}); }

Type I_MutableSet_Generic::getTypeInstance(Type const& element) {
    // The class is instantiated first, so its Error, if there is one, is thrown before a type is
    // made.
    return make_collection_type(genericInstance(element), kIsInstance, {element}, variance::invariant);
}

}  // namespace quor
