/*
 * Defines the set protocol and the native side of its handle. A concrete class must supply
 * `contains` and `__len__`, from which the inherited `__isEmpty__` follows. Measuring a handle
 * goes through the shared collection helpers, which read hash sets and boxes directly and ask
 * other values through their properties. The unsafe functions work on the hash set itself, and the
 * type functions pair an instantiated class with a test of the element type.
 */
#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/builtins/protocols/collections/element_types.h"
#include "quor/builtins/protocols/collections/measuring.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_hash_set.h"

namespace quor {

using namespace internal;

namespace {

void define_set(class_builder& c) {
    c.abstract().default_parameters<I_Immutable>().extends<I_Iterable_Generic>().instantiates<I_Iterable_Generic>();
    c.doc("Base class for set collections.");
    // A value belongs to such a type when it casts to a set and its element type conforms to the
    // argument. The items themselves are not examined.
    c.type_factory<&instantiation_type<&holds_elements_of<I_Set_Generic>>>();

    c.abstract_method(I_Set_Generic::$contains, "( self, obj: @T ) -> Boolean")
        .doc("Returns TRUE if the set contains an object.");
    c.property<&default_is_empty<I_Set_Generic>>(I_Set_Generic::$$__isEmpty__)
        .doc("TRUE if the set doesn't contain elements.");
    c.abstract_property<Integer>(I_Set_Generic::$$__len__)
        .importance(kImportancePrimary)
        .doc("Count of elements in the set.");
}

}  // namespace

constinit native_class I_Set_Generic::definition{kCast, {.name = "I_Set<T>", .define = define_set}};

Result<Boolean> I_Set_Generic::isEmpty() const { return collection_is_empty(*this); }

Result<Integer> I_Set_Generic::length() const { return collection_length(*this); }

I_Set_Generic I_Set_Generic::createInstance(Type const& element) {
    return as_handle<I_Set_Generic>(object_value_hash_set::create(element));
}

// The handle must hold a hash set, as one from `createInstance` does. A box can be an
// `I_Set_Generic` too, but has no such table to insert into.
void I_Set_Generic::insertUnsafe(I_Immutable const& value) const { object<object_value_hash_set>().insert(value); }

void I_Set_Generic::reserveUnsafe(size_t count) const { object<object_value_hash_set>().reserve(count); }

bool I_Set_Generic::castInstance(I_Set_Generic const& set, Type const& element) noexcept {
    return has_elements_of(set, element);
}

Class_Generic I_Set_Generic::genericInstance(Type const& element) { return instantiate(definition, {element}); }

// The test looks at the same `element` that selects the class, so the two must be passed together.
Type I_Set_Generic::getTypeInstance(Type const& element) {
    return make_collection_type(genericInstance(element), holds_elements_of<I_Set_Generic>, {element});
}

// Only boxes are decided here, since `kCast` lists hash sets by kind. A value that is no box gives
// false.
bool I_Set_Generic::is_set_box(Any const& value) noexcept {
    auto const* box = value.object_if<object_value_boxed_base>();
    return box && box->is_set();
}

}  // namespace quor
