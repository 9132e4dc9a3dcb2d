#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/collection_definition.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

using namespace internal;
using Self = HashMap_Generic;

constexpr instantiation_test kIsInstance = casts_to_instance<Self, 0, 1>;

Any make_map(Type const& keys, Type const& values, I_Iterable_Generic const& source) {
    auto const refuse = [&](char const* part, Any const& refused) {
        return Error("[HashMap<{}, {}>] The {} type is incompatible: {}."_string.arg(keys.name(), values.name(), part,
                                                                                     quoted(refused)));
    };
    auto const map = object_value_hash_map::create(keys, values);
    Result<None> const walk =
        gather_pairs(source.cursor(), *map, [&](Any const& key, Any const& value) -> Result<None> {
            if (!as_key(keys, key)) return refuse("key", key);
            if (!values.matches(value)) return refuse("value", value);
            return {};
        });
    return walk.isError() ? Any(walk) : Any(map);
}

Result<None> hash_map_validator(Class_Generic const& instantiation) {
    object_value_class& cls = class_object(instantiation);
    if (cls.type_arguments().empty()) return {};
    Type const keys = type_argument(cls.type_arguments(), 0);
    Type const values = type_argument(cls.type_arguments(), 1);
    if (!may_be_key_type(keys))
        return Error("[{}] Only immutable objects must be used as keys."_string.arg(instantiation));

    inherit_runtime_only(cls, cls.type_arguments());
    set_constructors(
        cls, closure([keys, values]() -> Any { return object_value_hash_map::create(keys, values); }),
        closure([keys, values](I_Iterable_Generic const& source) { return make_map(keys, values, source); }));
    return {};
}

struct HashMap_Impl {
    static Any get(Self const& self, I_Immutable const& key, Any const& fallback) {
        return self.object<object_value_hash_map>().get(key, fallback);
    }

    /// Unlike the C++ method, refuses a frozen map, as a script would take None for a success.
    static Result<Any> remove(Self const& self, I_Immutable const& key) {
        if (self.get()->is_frozen() && self.contains(key)) return Error::frozen();
        return self.remove(key);
    }

    static Result<Self> add(Self const& self, I_Map_Generic const& other) {
        Result<I_Sequence<Any>> const keys = other.keys().evaluate();
        if (keys.isError()) return keys.error();

        Self sum = self.clone();
        Type const key_type = self.keysType();
        Result<None> const walk = for_each_item(keys.unwrap().cursor(), [&](Any const& item) -> Any {
            I_Immutable const key = as_key(key_type, item);
            if (!key) return Error("An invalid key: {}."_string.arg(quoted(item)));
            Result<Any> const value = other.get(key);
            return value.isError() ? Any(value) : sum.set(key, value);
        });
        if (walk.isError()) return walk.error();
        return sum;
    }

    static Result<None> swap(Self const& self, Self const& other) {
        if (!Self::castInstance(other, self.keysType(), self.valuesType())) return Error("Types mismatch.");
        return self.swapChecked(other);
    }
};

void define_properties(class_builder& c) {
    using Parent = I_Map_Generic;
    c.property<&Self::isEmpty>("__isEmpty__").overrides<Parent>().doc("TRUE if the hash-map is empty.");
    c.property<&Self::keys>("keys").overrides<Parent>().doc("All keys in the hash-map.");
    c.property<&Parent::keysType>("keysType").overrides<Parent>().doc("Type-mask for keys.");
    c.property<&Self::length>("__len__").overrides<Parent>().doc("Count of pairs in the hash-map.");
    c.property<&Self::values>("values").overrides<Parent>().doc("All values in the hash-map.");
    c.property<&Parent::valuesType>("valuesType").overrides<Parent>().doc("Type-mask for values.");
}

void define_hash_map(class_builder& c) {
    using Parent = I_MutableMap_Generic;
    c.default_parameters<I_Immutable, Any>().finalized().extends<I_Cloneable, Parent>().instantiates<Parent>();
    c.validator<&hash_map_validator>().type_factory<&instantiation_type<kIsInstance>>();
    c.doc("Hash table which maps keys to values.")
        .example_cpp("const HashMap<Integer, Integer> {{ 1, 2 }, { 2, 0 }};")
        .example_js("m = quor.HashMap( quor.Integer, quor.Integer )()\nm.set( 1, 2 )")
        .example_py("m = quor.HashMap( quor.Integer, quor.Integer )()\nm.set( 1, 2 )\nreturn m");

    c.method<&Self::clone>("clone").overrides<I_Cloneable>().doc("Creates new hash-map, share child objects.");
    c.method<&Self::deepClone>("deepClone")
        .overrides<I_Cloneable>()
        .doc("Creates new hash-map via deep copying of a source object.");
    c.method<&Self::contains>("contains")
        .overrides<I_Map_Generic>()
        .doc("Returns TRUE if the hash-map contains a pair with such key.");
    c.method<&HashMap_Impl::get>("get").overrides<I_Map_Generic>().defaults(None()).doc(
        "Returns value from the hash-map or default value if not found.");
    c.method<&Self::clear>("clear").overrides<Parent>().doc("Removes all pairs from the hash-map.");
    c.method<&Parent::extend>("extend").overrides<Parent>().doc("Adds pairs from another map to the hash-map.");
    c.method<&HashMap_Impl::remove>("remove").overrides<Parent>().doc(
        "Removes pair from the map by a key. Returns value from the pair if any");
    c.method<&Self::set>("set").overrides<Parent>().doc("Inserts/updates pair in a hash-map.");

    c.method<&HashMap_Impl::add>(Any::$__add__);
    c.method<&describe_constructors>(Any::$__init__, "source")
        .independent()
        .defaults(None())
        .doc("Creates an empty hash-map or hash-map from a passed pairs.")
        .example_cpp(R"(const HashMap<Integer, String> hm { 0, "ABC" };)")
        .example_js("quor.HashMap( quor.Integer, quor.String )( [[ 0, 'ABC' ]] )")
        .example_py("quor.HashMap( quor.Integer, quor.String )( { 0: 'ABC' } )");
    c.method<&HashMap_Impl::swap>(Self::$swap, "( self, other: HashMap<@K, @V> )")
        .doc("Swaps elements of two hash-maps.");
    define_properties(c);
}

}  // namespace

constinit native_class HashMap_Generic::definition{kCast, {.name = "HashMap<K, V>", .define = define_hash_map}};

Type HashMap_Generic::getTypeInstance(Type const& keys, Type const& values, Class_Generic const& cls) {
    return make_collection_type(cls, kIsInstance, {keys, values});
}

}  // namespace quor
