/*
 * Checks how generic classes turn arguments into classes: caching, parents, field types,
 * validators and defaults. An instantiation is looked up by its arguments, gets parents that are
 * instantiated in turn, and is remembered only if the validators accept it. Each one has its own
 * field types and its own changes from a validator. The last tests go through the interface that a
 * script uses, where arguments can also be names.
 */
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/signature/Signature.h"
#include "tests/quor/core/class/definitions.h"

namespace quor::test {
namespace {

// Unwraps the result, so it suits only arguments that the generic must accept; a refusal is
// checked on the plain call instead.
template <class... Args>
Class_Generic instance_of(Class_Generic const& generic, Args const&... arguments) {
    return Result<Class_Generic>::from(generic(arguments...)).unwrap();
}

std::string name_of(Class_Generic const& cls) { return class_object(cls).name().toStdString(); }

TEST(Generics, EqualArgumentsGiveTheSameClassAndDefaultsCompleteThem) {
    Any const integer = Integer::getClass(), string = String::getClass();
    // The spaces in the declaration do not become part of the name, as the next check shows.
    auto const pair = new_generic({"Pair< A , B >", list({E::default_parameters, integer, string})});
    EXPECT_EQ(name_of(instance_of(pair)), "Pair<Integer, String>");
    EXPECT_EQ(instance_of(pair, integer), instance_of(pair));
    EXPECT_NE(instance_of(pair, string), instance_of(pair));
    EXPECT_EQ(error_of(pair(integer, integer, integer)), "Parameters count mismatch: Pair.");

    // Builds a new union on each call, so the two arguments can only match by what they contain.
    auto const either = [&] { return internal::type_union_of_unsafe({integer, string}); };
    EXPECT_EQ(instance_of(pair, either()), instance_of(pair, either()));
    EXPECT_EQ(name_of(instance_of(new_generic({"V<...>"}))), "V<>");
    EXPECT_EQ(error_of(class_object(new_class({"C"})).instantiate({})), "Must be called for generic classes only: C.");
}

TEST(Generics, TheCacheKeepsEveryInstantiationAsItGrows) {
    auto const generic = new_generic({"G<T>"});
    std::vector<std::pair<Class_Generic, Class_Generic>> made;
    for (int i = 0; i < 100; ++i) {
        // Each argument is a different class with the same name "A", so a cache that went by name
        // would mix them up.
        Class_Generic const argument = new_class({"A"});
        made.emplace_back(argument, instance_of(generic, argument));
    }
    // Looking up again only after all 100 are made shows that growth lost none, and the final size
    // shows that the lookups added none.
    for (auto const& [argument, cls] : made) EXPECT_EQ(instance_of(generic, argument), cls);
    EXPECT_EQ(class_object(generic).instantiations().size(), made.size());
}

TEST(Generics, AnInstantiationDerivesFromItsParentsInstantiations) {
    auto const base = new_generic({"Base<T>", list({E::annotation, "a", 1})});
    auto const middle = new_generic({"Middle<T>", list({E::extends, base}), list({E::instantiates, base})});
    // Drops the first argument, so Top<K, V> hands only V to Middle<T>.
    auto const second =
        closure([](List<Type> const& types) { return internal::as_handle<List<Type>>(call(types, "sliced", 1)); });
    auto const top = new_generic({"Top<K, V>", list({E::extends, middle}), list({E::instantiates, middle, second})});

    auto const cls = instance_of(top, String::getClass(), Integer::getClass());
    // Top<String, Integer> leads to Middle<Integer> and from there to Base<Integer>. The generics
    // themselves are ancestors too and stand before the instantiations.
    EXPECT_EQ(names_of(class_object(cls).ancestors()), "Middle Base Top Middle<Integer> Base<Integer>");
    EXPECT_EQ(class_object(instance_of(base, cls)).annotation_value("a"), 1);

    // Without a function to choose them, both arguments go on to Base, which takes one. The
    // definition itself is accepted, and the error appears at the instantiation.
    auto const mismatched = new_generic({"Bad<K, V>", list({E::extends, base}), list({E::instantiates, base})});
    EXPECT_EQ(error_of(mismatched(cls, cls)), "Parameters count mismatch: Base.");
}

TEST(Generics, AFieldIsTypedByTheArgumentOfEachInstantiation) {
    // The text names the parameter, so the field has no fixed type until T is known.
    auto const box = new_generic({"Box<T>", list({E::fields, field("value", attributes().type_text("@T"))})});
    Class_Generic const numbers = instance_of(box, Integer::getClass());
    // The subclass is included to show that an inherited field keeps the type its parent was
    // instantiated with.
    for (Class_Generic const& cls : {numbers, new_class({"Numbers", list({E::extends, numbers})})}) {
        Any const object = cls();
        EXPECT_EQ(object.fieldValue("value"), 0);
        EXPECT_FALSE(Error::cast(object.setFieldValue("value", 5)));
        EXPECT_TRUE(Error::cast(object.setFieldValue("value", list({}))));
        // The descriptor names the argument's type, not the parameter.
        EXPECT_EQ(cls.definedField("value").unwrap().type().unwrap().name(), "Integer");
    }
}

TEST(Generics, AValidatorsRefusalIsNotCached) {
    bool refuse = false;
    // The closure refers to the local flag, so the same generic can be made to refuse and later to
    // accept.
    auto const generic = new_generic(
        {"G<T>", list({E::validator, closure([&](Any const&) -> Any { return refuse ? Error("no") : Any(); })})});
    refuse = true;
    EXPECT_EQ(error_of(generic(Integer::getClass())), "no");
    // This way of instantiating gives a class even while the validator would refuse.
    EXPECT_EQ(name_of(class_object(generic).instantiate_unsafe({String::getType()})), "G<String>");
    refuse = false;
    // The same argument that was refused now succeeds, so neither the refusal nor a half-made
    // class was kept.
    EXPECT_EQ(name_of(instance_of(generic, Integer::getClass())), "G<Integer>");
}

TEST(Generics, EachInstantiationEarnsWhatAValidatorGivesOnItsOwn) {
    auto const validator = closure([](Class_Generic const& handle) {
        internal::object_value_class& cls = class_object(handle);
        // Leaves classes with exactly one argument untouched, so that "one" and "two" below come
        // out different.
        if (cls.type_arguments().size() == 1) return;
        cls.add_parent_unsafe(I_Immutable::getClass());
        // The number is captured by value for each class. With two arguments the initialiser gives
        // 2.
        cls.set_field_initializer_unsafe("count", closure([count = cls.type_arguments().size()] { return count; }));
    });
    auto const generic = new_generic({"G<...>", list({E::validator, validator}), list({E::fields, "count"})});
    // The generic serves as its own argument here; only the number of arguments matters to the
    // validator.
    Class_Generic const one = instance_of(generic, generic), two = instance_of(generic, generic, generic);

    EXPECT_FALSE(I_Immutable::cast(one()));
    EXPECT_FALSE(class_object(one).is_ancestor(&class_object(I_Immutable::getClass())));
    EXPECT_TRUE(I_Immutable::cast(two()));
    EXPECT_EQ(two().fieldValue("count"), 2);
}

TEST(Generics, InstantiationThatNeverEndsIsAnError) {
    auto const generic = new_generic({"G<T>"});
    // The link to itself needs an extension, since the generic must exist before an entry can
    // refer to it. Making G<Integer> then asks for G<Integer> as a parent, without end.
    extend({generic, list({E::instantiates, generic})}).unwrap();
    EXPECT_EQ(error_of(generic(Integer::getClass())), "Recursion detected!");
}

TEST(Generics, AGenericDescribesItsParameters) {
    struct Row {
        Any generic;
        char const* name;
        int count;
        char const* signature;
    };
    // A count of -1 stands for a variable number of parameters, and such a generic shows none in
    // its signature.
    for (auto const& [generic, name, count, signature] : {
             Row{new_generic({"Pair<A, B>"}), "Pair<A, B>", 2, "( A: Type, B: Type ) -> Class"},
             {Tuple_Generic::getClass(), "Tuple<...>", -1, "() -> Class"},
             {Generic_Generic::getClass(), "Generic<R>", 1, "( R: Type ) -> Class"},
         }) {
        EXPECT_EQ(generic.propertyValue("nameWithParameters"), name);
        EXPECT_EQ(generic.propertyValue("parameterCount"), count) << name;
        EXPECT_EQ(generic.propertyValue("hasVariadicParameters"), count < 0) << name;
        EXPECT_EQ(Signature::cast(generic.propertyValue("signature")).toString(), signature);
    }
}

TEST(Generics, AnArgumentIsAClassATypeOrAName) {
    auto const pair = Generic_Generic::cast(new_generic({"Pair<A, B>"}));
    Class_Generic const cls = pair(Integer::getClass(), String::getClass()).unwrap();
    EXPECT_EQ(pair.instantiateImpl({Integer::getType(), String::getType()}).get(), cls.get());
    // The second argument is given by name, and the lookup still finds the class made from the
    // class objects.
    EXPECT_EQ(call(pair, "call", Integer::getClass(), "String").get(), cls.get());
    EXPECT_EQ(error_of(pair(Integer::getClass())), "Parameters count mismatch: Pair.");

    EXPECT_TRUE(Generic_Generic::getType().matches(internal::object_value_weak_ref::create(pair)));
    EXPECT_FALSE(Generic_Generic::getType().matches(cls));
}

TEST(Generics, DefaultArgumentsCanBeReplaced) {
    auto const pair = Generic_Generic::cast(new_generic({"Pair<A, B>"}));
    Type const integer = Integer::getType();
    EXPECT_TRUE(is_none(pair.setPropertyValue("parameterDefaults", list({integer, String::getType()}))));
    EXPECT_EQ(pair().unwrap().name(), "Pair<Integer, String>");

    EXPECT_EQ(error_of(pair.setPropertyValue("parameterDefaults", list({integer, integer, integer}))),
              "Too many values.");
    EXPECT_TRUE(internal::is_error_result(pair.setPropertyValue("parameterDefaults", list({1.5}))));
    // The two defaults set at the start are still there, so a refused list replaces nothing, not
    // even in part.
    EXPECT_EQ(pair.propertyValue("parameterDefaults").propertyValue("__len__"), 2);

    pair.setPropertyValue("parameterDefaults", list({}));
    EXPECT_TRUE(pair().isError());
}

TEST(Generics, DefaultArgumentsAreNotTakenFromAListThatHasNoItemStore) {
    // It has the class of a list but is a bare instance without a store for items, so reading
    // items from it must be avoided.
    Any const hollow = internal::object_value_instance::create(internal::class_object(List<Any>::getClass()));
    internal::class_builder c{String("Source")};
    c.abstract().extends<I_Iterable<Any>>();
    c.method("collect", closure([hollow](Any const&) { return internal::as_handle<List_Generic>(hollow); }))
        .overrides<I_Iterable_Generic>();
    Any const source = internal::object_value_instance::create(internal::class_object(c.unwrap()));
    // The error names the source that was assigned, not the hollow list that its "collect"
    // returned.
    EXPECT_EQ(error_of(new_generic({"Pair<A, B>"}).setPropertyValue("parameterDefaults", source)),
              "Invalid argument: <Source>");
}

}  // namespace
}  // namespace quor::test
