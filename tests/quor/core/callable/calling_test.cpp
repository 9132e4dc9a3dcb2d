/*
 * Checks the ways to call a callable indirectly: with a list of items, with a map of named
 * arguments, or with leading arguments bound. The same calls go to native functions and to
 * scripted instances, which must behave alike. Named calls match map keys to the signature's
 * parameters and fall back to defaults, so much of the detail concerns telling an absent name from
 * a present but unusual value. The last tests cover the state a callable carries, above all its
 * annotations.
 */
#include "quor/builtins/enums/Importance.h"
#include "quor/builtins/objects/freezing.h"
#include "tests/quor/core/callable/functions.h"

namespace quor::test {
namespace {

TEST(CallWith, PassesUpToTwelveItems) {
    EXPECT_EQ(items(call(make_echo(), "callWith", list({}))), "");
    // A string is iterated like any other sequence and yields character codes, so "AB" arrives as
    // two integers. The number 5 below cannot be iterated and is a bad argument.
    EXPECT_EQ(items(call(make_echo(), "callWith", "AB")), "65,66");
    EXPECT_EQ(items(call(make_echo(), "call", counting_to(12))), "1,2,3,4,5,6,7,8,9,10,11,12");
    EXPECT_TRUE(BadArgument::cast(call(make_echo(), "callWith", 5)));
}

TEST(CallWith, NamesTheCallableThatGotTooManyArguments) {
    EXPECT_EQ(error_of(make_f().callWith(counting_to(13))), "[m.f] Too many arguments.");
    EXPECT_EQ(error_of(make_echo().callWith(counting_to(13))), "[] Too many arguments.");
    EXPECT_EQ(error_of(scripted_callable().callWith(counting_to(13))), "[<anonymous function>] Too many arguments.");
}

TEST(CallWithNamed, TakesEachParameterFromTheMapOrFromItsDefault) {
    // The function has the parameters a, b = 1 and c = 2. None is a value and suppresses the
    // default, giving "0,none,2"; unknown names such as "other" are ignored; a has no default, so
    // leaving it out is an error.
    for (auto const& [given, expected] : {std::pair{names{{"a", 0}}, "0,1,2"},
                                          {names{{"a", 0}, {"c", 5}}, "0,1,5"},
                                          {names{{"a", 0}, {"b", None()}, {"other", 9}}, "0,none,2"},
                                          {names{{"b", 3}}, "[m.f] Unable to get value for: a."}})
        EXPECT_EQ(items(call(make_f(), "callWithNamed", given)), expected) << given;
    for (I_Callable_Generic const& functor : {scripted_callable(), scripted_callable("(x, y = 7) -> Any")})
        EXPECT_EQ(items(functor.callWithNamed(names{{"x", 1}})), "1,7");
    // Binding 7 uses up a, so the map can fill b and c: b falls back to 1 and c is 5. No required
    // parameter is left.
    EXPECT_EQ(items(make_f().bindArguments(7).callWithNamed(names{{"c", 5}})), "7,1,5");
    EXPECT_EQ(make_f().bindArguments(7).requiredParameterCount(), 0);
}

TEST(CallWithNamed, FindsWhatIsAbsentFromAMapThatConvertsItsDefault) {
    // The key b is absent and gets its default 1, whereas c is present with null and must arrive
    // as none.
    EXPECT_EQ(items(call(make_f(), "callWithNamed", call_quor("JsonObject", R"({"a": "x", "c": null})"))),
              "'x',1,none");
}

TEST(CallWithNamed, PassesAnErrorOnInsteadOfTheDefault) {
    Error const error("no value");
    // An error stored under a name counts as the argument. It is passed on as the same object, and
    // b's default 1 is not used.
    EXPECT_EQ(sequence(make_f().callWithNamed(names{{"a", 0}, {"b", error}})).at(1).get(), error.get());
}

TEST(CallWithNamed, TakesAFailedLookUpForAnAbsentName) {
    Any const broken = instance_of("Broken", [](internal::class_builder& c) {
        c.extends<I_Map<String, Any>>();
        // This get returns an error for an unknown name where another map would return the default
        // it was given. Since contains denies b and c, those errors must be read as absence, which
        // yields the defaults 1 and 2.
        c.method("get", closure([](Any const&, String const& name, Any const&) -> Any {
                     return name == "a" ? Any(0) : Error("no such name");
                 }))
            .overrides<I_Map_Generic>();
        c.method("contains", closure([](Any const&, String const& name) { return name == "a"; }))
            .overrides<I_Map_Generic>();
        for (auto const& [name, value] : {std::pair<char const*, Any>{"keys", list({"a"})},
                                          {"keysType", String::getType()},
                                          {"valuesType", Any::getType()}})
            c.property(name).constant(value).overrides<I_Map_Generic>();
    });
    EXPECT_EQ(items(call(make_f(), "callWithNamed", broken)), "0,1,2");
}

TEST(CallWithNamed, ReportsASignatureThatDoesNotFit) {
    CppCallable_Generic const f = make_f();
    // The text names one parameter for a function that takes three. The mismatch is reported by
    // the call that needs the signature.
    f.setSignature(String("a"));
    EXPECT_EQ(error_of(f.callWithNamed(names{{"a", 0}})), "f: Parameter count mismatch: extra parameters: Any, Any.");
    EXPECT_EQ(error_of(scripted_callable(Error("unreadable")).callWithNamed(names{{"x", 1}})), "unreadable");
}

TEST(CallableInstance, IsCalledAndBoundLikeAnyCallable) {
    I_Callable_Generic const functor = scripted_callable();
    EXPECT_EQ(items(functor(1, 2)), "1,2");
    EXPECT_EQ(functor.parameterCount(), 2);
    EXPECT_EQ(items(function(call(functor, "bindArguments", 1))(2)), "1,2");

    EXPECT_EQ(functor.bindInstance("self").get(), functor.get());
    // An independent callable ignores binding and returns itself. Once it is no longer
    // independent, the instance becomes its first argument, so calling it with 2 gives 'self' and
    // 2.
    functor.setIndependent(false);
    EXPECT_EQ(items(functor.bindInstance("self")(2)), "'self',2");
}

TEST(CallableInstance, KeepsItsStateInCheckedFields) {
    I_Callable_Generic const functor = scripted_callable();
    EXPECT_EQ(functor.importanceLevel(), 30);
    functor.setPropertyValue("importance", Importance(Importance::PRIMARY));
    EXPECT_EQ(functor.importance().name(), "PRIMARY");

    Module const module = get_module("m").unwrap();
    functor.setDeclaringContext(module);
    EXPECT_EQ(functor.declaringContext().get(), module.get());

    for (char const* field : {"_annotations", "_declaring_context", "_importance", "_independent"}) {
        EXPECT_TRUE(Error::cast(functor.setFieldValue(field, list({})))) << field;
        // None clears the three other fields but is refused for _independent. The std::string
        // makes this a comparison of text; two char pointers would be compared by address.
        EXPECT_EQ(!Error::cast(functor.setFieldValue(field, None())), field != std::string("_independent")) << field;
    }
}

TEST(CallableAnnotations, WorkAlikeOnObjectsClassesAndInstances) {
    Any const cls = internal::class_builder(String("Annotated")).unwrap();
    for (Any const& callable : {Any(make_f()), cls, Any(scripted_callable())}) {
        call(callable, "setAnnotation", "", 0);
        call(callable, "setAnnotation", "key", 1);
        call(callable, "setAnnotation", "key", 2);
        EXPECT_EQ(call(callable, "annotationValue", "key"), 2) << callable;

        names const copy = callable.propertyValue("annotations").as<names>().unwrap();
        EXPECT_EQ(copy.length(), 1) << callable;
        // The property hands out a copy, so clearing it must leave the callable's own annotations
        // in place.
        copy.clear().unwrap();
        EXPECT_EQ(call(callable, "hasAnnotation", "key"), true) << callable;

        call(callable, "removeAnnotation", "key");
        EXPECT_EQ(shown(call(callable, "annotationValue", "key")), "none") << callable;
    }
}

TEST(CallableAnnotations, AreReplacedTogetherByAMapThatMayLookAtThem) {
    CppCallable_Generic const f = make_f();
    auto& callable = f.object<internal::object_value_callable>();
    f.setAnnotation("old", 1);
    // Builds a map that looks up an annotation of f whenever it is iterated. The old annotations
    // must still be in place at that moment, so they cannot be cleared before the new map has been
    // read.
    auto const map_of = [&](Any const& entries) {
        return internal::as_handle<I_Map<String, Any>>(instance_of("Entries", [&](internal::class_builder& c) {
            c.property("elementsType").constant(Any::getType());
            c.method("iter", closure([&f, entries](Any const&) {
                         EXPECT_TRUE(f.hasAnnotation("old"));
                         return iterable(entries).iter();
                     }));
        }));
    };

    // The first entry is usable but the second has the key 3, not a string. Nothing may be kept
    // from the failed attempt, and the next map still finds "old" while it is read.
    EXPECT_TRUE(callable.set_annotations(map_of(list({tuple({"new", 2}), tuple({3, 4})}))).isError());
    EXPECT_FALSE(f.hasAnnotation("new"));
    callable.set_annotations(map_of(list({tuple({"new", 2})}))).unwrap();
    EXPECT_EQ(shown(f.annotations()), "<HashMap<String, Any> {'new':2}>");
    callable.reset_annotations();
    EXPECT_FALSE(f.hasAnnotation("new"));
}

TEST(CallableAnnotations, AreRefusedByAFrozenInstance) {
    EXPECT_EQ(call(freeze(scripted_callable()), "setAnnotation", "key", 1).get(), Error::frozen().get());
}

}  // namespace
}  // namespace quor::test
