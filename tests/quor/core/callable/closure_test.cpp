/*
 * Checks how C++ functions and classes are exposed to the runtime. A small native class and a
 * function with defaults serve as samples; closures wrap functions, convert incoming arguments to
 * the native parameter types and turn failures into error values. Compile-time checks settle which
 * functions may stand in for a typed callable, and later tests look at argument errors, borrowed
 * instances, identity and runaway recursion. The recursion tests rely on a stack check, one of
 * them in a fresh process with a changed stack limit.
 */
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <unistd.h>

#include <functional>

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/core/callable/function_wrapper.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/kinds/Untyped.h"
#include "tests/support/runtime.h"

namespace quor {
namespace {

using namespace internal;
using namespace test;
using testing::HasSubstr;

// A handle whose state lives in two fields at fixed positions 0 and 1. The definition lists them
// in the same order, and init must store both before low() or high() is read.
class Interval : public handle<Interval, I_Immutable> {
public:
    using handle::handle;
    int64_t low() const { return $_low.load(*this).value(); }
    int64_t high() const { return $_high.load(*this).value(); }

    static inline constinit meta_field_fixed<Integer, 0> const $_low{"_low"};
    static inline constinit meta_field_fixed<Integer, 1> const $_high{"_high"};
    static native_class definition;
};

struct Interval_Impl {
    static void init(Interval const& self, int64_t low, int64_t high) {
        Interval::$_low.store(self, low);
        Interval::$_high.store(self, high);
    }
    // The upper bound is excluded: with low 3 and high 10, the value 9 is inside and 10 is not.
    static bool contains(Interval const& self, int64_t n) { return self.low() <= n && n < self.high(); }
};

void define_interval(class_builder& c) {
    c.extends<I_Immutable>().fields(Interval::$_low, Interval::$_high);
    // A single default belongs to the last parameter, so Interval(3) runs from 3 to 10.
    c.method<&Interval_Impl::init>(Any::$__init__, "self, low, high").defaults(10);
    c.method<&Interval_Impl::contains>("contains", "self, n");
    c.property("low").get(Interval::$_low);
    c.property<&Interval::high>("high");
}

constinit native_class Interval::definition{kCast, {.name = "Interval", .define = define_interval}};

String describe(uint8_t count, String const& unit, bool plural) {
    return "{} {}{}"_string.arg(count, unit, plural ? "s" : "");
}

// Adds names and defaults to describe. The two defaults cover unit and plural, which leaves count
// as the one required argument.
I_Callable_Generic describer() {
    return method_builder("describe")
        .func(closure<&describe>())
        .signature("count, unit, plural")
        .defaults("item", false)
        .build();
}

TEST(NativeClass, IsConstructedAndCalledByName) {
    Any const interval = Interval::getClass()(3);
    EXPECT_EQ(interval.propertyValue("low"), 3);
    EXPECT_EQ(interval.propertyValue("high"), 10);
    EXPECT_EQ(call(interval, "contains", 9), true);
    EXPECT_EQ(call(interval, "contains", 10), false);
    EXPECT_TRUE(Interval::getType().matches(interval));
    EXPECT_FALSE(Interval::cast(Error::unknown()));
}

TEST(NativeClass, ADefinitionThatAsksForItselfFailsAndCanBeTriedAgain) {
    // The flag is static because the definition is a lambda without captures. While it is true,
    // the definition asks for its own class and fails; after it is cleared, the same object must
    // still be able to complete, so a failed attempt may not leave it marked as running.
    static bool recursive = true;
    static constexpr cast_rule kRule{};
    static constinit native_class cls(kRule, {.name = "Ouroboros", .define = [](class_builder&) {
                                                  if (recursive) cls.get();
                                              }});
    EXPECT_EQ(error_of(catching([]() -> Any { return cls.get(); })),
              "Recursive call detected while initializing class: Ouroboros");
    EXPECT_THROW(cls.get(), std::runtime_error);
    recursive = false;
    EXPECT_EQ(shown(cls.get()), "<class Ouroboros>");
}

TEST(Closure, FillsDefaultsAndConvertsItsArguments) {
    I_Callable_Generic const f = describer();
    Any const like_text = list({});
    // The list is given a string as its prototype and is accepted where a String is expected, just
    // as the number 4 is converted below.
    like_text.get()->set_prototype("apple");
    EXPECT_EQ(f(1), "1 item");
    EXPECT_EQ(f(2, like_text, true), "2 apples");
    EXPECT_EQ(f(3, 4), "3 4");
}

TEST(Closure, LetsGoOfAReplacedDefaultAlsoWhenItsClassLivesForEver) {
    auto const held = std::make_shared<int>();
    I_Callable_Generic const f = closure([](Any const&, Any const& value) { return value; });
    auto& described = f.object<object_value_callable>();
    described.set_defaults({closure([held] { return *held; })});
    class_builder c("Sample");
    c.method("f", f);
    (void)Type(c.unwrap());
    // The rest proves something only if the callable has become static by now. The replaced
    // default captured a copy of held, so a use count of 1 shows that it was released even though
    // the callable stays alive.
    ASSERT_TRUE(described.is_static());
    described.set_defaults({5});
    EXPECT_EQ(held.use_count(), 1);
    EXPECT_EQ(f(1), 5);
}

TEST(Closure, IsMadeOfAFunctionWhereAValueOrACallableIsExpected) {
    int offset = 3;
    Any const value = [offset](int n) noexcept { return n + offset; };
    Option<I_Callable<None>> const callback = [] {};
    I_Callable const typed = describe;
    static_assert(std::is_same_v<decltype(typed), I_Callable<String> const>);

    EXPECT_EQ(value.as<I_Callable_Generic>().unwrap()(4), 7);
    EXPECT_FALSE(callback.unwrap()().isError());
    // The declared result None discards the 5 that the function returns.
    EXPECT_TRUE(is_none(I_Callable<None>([] { return 5; })()));
    EXPECT_EQ(typed(2, "item", true).unwrap(), "2 items");
}

/// Whether a function that returns a Native passes for an `I_Callable<R>`, wherever one is expected.
template <class R, class Native>
constexpr bool passes_for() {
    using function = Native (*)(Any const&);
    constexpr bool passes = std::is_convertible_v<function, I_Callable<R>>;
    // The conversion to the callable, its explicit construction and the conversion to an Option
    // must agree; if one differs, compilation stops here.
    static_assert(passes == std::is_constructible_v<I_Callable<R>, function>);
    static_assert(passes == std::is_convertible_v<function, Option<I_Callable<R>>>);
    return passes;
}

TEST(Closure, PassesForACallableOnlyIfItMayGiveTheResult) {
    // A result type passes if it can turn out to be a Boolean at run time, as Any or I_Immutable
    // can, or if it is an error by itself. Union<Float, Error> fails: having an error among its
    // members does not make up for Float.
    static_assert(passes_for<Boolean, bool>() && passes_for<Boolean, Any const&>() && passes_for<Boolean, Error>());
    static_assert(passes_for<Boolean, Result<Boolean>>() && passes_for<Boolean, Computed<Boolean>>());
    static_assert(passes_for<Boolean, I_Immutable>() && passes_for<Boolean, Union<String, Boolean>>());
    static_assert(!passes_for<Boolean, int64_t>() && !passes_for<Boolean, void>() && !passes_for<Boolean, String>());
    static_assert(!passes_for<Boolean, Result<Integer>>() && !passes_for<Boolean, Union<Float, Error>>());
    static_assert(!passes_for<Boolean, std::nullptr_t>() && !passes_for<Boolean, std::string>());

    static_assert(passes_for<Integer, uint8_t>() && passes_for<Int64, int>() && passes_for<Integer, Ordering>());
    static_assert(!passes_for<Integer, bool>() && !passes_for<Integer, double>());
    static_assert(passes_for<None, int>() && passes_for<Any, void>() && passes_for<Untyped, bool>());
    // Incomplete is declared on the spot and has no definition, so the check must work without a
    // complete result type.
    static_assert(passes_for<class Incomplete, Any>() && passes_for<class Incomplete, Result<Any>>());

    // All three overloads accept something callable without arguments. The call compiles only
    // because unsuitable result types are ruled out during overload resolution, which leaves one
    // candidate for each lambda.
    struct {
        std::string operator()(I_Callable<Boolean> const&) const { return "predicate"; }
        std::string operator()(I_Callable<Integer> const&) const { return "comparator"; }
        std::string operator()(std::function<std::string()> const&) const { return "text"; }
    } const chosen_for;
    EXPECT_EQ(chosen_for([] { return true; }), "predicate");
    EXPECT_EQ(chosen_for([] { return 1; }), "comparator");
    EXPECT_EQ(chosen_for([] { return std::string(); }), "text");
}

TEST(Closure, OfNoFunctionGivesAnErrorWhenItIsCalled) {
    // A null pointer and the empty std::function made from it can both be wrapped; the failure
    // appears as an error value when the callable is called.
    bool (*const function)(int64_t) = nullptr;
    for (I_Callable<Boolean> const& nothing :
         {I_Callable<Boolean>(function), I_Callable<Boolean>(std::function(function))})
        EXPECT_EQ(error_of(nothing(1)), "bad_function_call");
}

TEST(Closure, ReportsTheFirstBadArgumentOrAWrongCount) {
    I_Callable_Generic const f = describer();
    Error const given("Given.");
    // 256 does not fit into uint8_t, and this is reported although the second argument is itself
    // an error. With a valid count, that error comes back as the same object.
    EXPECT_EQ(error_of(f(256, given)), "Expected argument of type 'UInt8' but got '256' instead.\n");
    EXPECT_TRUE(BadArgument::cast(f(None())));
    EXPECT_EQ(f(1, given).get(), given.get());
    EXPECT_THAT(error_of(f()),
                testing::MatchesRegex("Unable to call function 'describe\\( count: UInt8, .*' with 0 arguments"));
    EXPECT_THAT(error_of(f(1, 2, 3, 4)), HasSubstr("with 4 arguments"));
}

TEST(Closure, PacksTrailingArgumentsAndCoercesEach) {
    I_Callable_Generic const f = closure([](int64_t, Ellipsis<String> const& rest) { return rest; });
    EXPECT_EQ(shown(f(0)), "()");
    EXPECT_EQ(shown(f(0, "a", 2)), "('a','2')");
    EXPECT_THAT(error_of(f()), HasSubstr("with 0 arguments"));
    // A list stands where an integer belongs, yet the expected message is about 'first', the item
    // for the variadic part.
    EXPECT_THAT(error_of(closure([](int64_t, Ellipsis<Integer> const&) {})(list({}), "first")),
                HasSubstr("Unable to coerce value 'first'"));
}

TEST(Closure, IsLentAnInstanceOfTheRightClassAsItIs) {
    Any const interval = Interval::getClass()(3);
    // The local variable is the one owner. Uniqueness inside the call shows that the closure
    // passes a reference to the instance itself and adds no owner, for the exact class and for a
    // base class alike.
    EXPECT_EQ(closure([](Interval const& self) { return self.get()->is_uniquely_held(); })(interval), true);
    EXPECT_EQ(closure([](I_Immutable const& value) { return value.get()->is_uniquely_held(); })(interval), true);
}

TEST(Closure, OnlyPlainFunctionsAreTheSameAndAVoidResultIsEmpty) {
    auto const is_same = [](Any const& a, Any const& b) {
        return a.object<object_value_callable>().is_same(b.object<object_value_callable>());
    };
    I_Callable_Generic const lambda = closure([] {});
    EXPECT_TRUE(is_same(closure<&describe>(), describer()));
    EXPECT_FALSE(is_same(closure<&describe>(), closure<&Interval_Impl::contains>()));
    // A lambda is not even the same as itself here, while two closures of one plain function are.
    EXPECT_FALSE(is_same(lambda, lambda));
    EXPECT_TRUE(is_same(describe, &describe));
    // The plus sign turns the lambda into a function pointer of the same type as describe, so the
    // two differ by address alone.
    EXPECT_FALSE(is_same(describe, +[](uint8_t, String const&, bool) { return String(); }));
    EXPECT_FALSE(lambda().isError());
}

TEST(Closure, EndlessRecursionIsAnErrorNotACrash) {
    // The handle has to exist before the lambda can refer to it. Capturing it by reference also
    // keeps the closure from owning itself, which would stop it from being released.
    auto f = empty_handle<I_Callable_Generic>();
    f = closure([&f]() -> Any { return f(); });
    EXPECT_EQ(error_of(f()), "Recursion detected!");
}

TEST(ClosureDeathTest, EndlessRecursionIsAnErrorOnAStackWithoutLimit) {
    rlimit limit;
    getrlimit(RLIMIT_STACK, &limit);
    // A soft limit cannot exceed the hard one, and raising the hard one needs privileges, so the
    // test runs only where the hard limit is already infinite.
    if (limit.rlim_max != RLIM_INFINITY) GTEST_SKIP() << "The limit cannot be lifted.";
    rlimit const unlimited{RLIM_INFINITY, RLIM_INFINITY};
    setrlimit(RLIMIT_STACK, &unlimited);

    // It starts the program anew, which is when the limit counts.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto const recurse = [] {
        auto f = empty_handle<I_Callable_Generic>();
        f = closure([&f]() -> Any { return f(); });
        // The comparison is made in the child process, which can report it only through its exit
        // code; _exit ends it at once, without running exit handlers.
        _exit(error_of(f()) == "Recursion detected!" ? 0 : 1);
    };
    EXPECT_EXIT(recurse(), testing::ExitedWithCode(0), "");
    // The limit belongs to the whole process, so it is put back for the tests that follow.
    setrlimit(RLIMIT_STACK, &limit);
}

TEST(FunctionWrapper, OutlivesWhatItWrapsAndHasItsOwnName) {
    // The describer and the first wrapper are temporaries that end with this statement. The clone
    // must therefore keep the wrapped function alive for the call below, which still fills in the
    // default "item".
    auto const clone = create_function_wrapper(&describer().object<object_value_callable>())->clone();
    clone->rename("other");
    EXPECT_EQ(as_handle<I_Callable_Generic>(clone)(1), "1 item");
    EXPECT_EQ(clone->name(), "other");
}

}  // namespace
}  // namespace quor
