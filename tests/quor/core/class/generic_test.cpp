/*
 * Checks the interface of a generic class on a pair built with the class builder: its description,
 * its instantiation and its default arguments. Arguments may be classes, types or names, and equal
 * ones must lead to the same class object. Defaults are set through a property, which must refuse
 * bad input without losing the values it had.
 */
#include "quor/core/class/Generic.h"

#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/type/Type.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

Generic_Generic new_pair() { return Generic_Generic::cast(internal::class_builder(String("Pair<A, B>")).unwrap()); }

TEST(Generic, DescribesItsParameters) {
    struct Row {
        Any generic;
        char const* name;
        int count;
        char const* signature;
    };
    for (auto const& [generic, name, count, signature] : {
             Row{new_pair(), "Pair<A, B>", 2, "( A: Type, B: Type ) -> Class"},
             {Tuple_Generic::getClass(), "Tuple<...>", -1, "() -> Class"},
             {Generic_Generic::getClass(), "Generic<R>", 1, "( R: Type ) -> Class"},
         }) {
        EXPECT_EQ(generic.propertyValue("nameWithParameters"), name);
        EXPECT_EQ(generic.propertyValue("parameterCount"), count) << name;
        // A variadic generic reports -1 as its count, so the sign alone tells the two kinds apart.
        EXPECT_EQ(generic.propertyValue("hasVariadicParameters"), count < 0) << name;
        EXPECT_EQ(Signature::cast(generic.propertyValue("signature")).toString(), signature);
    }
}

TEST(Generic, GivesOneClassForEqualArguments) {
    Generic_Generic const pair = new_pair();
    Class_Generic const cls = pair(Integer::getClass(), String::getClass()).unwrap();
    // Comparing the object pointers shows that the class is the same one, not merely one with the
    // same name.
    EXPECT_EQ(pair.instantiateImpl({Integer::getType(), String::getType()}).get(), cls.get());
    EXPECT_EQ(call(pair, "call", Integer::getClass(), "String").get(), cls.get());
    EXPECT_EQ(error_of(pair(Integer::getClass())), "Parameters count mismatch: Pair.");

    // A weak reference to the generic counts as a generic, whereas a class made from it does not.
    EXPECT_TRUE(Generic_Generic::getType().matches(internal::object_value_weak_ref::create(pair)));
    EXPECT_FALSE(Generic_Generic::getType().matches(cls));
}

TEST(Generic, FillsMissingArgumentsFromDefaultsThatCanBeReplaced) {
    Generic_Generic const pair = new_pair();
    Type const integer = Integer::getType();
    EXPECT_TRUE(is_none(pair.setPropertyValue("parameterDefaults", list({integer, String::getType()}))));
    EXPECT_EQ(pair().unwrap().name(), "Pair<Integer, String>");

    EXPECT_EQ(error_of(pair.setPropertyValue("parameterDefaults", list({integer, integer, integer}))),
              "Too many values.");
    EXPECT_TRUE(internal::is_error_result(pair.setPropertyValue("parameterDefaults", list({1.5}))));
    // Both refused lists, one too long and one with a number in it, leave the earlier two defaults
    // in place.
    EXPECT_EQ(pair.propertyValue("parameterDefaults").propertyValue("__len__"), 2);

    // An empty list is accepted and removes the defaults, so a call without arguments fails again.
    pair.setPropertyValue("parameterDefaults", list({}));
    EXPECT_TRUE(pair().isError());
}

TEST(Generic, RefusesDefaultsFromAListThatHasNoItemStore) {
    // Created as a plain instance, this object has the class of a list but not a list's own
    // storage for items. A check of the class alone would accept it.
    Any const hollow = internal::object_value_instance::create(internal::class_object(List<Any>::getClass()));
    internal::class_builder c{String("Source")};
    c.abstract().extends<I_Iterable<Any>>();
    // The source passes as an iterable, and the hollow list only comes to light when its items are
    // collected.
    c.method("collect", closure([hollow](Any const&) { return internal::as_handle<List_Generic>(hollow); }))
        .overrides<I_Iterable_Generic>();
    Any const source = internal::object_value_instance::create(internal::class_object(c.unwrap()));
    EXPECT_EQ(error_of(new_pair().setPropertyValue("parameterDefaults", source)), "Invalid argument: <Source>");
}

}  // namespace
}  // namespace quor::test
