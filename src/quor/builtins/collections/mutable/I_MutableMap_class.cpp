/*
 * Defines the class that scripts see for mutable maps, and builds its generic instances and their
 * types. A subclass supplies `clear`, `remove` and `set`, and gets `extend` on top of `set`. The
 * type factory and `getTypeInstance` share one instance test, which leads to `castInstance`.
 */
#include "quor/builtins/collections/collection_definition.h"
#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

using namespace internal;
using Self = I_MutableMap_Generic;

constexpr instantiation_test kIsInstance = casts_to_instance<Self, 0, 1>;

void define_mutable_map(class_builder& c) {
    c.abstract().default_parameters<I_Immutable, Any>().extends<I_Map_Generic>().instantiates<I_Map_Generic>();
    c.doc("Base class for a mutable map. For example, 'HashMap' class.");
    c.type_factory<&instantiation_type<kIsInstance, variance::invariant>>();

    // Calls `set` pair by pair, so unlike a hash map's own `extend` it leaves the earlier pairs in
    // place when a later one fails.
    c.method<&set_each>(Self::$extend, "( self, other: I_Map<@K, @V> )")
        .importance(kImportanceSecondary)
        .doc("Inserts/updates pairs from another map.");
    c.abstract_method(Self::$clear, "( self: @Self ) -> Error?").doc("Removes all pairs from the map.");
    c.abstract_method(Self::$remove, "( self, key: @K ) -> @V?")
        .doc("Removes pair from the map by a key. Returns value from the pair if any.");
    c.abstract_method(Self::$set, "( self, key: @K, value: @V )").doc("Inserts/updates a pair in the map.");
}

}  // namespace

constinit native_class I_MutableMap_Generic::definition{kCast,
                                                        {.name = "I_MutableMap<K, V>", .define = define_mutable_map}};

Class_Generic I_MutableMap_Generic::genericInstance(Type const& keys, Type const& values) {
    // The order must stay that of `K, V` in the class name, and that of the positions 0 and 1 in
    // `kIsInstance`.
    return instantiate(definition, {keys, values});
}

Type I_MutableMap_Generic::getTypeInstance(Type const& keys, Type const& values, Class_Generic const& cls) {
    return make_collection_type(cls, kIsInstance, {keys, values}, variance::invariant);
}

}  // namespace quor
