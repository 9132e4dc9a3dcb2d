#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/collection_definition.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_hash_set.h"

namespace quor {
namespace {

using namespace internal;
using Self = HashSet_Generic;

constexpr instantiation_test kIsInstance = casts_to_instance<Self, 0>;

Any make_set(Type const& element, I_Iterable_Generic const& source) {
    value_vector items;
    Result<None> const walk = gather_keys(source, element, items, [&](Any const& item) {
        return Error("[HashSet<{}>] The item type is incompatible: {}."_string.arg(element.name(), quoted(item)));
    });
    if (walk.isError()) return walk;
    return object_value_hash_set::create(element, items);
}

Result<None> hash_set_validator(Class_Generic const& instantiation) {
    object_value_class& cls = class_object(instantiation);
    if (cls.type_arguments().empty()) return {};
    Type const element = cls.type_arguments()[0];
    if (!may_be_key_type(element))
        return Error("[{}] Only immutables objects must be used as elements."_string.arg(instantiation));

    inherit_runtime_only(cls, cls.type_arguments());
    set_constructors(cls, closure([element]() -> Any { return object_value_hash_set::create(element); }),
                     closure([element](I_Iterable_Generic const& source) { return make_set(element, source); }));
    return {};
}

struct HashSet_Impl {
    static I_Iterator_Generic iter(Self const& self) { return self.iter(); }

    static Result<Self> add(Self const& self, I_Iterable_Generic const& other) {
        value_vector added;
        Result<None> const walk = gather_matching(other, self.elementsType(), added, [](Any const& item) {
            return Error("An invalid object: {}."_string.arg(quoted(item)));
        });
        if (walk.isError()) return walk.error();

        Self sum = self.clone();
        for (Any const& item : added)
            if (I_Immutable const member = I_Immutable::cast(item)) sum.insertUnsafe(member);
        return sum;
    }

    static Self subtract(Self const& self, I_Iterable_Generic const& other) {
        Self difference = self.clone();
        for (Any const& item : other)
            if (I_Immutable const member = I_Immutable::cast(item))
                difference.object<object_value_hash_set>().remove(member);
        return difference;
    }

    static Result<None> swap(Self const& self, Self const& other) {
        if (self.elementsType() != other.elementsType()) return Error("Elements types mismatch.");
        return self.swapChecked(other);
    }
};

void define_hash_set(class_builder& c) {
    using Parent = I_MutableSet_Generic;
    c.default_parameters<I_Immutable>().finalized().extends<I_Cloneable, Parent>().instantiates<Parent>();
    c.validator<&hash_set_validator>().type_factory<&instantiation_type<kIsInstance, variance::invariant>>();
    c.doc("A collection that contains no duplicate elements and implemented via hash-table.")
        .example_cpp("const HashSet<Integer> s { 1, 2, 3 };")
        .example_js("s = quor.HashSet( quor.Integer )()\ns.extend([ 1, 2, 3 ])\ns")
        .example_py("s = quor.HashSet( quor.Integer )()\ns.extend([ 1, 2, 3 ])\nreturn s");

    c.method<&Self::clone>("clone").overrides<I_Cloneable>().doc("Creates new hash-set, shares child objects.");
    c.method<&Self::deepClone>("deepClone")
        .overrides<I_Cloneable>()
        .doc("Creates new hash-set via deep copying of the source set.");
    c.method<&HashSet_Impl::iter>("iter").overrides<I_Iterable_Generic>();
    c.method<&Self::clear>("clear").overrides<Parent>().doc("Clears the hash-set.");
    c.method<&Parent::extend>("extend").overrides<Parent>().doc("Inserts objects in the hash-set.");
    c.method<&Parent::insert>("insert").overrides<Parent>().doc("Inserts object in the hash-set.");
    c.method<&Self::remove>("remove").overrides<Parent>().doc("Removes object from the hash-set.");
    c.method<&Self::contains>("contains")
        .overrides<I_Set_Generic>()
        .doc("Returns TRUE if the hash-set contains an object.");

    c.method<&HashSet_Impl::add>(Any::$__add__);
    c.method<&describe_constructors>(Any::$__init__, "source")
        .independent()
        .defaults(None())
        .doc("Creates an empty hash-set or hash-set from a passed items.")
        .example_cpp("const HashSet<Integer> s { 1, 2 };")
        .example_js_py("quor.HashSet( quor.Integer )( [ 1, 2 ] )");
    c.method<&HashSet_Impl::subtract>(Any::$__sub__);
    c.method<&HashSet_Impl::swap>(Self::$swap, "( self, other: HashSet<@T> )").doc("Swaps elements of two hash-sets.");

    c.property<&Self::isEmpty>("__isEmpty__").overrides<I_Set_Generic>().doc("TRUE if the hash-set is empty.");
    c.property<&Self::length>("__len__").overrides<I_Set_Generic>().doc("Count of elements in the hash-set.");
}

}  // namespace

constinit native_class HashSet_Generic::definition{kCast, {.name = "HashSet<T>", .define = define_hash_set}};

Type HashSet_Generic::getTypeInstance(Type const& element, Class_Generic const& cls) {
    return make_collection_type(cls, kIsInstance, {element}, variance::invariant);
}

}  // namespace quor
