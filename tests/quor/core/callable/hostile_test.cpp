/*
 * Feeds a pool of awkward values to the methods and property accessors of callables, signatures
 * and signals, and to class definitions, where a fault must come back as a value instead of an
 * exception or a crash. odd_values() builds the pool and functions_of() gathers what to call. Most
 * results are discarded, because getting through the loops is itself the check. The last two tests
 * look closer at a signature passed through a prototype and at very deep nesting.
 */
#include "quor/builtins/enums/I_Enum.h"
#include "quor/builtins/enums/I_StringEnum.h"
#include "quor/builtins/objects/prototypes.h"
#include "quor/builtins/signals/Signal.h"
#include "quor/core/callable/ConstantCallable.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/definition/DefClassEntries.h"
#include "quor/core/class/object_value_class.h"
#include "tests/quor/core/callable/functions.h"

// Whatever a script passes, the answer is a value or an Error.

namespace quor::test {
namespace {

using internal::class_object;

/// A list that passes for `model` through its prototype.
Any posing_as(Any const& model) {
    Any const impostor = list({});
    set_prototype_of(impostor, model);
    return impostor;
}

// Allocation runs no initialiser, so the object has its class but none of the state that
// construction would give it.
Any uninitialised(Class_Generic const& cls) { return cls.allocateInstance().unwrap(); }

std::vector<Any> odd_values() {
    return {Any(),
            INT64_MIN,
            "(a: Integer, b...",
            "(a: String, b, c, d) -> Signal",
            list({Any(), 1}),
            tuple({"x", uninitialised(Property::getClass())}),
            names(),
            Error("failed"),
            I_Enum::getClass(),
            I_StringEnum::getClass(),
            CppCallable_Generic::getClass(),
            Signal::getClass(),
            uninitialised(Signal::getClass()),
            uninitialised(Signature::getClass()),
            uninitialised(Type::getClass()),
            posing_as(make_f()),
            posing_as(make_f().signature()),
            posing_as(Signal()),
            make_f(),
            make_f().bindArguments(1),
            ConstantCallable_Generic::make(Any()),
            internal::create_notify_call_function("told"),
            scripted_callable()};
}

/// Every member of the class that can be called.
std::vector<I_Callable_Generic> functions_of(Class_Generic const& cls) {
    // Collected before anything is called, so a call that alters the class can't disturb this
    // iteration.
    std::vector<I_Callable_Generic> functions;
    for (auto const& [name, method] : class_object(cls).members().methods) functions.push_back(method.value);
    for (auto const& [name, property] : class_object(cls).members().properties) {
        functions.push_back(property.value.getter());
        if (auto const setter = property.value.setter()) functions.push_back(setter.unwrap());
    }
    return functions;
}

TEST(OddValues, AreSurvivedByTheMembersOfCallablesSignaturesAndSignals) {
    for (Class_Generic const& cls :
         std::initializer_list<Class_Generic>{I_Callable_Generic::getClass(), ConstantCallable_Generic::getClass(),
                                              Signature::getClass(), Signal::getClass()}) {
        for (I_Callable_Generic const& member : functions_of(cls)) {
            EXPECT_NO_THROW(member.signature()) << invokable_name_prefix(member);
            // Built once per member, so the 23 selves of a member meet the same argument objects,
            // even ones that an earlier call has changed. Each member gets 23 one-argument calls
            // and 23 * 23 = 529 two-argument calls.
            std::vector<Any> const arguments = odd_values();
            for (Any const& self : odd_values()) {
                (void)member(self);
                for (Any const& argument : arguments) {
                    (void)member(self, argument);
                    if (member.parameterCount() > 2) (void)member(self, argument, argument);
                }
            }
        }
    }
}

TEST(OddValues, AreSurvivedByEveryEntryOfADefinition) {
    std::vector<Any> const values = odd_values();
    // Covers the kinds from 1 up to `watcher`; a kind numbered above it would go untried.
    for (int kind = 1; kind <= static_cast<int>(internal::DefClassEntries::watcher); ++kind) {
        for (Any const& value : values) {
            // The second form puts a class before the value, as entries such as methods_delete and
            // methods_inherit take a parent class first.
            for (Any const& entry : {list({kind, value}), list({kind, Signal::getClass(), value})}) {
                Any const result = call_quor("defclass", list({"Odd", entry}));
                EXPECT_TRUE(Error::cast(result) || Class_Generic::cast(result)) << kind;
                // An odd entry may be accepted and matter only on construction, so an accepted
                // class is also called.
                if (auto const cls = Class_Generic::cast(result)) (void)cls();
            }
        }
    }
}

TEST(OddValues, ASignatureMayBeGivenThroughAPrototype) {
    CppCallable_Generic const f = make_f();
    EXPECT_EQ(shown(f.setPropertyValue("signature", posing_as(Signature::fromString("x, y, z").unwrap()))), "none");
    EXPECT_EQ(f.signature().toString(), "( x: Any, y: Any, z: Any )");
}

TEST(OddValues, ConstantsMayNestToAnyDepth) {
    Any nested = 1;
    // A walk that used one stack frame per level could run out of stack at this depth.
    for (int i = 0; i < 100'000; ++i) nested = ConstantCallable_Generic::make(nested);
    function(nested).setDeclaringContext(Signal::getClass());
    EXPECT_EQ(function(nested).declaringContext().get(), Signal::getClass().get());
    EXPECT_FALSE(shown(nested).empty());
    (void)nested.propertyValue("resultType");
}

}  // namespace
}  // namespace quor::test
