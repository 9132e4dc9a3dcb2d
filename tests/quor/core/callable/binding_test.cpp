/*
 * Checks callables that carry part of their arguments, bound by position, by name or from a
 * sequence, and callables whose result must match a bound type. A bound callable wraps another
 * one, merges its own values with those of the call and passes them on. The functions used most
 * have parameters a, b = 1 and c = 2, or accept a varying number, and give back what reached them,
 * so items() shows the merged order. Further tests cover names, docs and signatures, comparison,
 * and very deep wrapping.
 */
#include "quor/builtins/time/Date.h"
#include "quor/core/inspection/compare_objects.h"
#include "tests/quor/core/callable/functions.h"

namespace quor::test {
namespace {

// The result type is left out so that the expected strings speak of parameters and defaults alone.
std::string signature_of(I_Callable_Generic const& callable) {
    return callable.signature()
        .toString(Signature::Format::WITH_DEFAULTS | Signature::Format::REMOVE_RESULT_TYPE)
        .c_str();
}

CppCallable_Generic bind_names(Any const& callable, names const& values) {
    return function(call(callable, "bindNamedArgumentsFrom", values));
}

TEST(BoundArguments, ComeBeforeThoseOfTheCall) {
    // Defaults are filled in after the bound values: 7 goes to a, then b and c take 1 and 2.
    EXPECT_EQ(items(make_f().bindArguments(7)()), "7,1,2");
    // The value bound first stays first, however many bindings follow.
    EXPECT_EQ(items(make_f().bindArguments(7).bindArguments(8)(9)), "7,8,9");
    EXPECT_EQ(shown(function(call(Date::getClass(), "bindArguments", 2000, 12))(31)),
              shown(call_quor("Date", 2000, 12, 31)));

    I_Callable_Generic const eight = make_echo().bindArgumentsFrom(counting_to(8)).unwrap();
    // Eight bound values and four from the call make twelve, which still pass. The thirteenth is
    // refused on the next line, so the limit applies to the sum and not to either part.
    EXPECT_EQ(items(eight(9, 10, 11, 12)), "1,2,3,4,5,6,7,8,9,10,11,12");
    EXPECT_EQ(error_of(eight(9, 10, 11, 12, 13)), "[] Too many arguments.");
    EXPECT_TRUE(error_of(make_echo().bindArguments().callWith(counting_to(12))).ends_with("with 12 arguments"));
}

TEST(BoundArguments, LeaveTheRestOfTheSignature) {
    CppCallable_Generic const f = make_f();
    EXPECT_EQ(signature_of(f.bindArguments()), signature_of(f));
    EXPECT_EQ(signature_of(f.bindArguments(0)), "( b: Any = 1, c: Any = 2 )");
    EXPECT_EQ(signature_of(f.bindArguments(0, 0)), "( c: Any = 2 )");
    EXPECT_EQ(f.bindArguments(0, 0).parameterCount(), 1);
    // Binding four values to three parameters leaves a count of 0 and not a negative one.
    EXPECT_EQ(f.bindArguments(0, 0, 0, 0).parameterCount(), 0);
    // A bound method has lost its receiver from the signature, and the element type of the list
    // appears in place of a general one.
    EXPECT_EQ(signature_of(List<Date>().boundMethod("append").unwrap()), "( obj: Date )");
}

TEST(BoundArguments, MakeNoCallableWhereNoneIsNeeded) {
    CppCallable_Generic const f = make_f();
    // An empty sequence gives back the callable itself, but bindArguments called by name without
    // values makes a new one.
    EXPECT_EQ(call(f, "bindArgumentsFrom", list({})).get(), f.get());
    EXPECT_NE(call(f, "bindArguments").get(), f.get());

    I_Callable_Generic const bound = f.bindInstance(1);
    // The first receiver stays: binding a second one changes nothing and returns the same object.
    EXPECT_EQ(bound.bindInstance(2).get(), bound.get());

    auto const constant = CppCallable_Generic::fromValue(5);
    // A constant ignores its arguments, so binding in C++ returns it unchanged. The same request
    // called by name still makes a new object.
    EXPECT_EQ(constant.bindArguments(1).get(), constant.get());
    EXPECT_EQ(constant.bindArguments(1, 2).get(), constant.get());
    EXPECT_NE(call(constant, "bindArguments", 1).get(), constant.get());
}

TEST(BoundArguments, ReportASequenceThatCannotBeRead) {
    // The sequence claims two items, but reading one by `at` fails. That error has to come back
    // from the binding and must not be bound as if it were an argument.
    Any const broken = instance_of("Broken", [](internal::class_builder& c) {
        c.extends<I_Sequence<Any>>();
        c.method("at", closure([](Any const&, int64_t) -> Any { return Error("unreadable"); }))
            .overrides<I_Sequence_Generic>();
        c.method("atOr", closure([](Any const&, int64_t, Any const& fallback) { return fallback; }))
            .overrides<I_Sequence_Generic>();
        c.property("__len__").constant(2).overrides<I_Sequence_Generic>();
    });
    EXPECT_EQ(error_of(call(make_echo(), "bindArgumentsFrom", broken)), "unreadable");
}

TEST(BoundCallable, IsDescribedLikeTheWrappedOneUntilItHasItsOwn) {
    CppCallable_Generic const f = make_f().setDoc("About f.");
    // Runs over both kinds of wrapper, by position and by name, since each has to follow the same
    // rules.
    for (CppCallable_Generic const& bound : {function(f.bindArguments(1)), bind_names(f, {{"b", 1}})}) {
        EXPECT_EQ(bound.name(), "f");
        EXPECT_EQ(bound.doc(), "About f.");
        EXPECT_EQ(bound.declaringContext().get(), f.declaringContext().get());

        bound.rename("own");
        EXPECT_EQ(bound.name(), "own");
        // The name given to the wrapper is its own and is not cloned, so the clone shows the name
        // of the wrapped function again.
        EXPECT_EQ(call(bound, "clone").propertyValue("name"), "f");
    }
}

TEST(BoundCallable, IsTheSameAsOneOfItsKindWithEqualValues) {
    // compare_identities serves as a callable with enough parameters; it is not called here, just
    // bound.
    CppCallable_Generic const f = function(closure<&compare_identities>());
    // The nine variants differ in kind or in value. Binding 1 alone, a list holding 1, and 1
    // through bindMultipleArgumentsImpl() must all be told apart.
    auto const variants = [&] {
        return std::vector<Any>{f.bindArguments(1),
                                f.bindArguments(2),
                                f.bindArguments(list({1})),
                                f.bindMultipleArgumentsImpl(std::vector<Any>{1}),
                                f.bindArguments(1, 2),
                                bind_names(f, {{"a", 1}}),
                                bind_names(f, {{"a", 2}}),
                                f.bindResultType(Integer::getType()),
                                f.bindResultType(String::getType())};
    };
    std::vector<Any> const left = variants();
    // Made a second time, so that equality cannot come from both sides being one object. Of the 81
    // pairs, just the nine with equal indexes may match.
    std::vector<Any> const right = variants();
    for (size_t i = 0; i < left.size(); ++i)
        for (size_t j = 0; j < right.size(); ++j)
            EXPECT_EQ(compare_objects_value(left[i], right[j]) == 0, i == j) << i << ' ' << j;
}

TEST(BoundCallable, SurvivesAnyDepthOfBinding) {
    I_Callable_Generic deep = make_f();
    // Builds 200,000 wrappers around one function, far more than a recursive walk could take on an
    // ordinary stack. A call must report the recursion, and the name falls back to empty text.
    for (int i = 0; i < 200'000; ++i) deep = deep.bindArguments();
    EXPECT_EQ(error_of(deep(1)), "Recursion detected!");
    EXPECT_EQ(function(deep).name(), "");
    // The signature and the count must still agree with each other at this depth, whatever they
    // answer.
    EXPECT_EQ(deep.signature().parameterCount(), deep.parameterCount());
}

TEST(BoundCallable, IsComparedOnceAtEachDepth) {
    auto const method_of_methods = [] {
        Any method = list({1});
        // Each step makes a method whose receiver is the method before it, 64 deep. Comparing the
        // receiver twice at each level would double the work each time, up to 2^64 comparisons,
        // and the test would not end.
        for (int i = 0; i < 64; ++i) method = method.boundMethod(i ? "bindArguments" : "append");
        return method;
    };
    // The chains differ at the bottom, where each has a list object of its own.
    EXPECT_NE(compare_objects_value(method_of_methods(), method_of_methods()), 0);
}

TEST(BoundCallable, IsTheSameAlsoForAnObjectThatFailsToCompare) {
    Any const faulty = instance_of("Faulty", [](internal::class_builder& c) {
        // Asking the receiver gives an error, so two methods bound to one object must be found
        // equal because the receiver is the same object.
        c.method("__isSame__", closure([](Any const&, Any const&) -> Any { return Error("no answer"); }));
        c.method("hear", closure([](Any const&) {}));
    });
    EXPECT_EQ(compare_objects_value(faulty.boundMethod("hear"), faulty.boundMethod("hear")), 0);
}

TEST(NamedArguments, TakeTheirPlacesAmongThoseOfTheCall) {
    CppCallable_Generic const f = make_f();
    // The bound name keeps its place and the call fills the rest in order: 7 goes to a and 9 to c.
    // With 7 alone, c takes its default.
    EXPECT_EQ(items(bind_names(f, {{"b", 8}})(7, 9)), "7,8,9");
    EXPECT_EQ(items(bind_names(f, {{"b", 8}})(7)), "7,8,2");
    EXPECT_EQ(items(bind_names(make_echo(), {})(1, 2, 3)), "1,2,3");

    Any const init = Date::getClass().definedMethod("__init__");
    // With year and day bound, the 4 can only be the month, giving the same date as 1999, 4, 9.
    EXPECT_EQ(shown(bind_names(init, {{"year", 1999}, {"day", 9}})(4)), shown(call_quor("Date", 1999, 4, 9)));
}

TEST(NamedArguments, NeverSlideIntoAnEarlierParameter) {
    CppCallable_Generic const bound = bind_names(make_f(), {{"c", 9}});
    // Nothing was given for b, so its default 1 has to fill the gap. If the 9 simply followed the
    // 7, it would land in b.
    EXPECT_EQ(items(bound(7)), "7,1,9");
    // Parameter a has no default, so the gap before c cannot be filled and the call fails. On the
    // next line three values and the bound one make four, one too many.
    EXPECT_TRUE(error_of(bound()).ends_with("with 0 arguments"));
    EXPECT_TRUE(error_of(bound(1, 2, 3)).ends_with("with 4 arguments"));
}

TEST(NamedArguments, LeaveTheUnboundParameters) {
    // A name that matches no parameter raises no error and leaves no mark on the signature.
    CppCallable_Generic const bound = bind_names(make_f(), {{"b", 8}, {"unknown", 0}});
    EXPECT_EQ(signature_of(bound), "( a: Any, c: Any = 2 )");
    EXPECT_EQ(bound.parameterCount(), 1);
}

TEST(BoundResultType, ChecksEachResult) {
    auto const identity = function(closure([](Any const& value) { return value; })).setDoc("Gives it back.");
    identity.rename("id");
    auto const bound = function(call(identity, "bindResultType", Integer::getType()));
    EXPECT_EQ(bound(5), 5);
    EXPECT_EQ(error_of(bound("five")), "A result doesn't match to binded result type: " + shown(identity) + " - " +
                                           shown(Integer::getType()) + ".");
    // A result that fails to evaluate keeps its own error and is not reported as a type mismatch.
    EXPECT_EQ(error_of(bound(lazy(Error("failed")))), "failed");

    EXPECT_EQ(bound.signature().resultType().name(), "Integer");
    EXPECT_EQ(bound.doc(), "Gives it back.");
    // Unlike a wrapper with bound arguments, this one takes over the doc but not the name "id".
    EXPECT_EQ(bound.name(), "");
    EXPECT_FALSE(bound.isIndependent());

    bound.rename("checked");
    // Here the clone keeps the wrapper's own name, whereas a clone of bound arguments goes back to
    // the name of the wrapped function.
    EXPECT_EQ(call(bound, "clone").propertyValue("name"), "checked");
}

}  // namespace
}  // namespace quor::test
