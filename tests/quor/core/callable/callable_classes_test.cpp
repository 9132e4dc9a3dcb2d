/*
 * Sorts callables by kind and declared result, then exercises two native kinds: one wraps a C++
 * function, the other hands back a stored value. The first tests match values and types without
 * running the closures. The later ones change a callable through its properties and look at it
 * again through a handle or clone taken before, because signatures and values can be shared
 * between objects.
 */
#include "quor/builtins/objects/prototypes.h"
#include "quor/core/callable/ConstantCallable.h"
#include "quor/core/type/kinds/Untyped.h"
#include "tests/quor/core/callable/functions.h"

namespace quor::test {
namespace {

// Makes a closure that declares R as its result. Its empty handle is not used, since the tests
// read the type and leave the body unrun.
template <class R>
Any giving() {
    return closure([] { return internal::empty_handle<R>(); });
}

TEST(CallableTypes, TestTheKindAndTheDeclaredResult) {
    Any const heir = list({});
    // With a callable as its prototype, a plain list has to count as callable too, by inheritance.
    set_prototype_of(heir, giving<Integer>());

    struct Row {
        Type type;
        Any value;
        bool matches;
    };
    // The declared result decides: for I_Callable<Integer>, a callable giving Untyped passes but
    // one giving Any fails. The CppCallable types also look at the implementation, so the class
    // Integer, which passes as I_Callable<Integer>, fails as CppCallable<Integer>.
    for (auto const& [type, value, matches] : {
             Row{I_Callable_Generic::getType(), Integer::getClass(), true},
             Row{I_Callable_Generic::getType(), scripted_callable(), true},
             Row{I_Callable_Generic::getType(), heir, true},
             Row{I_Callable_Generic::getType(), None(), false},
             Row{I_Callable<None>::getType(), giving<Integer>(), true},
             Row{Type(I_Callable<None>::getClass()), giving<Integer>(), false},
             Row{I_Callable<Integer>::getType(), lazy(giving<Integer>()), true},
             Row{I_Callable<Integer>::getType(), giving<Untyped>(), true},
             Row{I_Callable<Integer>::getType(), Integer::getClass(), true},
             Row{I_Callable<Integer>::getType(), giving<Any>(), false},
             Row{I_Callable<Integer>::getType(), giving<String>(), false},
             Row{CppCallable_Generic::getTypeAny(), giving<String>(), true},
             Row{CppCallable<Integer>::getType(), giving<Integer>(), true},
             Row{CppCallable<Integer>::getType(), Integer::getClass(), false},
             Row{ConstantCallable_Generic::getTypeAny(), giving<Integer>(), false},
             Row{ConstantCallable<Integer>::getType(), ConstantCallable<Integer>(42), true},
             Row{ConstantCallable<Integer>::getType(), ConstantCallable<String>("text"), false},
         })
        EXPECT_EQ(type.matches(value), matches) << type << ' ' << value;
}

TEST(CallableTypes, ConformByTheirResults) {
    EXPECT_TRUE(type("I_Callable<Integer>").conformsTo(type("I_Callable<Any>")));
    EXPECT_TRUE(type("ConstantCallable<Integer>").conformsTo(type("I_Callable<Integer>")));
    EXPECT_FALSE(type("I_Callable<Integer>").conformsTo(type("I_Callable<String>")));
}

TEST(CppCallable, IsMadeOfALambda) {
    CppCallable const twice([](String const& text) { return "{0}{0}"_string.arg(text); });
    static_assert(std::is_same_v<decltype(twice), CppCallable<String> const>);
    EXPECT_EQ(twice("ab").unwrap(), "abab");
    EXPECT_EQ(CppCallable([] { return 123; })(), 123);
    EXPECT_EQ(CppCallable([](bool) {}).signature().toString(), "( b: Boolean )");
}

TEST(CppCallable, ShowsItsStateAsProperties) {
    Any const f = make_f();
    for (char const* name : {"code", "doc", "name"}) {
        f.setPropertyValue(name, "text");
        EXPECT_EQ(f.propertyValue(name), "text") << name;
    }
    EXPECT_EQ(f.propertyValue("languageName"), "C++");
    EXPECT_EQ(f.propertyValue("parameterCount"), 3);
    EXPECT_EQ(f.propertyValue("requiredParameterCount"), 1);
    EXPECT_EQ(f.propertyValue("hasVariadicParameters"), false);
    EXPECT_EQ(items(f.propertyValue("parameterDefaults")), "1,2");
    EXPECT_TRUE(Error::cast(CppCallable<Any>::getClass()()));
}

TEST(CppCallable, TakesASignatureOrItsText) {
    CppCallable_Generic const f = make_f();
    Signature const given = Signature::fromString("(x, y, z) -> Any").unwrap();
    f.setPropertyValue("signature", given);
    // The new signature has no defaults, so the old 1 and 2 carry over by position: x is 0, y
    // falls back to 1 and z is 5. The signature passed in must stay without defaults, as the
    // caller still holds it.
    EXPECT_EQ(items(f.callWithNamed(names{{"x", 0}, {"z", 5}})), "0,1,5");
    EXPECT_EQ(items(f.signature().defaults()), "1,2");
    EXPECT_EQ(items(given.defaults()), "");

    f.setPropertyValue("signature", "p, q, r");
    EXPECT_EQ(f.signature().parameter_vector().at(0).name(), "p");
}

TEST(CppCallable, ChangesWithoutTouchingItsClone) {
    CppCallable_Generic const f = make_f();
    Signature const shared = f.signature();
    CppCallable_Generic const copy = function(call(f, "deepClone"));

    f.rename("g");
    // One default replaces both old ones. It must not be written into the signature object that
    // was handed out before, which still has to show 1 and 2.
    f.setPropertyValue("parameterDefaults", list({9}));
    EXPECT_EQ(items(f.signature().defaults()), "9");
    EXPECT_EQ(items(shared.defaults()), "1,2");
    EXPECT_EQ(items(copy(0)), "0,1,2");
    EXPECT_EQ(copy.name(), "f");
}

TEST(CppCallable, KeepsItsDefaultsWhenTheNewOnesCannotBeRead) {
    CppCallable_Generic const f = make_f();
    // The iterable yields 5 before it fails, so the old defaults may be given up only after the
    // whole input was read.
    EXPECT_EQ(error_of(f.setPropertyValue("parameterDefaults", scripted_iterable({5, Error("cut")}))), "cut");
    EXPECT_EQ(items(f.parameterDefaults()), "1,2");
}

TEST(ConstantCallable, GivesItsValueWhateverTheArguments) {
    auto const constant = function(ConstantCallable<Integer>::getClass()(42));
    for (int count : {0, 1, 12}) EXPECT_EQ(constant.callWith(counting_to(count)), 42) << count;
    EXPECT_EQ(ConstantCallable_Generic::$$value(constant), 42);
    EXPECT_EQ(ConstantCallable_Generic::createValueInstance(5)->call({}), 5);
    EXPECT_EQ(ConstantCallable<Integer>::getClass().coerce(7).propertyValue("value"), 7);
    EXPECT_EQ(error_of(ConstantCallable_Generic::getClass()(42)),
              "[ConstantCallable] Expected typemasks as arguments.");
}

TEST(ConstantCallable, SharesItsValueWithADeepClone) {
    Any const value = list({1});
    Any const constant = ConstantCallable_Generic::getClass().definedMethod("make").unwrap()(value);
    Any const copy = call(constant, "deepClone");
    // The clone is a new callable around the same list, compared by address, so a change to that
    // list shows through both.
    EXPECT_NE(copy.get(), constant.get());
    EXPECT_EQ(copy.propertyValue("value").get(), value.get());
}

}  // namespace
}  // namespace quor::test
