#include "quor/builtins/multimethods/Multimethod.h"

#include "quor/builtins/collections/List.h"
#include "quor/builtins/objects/identity.h"
#include "quor/builtins/protocols/collections/I_Iterable.h"
#include "quor/core/signature/Signature.h"
#include "tests/quor/builtins/members/fixtures.h"

namespace quor::test {
namespace {

using internal::object_value_multimethod;

template <class F>
I_Callable_Generic function(char const* parameters, F body, std::vector<Any> defaults = {}) {
    return internal::method_builder("")
        .func(closure(body))
        .signature(String(parameters))
        .assign_defaults(defaults)
        .build();
}

object_value_multimethod& engine(Any const& multimethod) { return multimethod.object<object_value_multimethod>(); }

size_t overload_count(Any const& multimethod) { return engine(multimethod).functions().size(); }

TEST(Multimethod, PicksTheFirstOverloadForTheNumberAndTypesOfTheArguments) {
    Multimethod<Any> const f("f", closure([](Integer const&) { return 1; }),
                             closure([](Union<Integer, Float> const&) { return 2; }),
                             function("a, b", [](String const&, int b) { return 10 + b; }, {1}));
    EXPECT_EQ(f(1), 1);
    EXPECT_EQ(f(1.5), 2);
    EXPECT_EQ(f("s"), 11);
    EXPECT_EQ(f("s", 2), 12);
    EXPECT_TRUE(BadArgument::cast(f("s", list({})))) << "a lone candidate gives its own failure";
    EXPECT_EQ(error_of(f(1, 2, 3)), "Unable to find matched overload for f with 3 argument(s).");
    EXPECT_EQ(error_of(Multimethod<Any>("g")()), "Unable to find matched overload for g with 0 argument(s).");
}

TEST(Multimethod, WithoutAnExactMatchTriesEachOverloadUntilOneConvertsTheArguments) {
    Multimethod<Any> const f("f", closure([](List_Generic const&) { return 1; }),
                             closure([](Multimethod_Generic const&) { return 2; }));
    EXPECT_EQ(error_of(f(1.5)), "Unable to find matched overload for f with 1 argument(s).");
    f.addOverloadChecked(closure([](String const& text) { return text; }));
    EXPECT_EQ(f(1.5), "1.5");
}

TEST(Multimethod, CallsBetweenItsChangesMakeNoDifference) {
    Multimethod<Any> const f("f");
    for (I_Callable_Generic const& overload :
         {function("s", [](String const&) { return 1; }), function("n", [](Integer const&) { return 2; }),
          function("", [] { return 3; }), function("s, n", [](String const&, int) { return 4; }, {1}),
          function("x", [](Float const&) { return 5; }), function("t, m", [](String const&, int) { return 6; }),
          function("a, b, c", [](Any const&, int, int) { return 7; })}) {
        f.addOverloadChecked(overload);
        auto const fresh = as_handle<Multimethod_Generic>(engine(f).clone());
        for (auto const& arguments : {list({}), list({1}), list({"s"}), list({1.5}), list({"s", 1}), list({1, 2, 3})})
            EXPECT_EQ(shown(f.callWith(as_handle<List_Generic>(arguments))),
                      shown(fresh.callWith(as_handle<List_Generic>(arguments))));
        EXPECT_EQ(f.signature().toString(), fresh.signature().toString());
    }

    engine(f).set_defaults({8, 9});
    EXPECT_EQ(f(1, 2), 7);
}

TEST(Multimethod, DescribesItsOverloadsAsOneSignature) {
    auto const m = as_handle<Multimethod_Generic>(internal::make_object<object_value_multimethod>());
    m.addOverloadChecked(function("x", [](Integer const& x) { return x; }));
    m.addOverloadChecked(function("y, z", [](String const& y, Float const&) { return y; }));

    EXPECT_EQ(m.requiredParameterCount(), 1);
    EXPECT_EQ(m.parameterCount(), 2);
    EXPECT_EQ(m.signature().toString(), "( x_y: Integer | String, z: Float | None ) -> Integer | String");

    // Neither the result type nor the padding of the defaults reaches a later overload.
    m.addOverloadChecked(closure([](Any const&, Any const&, Any const&) { return 1.5; }));
    EXPECT_EQ(m.resultType().name(), "Integer | String");
    EXPECT_EQ(engine(m).functions().back().object<internal::object_value_callable>().defaults_count(), 0U);
}

TEST(Multimethod, ShowsTheDefaultsThatItsOverloadsShare) {
    Multimethod<Any> const f("f", function("a, b, c", [](String const&, int b, int c) { return b + c; }, {1, 2}));
    auto const shown_signature = [&] { return f.signature().toString(Signature::Format::WITH_DEFAULTS); };
    f.addOverloadChecked(function("a, b, c", [](Integer const&, int b, int c) { return b - c; }, {3, 2}));
    EXPECT_EQ(shown_signature(), "( a: Integer | String, b: Int32, c: Int32 = 2 ) -> Any");

    f.addOverloadChecked(function("a", [](Any const& a) { return a; }));
    EXPECT_EQ(shown_signature(), "( a: Any, b: Int32 | None = none, c: Int32 | None = 2 ) -> Any");
}

TEST(Multimethod, ReadingItsSignatureBeforeItsDefaultsAreSetMakesNoDifference) {
    for (bool const is_read_before : {false, true}) {
        Multimethod<Any> const f("f", closure([](Any const&) { return 1; }),
                                 closure([](Any const&, Any const&, int c) { return c; }));
        f.setSignature("x, y, z");
        if (is_read_before) (void)f.signature();
        f.setParameterDefaults({7});
        EXPECT_EQ(f.signature().toString(Signature::Format::WITH_DEFAULTS),
                  "( x: Any, y: Any = none, z: Int32 | None = 7 ) -> Any");
    }
}

TEST(Multimethod, MergesOthersFlatIgnoresItselfAndPassesOnWhatOverloadsLack) {
    auto const bare = closure([](int a) { return a; });
    auto const documented = internal::method_builder("").func(closure([] {})).doc("Own.").build();
    Multimethod<Any> const outer("outer");
    engine(outer).set_doc("Shared.");
    engine(outer).set_defaults({5});

    outer.addOverloadChecked(Multimethod<Any>("inner", bare, documented));
    outer.addOverloadChecked(outer);
    EXPECT_EQ(overload_count(outer), 2U);
    EXPECT_EQ(I_HasDoc::cast(bare).doc(), "Shared.");
    EXPECT_EQ(I_HasDoc::cast(documented).doc(), "Own.");
    EXPECT_EQ(bare(), 5);
}

TEST(Multimethod, MethodsOfOneNameMayCallEachOtherAndBindOnlyWhereTheyNeedAnInstance) {
    Any const object = instance_of([](class_builder& c) {
        c.method("f", closure([](Any const& self, String const&) { return call(self, "f", 20); }));
        c.method("f", closure([](Any const&, Integer const& n) { return n.value() + 1; }));
    });
    EXPECT_EQ(call(object, "f", "text"), 21);

    Multimethod<Any> const mixed(
        "mixed", closure([](Any const& self) { return self; }),
        internal::method_builder("").func(closure([](int n) { return -n; })).independent().build());
    I_Callable_Generic const bound = mixed.bindInstance(object);
    EXPECT_EQ(bound().get(), object.get());
    EXPECT_EQ(bound(3), -3);

    auto const independent = as_handle<I_Callable_Generic>(engine(mixed).independent_functions());
    EXPECT_EQ(overload_count(independent), 1U);
    EXPECT_EQ(independent.bindInstance(object).get(), independent.get());
    EXPECT_FALSE(engine(independent).dependent_functions());
}

TEST(Multimethod, WhenBoundItAnswersByTheOverloadsThatWereBound) {
    Multimethod<Any> const unbound("f",
                                   function("self, text: String", [](Any const& self, Any const&) { return self; }),
                                   function("self, n: Integer", [](Any const&, Any const&) { return 1; }));
    auto const bound = as_handle<Multimethod_Generic>(unbound.bindInstance("me"));
    EXPECT_EQ(bound("text"), "me");
    EXPECT_EQ(bound(5), 1);
    EXPECT_EQ(error_of(bound()), "Unable to find matched overload for f with 0 argument(s).");

    unbound.addOverloadChecked(closure([](Any const&, int, int) { return 2; }));
    EXPECT_EQ(error_of(bound(1, 2)), "Unable to find matched overload for f with 2 argument(s).");
    bound.addOverloadChecked(closure([](int, int) { return 3; }));
    EXPECT_EQ(bound(1, 2), 3);
    EXPECT_EQ(bound("text"), "me");
}

TEST(Multimethod, WhenBoundItHasAnnotationsOfItsOwnBesideThoseOfTheMethod) {
    Multimethod<Any> const unbound("f", closure([](Any const&) { return 0; }));
    auto const of_method = I_HasAnnotations::cast(unbound);
    of_method.setAnnotation("a", 1);
    auto const own = I_HasAnnotations::cast(unbound.bindInstance("me"));
    own.setAnnotation("b", 2);
    EXPECT_EQ(own.annotationValue("a"), 1);
    EXPECT_FALSE(of_method.hasAnnotation("b"));
}

TEST(Multimethod, WhenBoundItIsTheMethodOfThatObject) {
    Multimethod<Any> const unbound("f", closure([](Any const&) { return 0; }));
    Any const owner = list({1});
    auto const first = as_handle<Multimethod_Generic>(unbound.bindInstance(owner));
    EXPECT_TRUE(is_same(first, unbound.bindInstance(owner)));
    EXPECT_FALSE(is_same(first, unbound.bindInstance(list({1}))));

    unbound.addOverloadChecked(closure([](Any const&, int) { return 1; }));
    EXPECT_TRUE(is_same(first, unbound.bindInstance(owner)));
    first.addOverloadChecked(closure([](int, int) { return 2; }));
    EXPECT_FALSE(is_same(first, unbound.bindInstance(owner)));
}

TEST(Multimethod, WhenBoundItTestsForTheClassOfTheInstance) {
    Any const object = instance_of([](class_builder& c) {
        c.method("f", function("self, other: @Self", [](Any const&, Any const&) { return 1; }));
        c.method("f", function("self, other: Any", [](Any const&, Any const&) { return 2; }));
    });
    I_Callable_Generic const bound = object.boundMethod("f").unwrap();
    EXPECT_EQ(bound(object), 1);
    EXPECT_EQ(bound(5), 2);
}

TEST(Multimethod, ScriptsConstructExtendAndCopyOne) {
    auto const zero = closure([] { return Integer(0); });
    auto const of_integers = as_handle<I_Callable_Generic>(call_quor("Multimethod", Integer::getClass()));
    Any const f = of_integers(zero);
    EXPECT_EQ(error_of(of_integers(zero, zero)), "Unable to find matched overload for  with 2 argument(s).");

    EXPECT_EQ(error_of(call(f, "addOverload", closure([] { return String(); }))),
              "Return type of the function doesn't match: <Type String> and <Type Integer>.");
    Any const copy = call(f, "deepClone");
    EXPECT_FALSE(call(copy, "addOverload", closure([](Integer const& n) { return n; })));
    EXPECT_EQ(as_handle<I_Callable_Generic>(copy)(123), 123);
    EXPECT_EQ(overload_count(f), 1U);
    EXPECT_THAT(shown(f.propertyValue("overloads")), StartsWith("<List<I_Callable<Integer>> ["));
    EXPECT_EQ(overload_count(call(f, "make", zero, copy)), 3U);

    EXPECT_TRUE(Multimethod<Integer>::getType().matches(lazy(f)));
    EXPECT_TRUE(Multimethod_Generic::getTypeAny().matches(f));
    EXPECT_FALSE(Multimethod<String>::getType().matches(f));
    EXPECT_FALSE(Multimethod_Generic::getType().matches(zero));
}

TEST(Multimethod, MakingOneFailsAtAnItemThatIsNoCallable) {
    using functions = I_Iterable<I_Callable<Any>>;
    auto const zero = closure([] { return 0; });
    EXPECT_EQ(overload_count(Multimethod_Generic::make(as_handle<functions>(list({zero, zero})))), 2U);
    EXPECT_THROW(Multimethod_Generic::make(as_handle<functions>(list({zero, 1.5}))), Error);
}

}  // namespace
}  // namespace quor::test
