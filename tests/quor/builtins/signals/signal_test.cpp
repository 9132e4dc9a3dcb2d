/*
 * Covers what a signal passes to its slots, how slots are connected, removed and swapped, and what
 * happens when emissions change or nest. Slots usually write into a `List`, and the list's text
 * then shows which of them ran and in what order. Handles to a signal or list share one object, so
 * closures and the test see the same state. Failures of connecting, swapping and emitting are
 * returned as Errors, while `disconnect` answers with a Boolean.
 */
#include "quor/builtins/signals/Signal.h"

#include "quor/builtins/objects/freezing.h"
#include "quor/core/class/Property.h"
#include "quor/core/inspection/reflection.h"
#include "tests/quor/core/callable/functions.h"

namespace quor::test {
namespace {

/// A slot without parameters that appends `mark` to the log.
I_Callable_Generic marking(List<Any> const& log, Any const& mark) {
    // The copy of `log` refers to the same list, so the test sees what the slot appends after this
    // function has returned.
    return closure([log, mark] { log.append(mark).unwrap(); });
}

TEST(Signal, GivesEachSlotTheArgumentsThatItTakes) {
    List<Any> const one;
    names const two;
    List<Any> const all;
    Signal const signal;
    // These slots take one, zero, two and any number of arguments. The Error from the second must
    // neither stop the later slots nor become the result of the emission.
    for (Any const& slot : std::initializer_list<Any>{
             one.boundMethod("append"), closure([]() -> Any { return Error("ignored"); }), two.boundMethod("set"),
             closure([all](Ellipsis<Any> const& arguments) { all.extendChecked(arguments).unwrap(); })})
        EXPECT_EQ(shown(call(signal, "connect", slot)), "none");

    // Three arguments are cut to fit: `append` gets "key", `set` gets "key" and 2, and the last
    // slot gets all three.
    EXPECT_EQ(shown(call(signal, "emit", "key", 2, 3)), "none");
    EXPECT_EQ(items(one), "'key'");
    EXPECT_EQ(two.get("key"), 2);
    EXPECT_EQ(items(all), "'key',2,3");
}

TEST(Signal, GivesAllArgumentsToASlotThatCannotCountItsParameters) {
    List<Any> const heard;
    I_Callable_Generic const slot = I_Callable_Generic::cast(instance_of("Uncounted", [&](internal::class_builder& c) {
        Class_Generic const parent = class_of(scripted_callable());
        c.extends(parent);
        c.method("call", closure([&](Any const&, I_Iterable<Any> const& all) { return heard.extendChecked(all); }))
            .overrides(parent);
        // With -1 the signal has no count to cut the arguments to, so it must pass on all three.
        c.property("parameterCount").constant(-1).overrides(parent);
    }));
    Signal const signal;
    signal.connect(slot).unwrap();
    signal(1, 2, 3).unwrap();
    EXPECT_EQ(items(heard), "1,2,3");
}

TEST(Signal, DisconnectsOneOccurrenceAtATime) {
    List<Any> const log;
    I_Callable_Generic const slot = marking(log, 1);
    I_Signal const signal = Signal();
    // The same slot is connected twice, giving the order 1, 2, 1. The first removal takes the
    // front one, which leaves 2, 1.
    for (I_Callable_Generic const& each : {slot, marking(log, 2), slot}) signal.connect(each).unwrap();

    EXPECT_TRUE(signal.disconnect(slot));
    signal().unwrap();
    EXPECT_EQ(items(log), "2,1");
    EXPECT_TRUE(signal.disconnect(slot));
    // Both occurrences are gone by now, so there is nothing to remove.
    EXPECT_FALSE(signal.disconnect(slot));

    // This is a snapshot: it still holds slot 2 after the signal itself has been emptied.
    Any const before = signal.propertyValue("connectedSlots");
    signal.disconnectAll();
    EXPECT_EQ(before.propertyValue("__len__"), 1);
    EXPECT_EQ(items(signal.propertyValue("connectedSlots")), "");
}

TEST(Signal, EmitsToTheSlotsThatItHadAtTheStart) {
    List<Any> const log;
    Signal const signal;
    signal
        .connect(closure([&] {
            signal.disconnectAll();
            signal.connect(marking(log, "new")).unwrap();
        }))
        .unwrap();
    signal.connect(marking(log, "old")).unwrap();

    // The first emission still reaches "old", though the first slot has just disconnected it, and
    // does not yet reach "new". The second finds "new" alone.
    signal().unwrap();
    signal().unwrap();
    EXPECT_EQ(items(log), "'old','new'");
}

TEST(Signal, IsDescribedAndGuardedByItsSignature) {
    // Without a declared signature the signal reports no parameters, yet its `signature()` is
    // variadic and so lets slots of different shapes connect.
    Signal const plain;
    EXPECT_EQ(plain.parameterCount(), 0);
    EXPECT_FALSE(plain.hasVariadicParameters());
    EXPECT_TRUE(plain.signature().hasVariadicParameters());
    EXPECT_EQ(plain.resultType(), None::getType());
    EXPECT_EQ(Signal::getClass().definedProperty("parameterCount").unwrap().getter().resultType(), Integer::getType());

    // The default for `s` makes it optional: two parameters, one of them required.
    Signal const typed = call_quor("Signal", "(n: Integer, s: String = 'x')").as<Signal>().unwrap();
    EXPECT_EQ(typed.parameterCount(), 2);
    EXPECT_EQ(typed.requiredParameterCount(), 1);
    // The first parameter clashes, String against Integer. The refused slot must not stay in the
    // list, hence the length of 1 below.
    EXPECT_EQ(error_of(typed.connect(closure([](String const&, String const&) {}))),
              "The slot doesn't match to the signal's signature.");
    typed.connect(closure([](Integer const&, String const&) {})).unwrap();
    EXPECT_EQ(typed.connectedSlots().length(), 1);

    // The constructor passes on the parser's own message unchanged.
    EXPECT_EQ(error_of(call_quor("Signal", "(n: <)")), Signature::fromString("(n: <)").error().what());
}

TEST(Signal, SwapsSlotsButNotSignatures) {
    List<Any> const log;
    Signal const typed(Signature::fromString("(n: Integer)").unwrap());
    Signal const plain;
    plain.connect(marking(log, 1)).unwrap();

    call(typed, "swap", plain);
    // Swapping a signal with itself must not lose the slot it has just received.
    typed.swap(typed).unwrap();
    // The signature asks for an Integer, but emitting does not check the arguments, so the slot
    // runs. `plain` is empty after the swap and adds nothing to the log.
    typed("not checked").unwrap();
    plain().unwrap();
    EXPECT_EQ(items(log), "1");
    EXPECT_EQ(typed.parameterCount(), 1);
}

TEST(Signal, ReportsASlotListThatRefusesTheChange) {
    I_Callable_Generic const slot = closure([] {});
    Signal const signal;
    signal.connect(slot).unwrap();
    // Freezing the inner list makes each change fail from below. `connect` and `swap` hand back
    // the shared frozen Error itself, whereas `disconnect` can only say false.
    freeze(signal.fieldValue("_slots"));
    EXPECT_EQ(signal.connect(slot).get(), Error::frozen().get());
    EXPECT_EQ(call(signal, "swap", Signal()).get(), Error::frozen().get());
    EXPECT_FALSE(signal.disconnect(slot));

    // An instance that is merely allocated has no usable slot list. Calls on it must report an
    // Error, false or an empty list instead of crashing.
    Signal const blank = Signal::getClass().allocateInstance().as<Signal>().unwrap();
    for (Any const& result : {Any(blank.connect(slot)), Any(blank()), call(blank, "swap", signal)})
        EXPECT_TRUE(Error::cast(result));
    EXPECT_FALSE(blank.disconnect(slot));
    EXPECT_EQ(items(blank.connectedSlots()), "");
}

TEST(Signal, EndsEveryEmissionWhenTheyNestWithoutEnd) {
    Signal const signal;
    // The signal reaches itself by two routes, directly as a callable and through its bound
    // `emit`, and both must run into the recursion guard.
    signal.connect(signal).unwrap();
    signal.connect(signal.boundMethod("emit").unwrap()).unwrap();
    EXPECT_EQ(error_of(signal()), "Recursion detected!");

    // Without this the next emission would recurse again through the old slots.
    signal.disconnectAll();
    int depth = 0;
    // Nesting that ends by itself is allowed: the slot emits again until `depth` is 200 and then
    // returns an empty value, so no Error may appear.
    signal.connect(closure([&] { return ++depth < 200 ? Any(signal()) : Any(); })).unwrap();
    EXPECT_EQ(shown(signal()), "none");
    EXPECT_EQ(depth, 200);
}

}  // namespace
}  // namespace quor::test
