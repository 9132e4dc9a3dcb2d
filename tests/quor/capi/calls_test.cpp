/*
 * Calls functions and methods through the C interface and watches three things: the arguments that
 * arrive, the references that remain and the error slot. `lent` passes a handle without giving it
 * up, while `owned` takes over a returned reference, so each new result needs exactly one `owned`
 * or `Quor_DecRef`. The fixture demands an empty slot after each test, so an Error that was stored
 * on purpose has to be cleared or taken.
 */
#include <cmath>

#include "tests/quor/capi/handles.h"

namespace quor::test {
namespace {

/// Gives the tuple of its arguments.
Any echo() { return owned(Quor_Invokable_New(Quor_NewRef)); }

std::string items_of(Any const& pack) {
    std::string text;
    for (Any const& item : I_Sequence_Generic::cast(pack)) text += shown(item) + " ";
    return text;
}

TEST_F(CInterface, TaggedArgumentsArriveExactly) {
    // Nothing here takes this Error out, so the calls below must clear it for the fixture's final
    // check to pass.
    leave_stale_error();
    Any const pack =
        owned(_Quor_Invoke(lent(echo()), 'b', -1, 'i', INT64_MAX, 'x', 'f', 2.5, 'f', -0.0, 'o', Quor_TRUE(), 'o',
                           Quor_NONE(), 's', "é", 'u', u"😀", 'w', L"ü", 's', nullptr, 0));
    // The tag 'x' has no value and adds no argument, so ten items arrive. A null text arrives as
    // an empty string.
    EXPECT_EQ(items_of(pack), items_of(tuple({-1, INT64_MAX, 2.5, 0.0, true, {}, "é", "😀", "ü", ""})));
    // Negative zero loses its sign on the way in.
    EXPECT_FALSE(std::signbit(Quor_Sequence_At_Double(lent(pack), 3)));
}

TEST_F(CInterface, AFailedCallReturnsItsErrorAndStoresIt) {
    Any const function = echo();
    // The identity is checked while `result` still holds its reference; `owned` then releases it,
    // and the slot is cleared for the next case.
    auto const expect_failure = [](Quor_Object* result, std::string const& message) {
        EXPECT_EQ(result, Quor_Error_Occurred()) << message;
        EXPECT_EQ(error_of(owned(result)), message);
        Quor_Error_Clear();
    };
    expect_failure(_Quor_Invoke(lent(function), 'b', 1, 'b', 2, 'b', 3, 'b', 4, 'b', 5, 'b', 6, 'b', 7, 'b', 8, 'b', 9,
                                'b', 10, 'b', 11, 'b', 12, 'b', 13, 0),
                   "[] Too many arguments.");
    expect_failure(_Quor_Invoke(nullptr, 's', "unused", 0), "Not a 'I_Callable': .");
    expect_failure(_Quor_Invoke(lent(Error("callee")), 0), "callee");
    expect_failure(Quor_InvokeWith(lent(function), lent(5)), "Not a 'Sequence': 5.");
    expect_failure(_Quor_Invoke(lent(owned(Quor_Invokable_New([](Quor_Object*) { return Quor_Error_New("no"); }))), 0),
                   "no");
    // A C++ exception must not cross the C interface, so it is caught and becomes the result just
    // like a returned Error.
    expect_failure(
        _Quor_Invoke(lent(owned(Quor_Invokable_New([](Quor_Object*) -> Quor_Object* { throw Error("up"); }))), 0),
        "up");
    expect_failure(_Quor_Invoke(_Quor_Invoke_Method(), 'b', 1, 's', "nope", 0), "Integer: Method not found: nope");
}

TEST_F(CInterface, CallsKeepNoArgument) {
    // Neither callee has a function to run, so the arguments must be released on these paths too.
    for (Any const& callee : {owned(Quor_Invokable_New(nullptr)), Any(5)}) {
        Any argument = list({});
        Any const weak = owned(Quor_WeakRef_New(lent(argument)));
        Quor_DecRef(_Quor_Invoke(lent(callee), 'o', lent(argument), 0));
        Quor_DecRef(Quor_InvokeWith(lent(callee), lent(tuple({argument}))));
        Quor_Error_Clear();
        EXPECT_EQ(owned(Quor_WeakRef_Resolve(lent(weak))).get(), argument.get());
        argument = {};
        // The last known reference has gone, so the weak one would still resolve if a call had
        // kept the argument.
        EXPECT_FALSE(Quor_WeakRef_Resolve(lent(weak)));
    }
}

TEST_F(CInterface, AnySequenceCanBeTheArgumentsAndALazyOneStaysUnevaluated) {
    // A string is a sequence of character codes, so "AB" arrives as 65 and 66.
    EXPECT_EQ(items_of(owned(Quor_InvokeWith(lent(echo()), lent("AB")))), "65 66 ");
    bool evaluated = false;
    // The lazy item sets the flag when it is evaluated; passing it through must not do that.
    Quor_DecRef(Quor_InvokeWith(lent(echo()), lent(list({lazy([&] { return evaluated = true; })}))));
    EXPECT_FALSE(evaluated);
}

TEST_F(CInterface, MethodsAreCalledByNameOrBound) {
    Any const items = owned(Quor_List_New());
    // The method invoker takes the receiver, the name and then the arguments, whereas a bound
    // method already has its receiver.
    Quor_DecRef(_Quor_Invoke(_Quor_Invoke_Method(), 'o', lent(items), 's', "append", 'b', 1, 0));
    Quor_DecRef(_Quor_Invoke(lent(owned(Quor_BoundMethod(lent(items), "append"))), 'b', 2, 0));
    EXPECT_EQ(items_of(items), "1 2 ");
    EXPECT_EQ(Quor_Invokable_ParameterCount(_Quor_Invoke_Method()), 3);
    // The callback receives one tuple however many arguments are passed, and the count reports
    // that single parameter.
    EXPECT_EQ(Quor_Invokable_ParameterCount(lent(echo())), 1);

    Any const copy = owned(_Quor_Invoke(Quor_Tuple_Factory(), 'o', lent(items), 0));
    EXPECT_TRUE(Quor_Tuple_Check(lent(copy)));
    EXPECT_EQ(items_of(copy), "1 2 ");
}

TEST_F(CInterface, HostCodeThatRunsInBetweenLeavesTheSlotAsItWas) {
    // This runs when the box is released. A successful call clears the slot, so the release has to
    // put the earlier Error back.
    auto const call_successfully = [](void*) { Quor_DecRef(_Quor_Invoke(Quor_FindFunction("display"), 'b', 1, 0)); };
    Any box = owned(Quor_Boxed_New(nullptr, call_successfully));
    leave_stale_error();
    box = {};
    EXPECT_EQ(take_error(), "stale");

    // The getter reads None as an integer, which is no integer, and still returns a value. That
    // inner failure must not show in the slot afterwards.
    auto const recover = [](Quor_Object*) { return Quor_Integer_New(Quor_Integer_Value(Quor_NONE())); };
    Any const getter = owned(Quor_Invokable_New(recover));
    EXPECT_EQ(Quor_Integer_Value(lent(
                  Computed_Generic::createInstance(Computed_Generic::Policy::LAZY, I_Callable_Generic::cast(getter)))),
              0);
    EXPECT_FALSE(Quor_Error_Occurred());
}

TEST_F(CInterface, FunctionsAreFoundByBareOrDottedName) {
    EXPECT_TRUE(Quor_FindFunction("display"));
    // Surrounding blanks are ignored, and both spellings lead to the same function.
    EXPECT_EQ(Quor_FindFunction(" quor.display "), Quor_FindFunction("display"));
    EXPECT_FALSE(Quor_FindFunction(nullptr) || Quor_FindFunction("quor.nope"));
}

}  // namespace
}  // namespace quor::test
