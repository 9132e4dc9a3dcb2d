/*
 * Defines the class I_Map<K, V> and the behaviour that its implementers inherit. The defaults for
 * iteration, length and values are derived from `keys`, `get` and `valuesType`, which are abstract
 * here and come from the implementing class. They call these through the map handle, so an
 * override in that class takes effect. The class also extends I_Iterable, with the pair type
 * computed from K and V as its element type.
 */
#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/protocols/collections/element_types.h"
#include "quor/builtins/protocols/collections/measuring.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/reflection.h"

namespace quor {

using namespace internal;

namespace {

using Self = I_Map_Generic;

// The numbers are positions in the list of type arguments, 0 for keys and 1 for values, so they
// must agree with the order in which getTypeInstance() passes them.
constexpr instantiation_test kIsInstance = casts_to_instance<Self, 0, 1>;

struct I_Map_Impl {
    // Computes the argument for the parent I_Iterable from the map's own arguments: String and
    // Integer become the single type I_Tuple<String, Integer>.
    static List<Type> pair_type(I_Iterable<Type> const& key_and_value) {
        type_vector types;
        for (Type const& type : key_and_value) types.push_back(type);
        return single_type_argument(Type(I_Tuple_Generic::genericInstance(types)));
    }

    // Builds all pairs before the first one is handed out, calling get() once for each key. Keys a
    // and b give the list (a, get(a)), (b, get(b)). A failure of the keys or of any get() is
    // thrown at once, and not when the loop reaches that pair.
    static I_Iterator_Generic iter(Self const& self) {
        auto const pairs = I_Iterable_Generic::createInstance(self.elementsType());
        for (Any const& key : self.keys().unwrap().collect().unwrap())
            pairs.appendUnsafe(I_Tuple_Generic::createInstance({key, self.get(key).unwrap()}));
        return pairs.iter();
    }

    // Counts the keys, so no value is fetched. An Error of `keys` is returned and not thrown.
    static Result<Integer> length(Self const& self) {
        Result<I_Sequence<Any>> const keys = self.keys().evaluate();
        if (keys.isError()) return keys.error();
        return keys.unwrap().length();
    }

    // The values come in the order of the keys, one for each key. The first key whose value cannot
    // be fetched or does not match ends the work with an Error, and no partial list is returned.
    static Result<I_Sequence<Any>> values(Self const& self) {
        Result<I_Sequence<Any>> const keys = self.keys().evaluate();
        if (keys.isError()) return keys;

        Type const type = self.valuesType();
        auto const values = I_Iterable_Generic::createInstance(type);
        for (Any const& key : keys.unwrap()) {
            Result<Any> const value = self.get(key);
            if (value.isError()) return value.error();
            // appendUnsafe() checks nothing, so this test is what keeps the new list true to its
            // declared element type.
            if (!type.matches(value))
                return Error("[{}::values] Unable to cast value: {}."_string.arg(class_of(self).name(), quoted(value)));
            values.appendUnsafe(value);
        }
        return as_handle<I_Sequence<Any>>(values);
    }
};

void define_map(class_builder& c) {
    c.abstract().default_parameters<I_Immutable, Any>().doc("Container which maps keys to values.");
    // pair_type runs for each set of arguments and keeps the parent in step with them, so a map is
    // an iterable of its own pairs.
    c.extends<I_Iterable_Generic>().instantiates(I_Iterable_Generic::getClass(), closure<&I_Map_Impl::pair_type>());
    c.type_factory<&instantiation_type<kIsInstance>>();

    c.method<&I_Map_Impl::iter>(Self::$iter, "( self: @Self ) -> I_Iterator<I_Tuple<@K, @V>>")
        .overrides<I_Iterable_Generic>()
        .doc("Returns an iterator over a map.");
    c.abstract_method(Self::$contains, "( self, key: @K ) -> Boolean")
        .doc("Returns TRUE if a map contains pair with such key.");
    // `def` may be left out and is then None, so a missing key without a default is no Error.
    c.abstract_method(Self::$get, "( self, key: @K, def: @V? = none ) -> Any")
        .defaults(None())
        .doc("Returns value from the map or default value if not found.");
    c.property<&default_is_empty<Self>>(Self::$$__isEmpty__).doc("TRUE if the map doesn't contain any elements.");
    c.property<&I_Map_Impl::length>(Self::$$__len__).importance(kImportancePrimary).doc("Count of pairs in the map.");
    c.property<&I_Map_Impl::values>(Self::$$values).doc("All values in the map.");
    c.abstract_property<I_Sequence_Generic>(Self::$$keys).doc("All keys in the map.");
    c.abstract_property<Type>(Self::$$keysType).doc("Type-mask for keys.");
    c.abstract_property<Type>(Self::$$valuesType).doc("Type-mask for values.");
}

}  // namespace

// constinit makes the compiler prove that this is initialised before any code runs, so other
// static initialisers can refer to it. It stores define_map as a function and does not call it
// here.
constinit native_class I_Map_Generic::definition{kCast, {.name = "I_Map<K, V>", .define = define_map}};

// Uses the same test as the type factory in define_map, so both ways to a Type accept the same
// maps.
Type I_Map_Generic::getTypeInstance(Type const& keys, Type const& values, Class_Generic const& cls) {
    return make_collection_type(cls, kIsInstance, {keys, values});
}

}  // namespace quor
