#include "quor/builtins/members/methods.h"

#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/scalars/Boolean.h"
#include "tests/quor/builtins/members/fixtures.h"

namespace quor::test {
namespace {

Any greeter() {
    return instance_of([](class_builder& c) { c.method("greet", closure([](Any const&) { return Any("class"); })); });
}

TEST(Methods, AnInsertedMethodShadowsThatOfTheClassUntilItIsRemoved) {
    Any const object = greeter();
    recorder const heard(object);
    // The first parameter is the receiver, so the call by name with 5 and 3 gives 5 - 3 = 2.
    auto const own = closure([](Any const&, int a, int b) { return a - b; });

    EXPECT_FALSE(call_quor("insert_method", weak(object), "greet", own));
    EXPECT_EQ(call_quor("call_method", object, "greet", 5, 3), 2);
    EXPECT_EQ(call_quor("method_of", lazy(object), "greet").get(), own.get());
    EXPECT_EQ(call_quor("own_method_of", weak(object), "greet").get(), own.get());
    // The raw form examines the weak reference itself, which has no methods of its own, although
    // the plain form above has just found the method through it.
    EXPECT_FALSE(raw_own_method_of(weak(object), "greet"));
    // The raw lookup on the object passes over the inserted method and reaches the one of the
    // class.
    EXPECT_EQ(raw_method_of(object, "greet").unwrap()(object), "class");
    EXPECT_THAT(shown(call_quor("own_methods_of", object)), testing::HasSubstr("'greet'"));

    // The second removal only marks the name, and the third finds the mark.
    for (bool changed : {true, true, false}) EXPECT_EQ(remove_method(object, "greet"), changed);
    // The mark left by the removals doesn't hide the method of the class.
    EXPECT_EQ(call(object, "greet"), "class");
    EXPECT_THAT(shown(own_methods_of(object)), testing::Not(testing::HasSubstr("greet")));
    // One event belongs to the insertion and two to the removals that returned true; the third
    // removal is silent.
    EXPECT_THAT(heard.take(), ElementsAre("4 greet", "4 greet", "4 greet"));
}

TEST(Methods, InsertionRefusesNoneFrozenObjectsAndReservedNames) {
    struct Row {
        Any object;
        char const* name;
        char const* error;
    };
    // The list behind the weak reference is a temporary that dies once the table is built, so by
    // the time of the insertion the reference stands for None. The reserved names are the ones
    // with two underscores: `_f` with one gets as far as the check for freezing.
    for (auto const& [object, name, error] : std::vector<Row>{
             {Any(), "f", "Unable to insert method 'f' to a 'None'."},
             {weak(list({})), "f", "Unable to insert method 'f' to a 'None'."},
             {"text", "", "Unable to insert an anonymous method to 'text'."},
             {"text", "__mine", "Unable to insert a magic method '__mine' to 'text'."},
             {freeze(list({})), "_f", "Cannot modify frozen value"},
         })
        EXPECT_EQ(error_of(insert_method(object, name, closure([] {}))), error);
}

TEST(Methods, MagicMethodsTakeOverThePlainFormsOnly) {
    auto const supplied = closure([] {});
    Any const object = instance_of([&](class_builder& c) {
        // Any name but "known" is answered with the integer 1, which isn't a callable, so
        // `method_of` gives nothing even for the existing method "plain".
        auto const supply = [=](Any const&, String const& name) { return name == "known" ? Any(supplied) : Any(1); };
        c.method("__method__", closure(supply));
        c.method("__ownMethod__", closure(supply));
        // The map holds a number where a method belongs, and `own_methods_of` below lists the
        // object's real table, "own" included.
        c.method("__ownMethods__", closure([](Any const&) { return map({{"wrongly typed", 1}}); }));
        c.method("__insertMethod__",
                 closure([](Any const&, String const& name, Any const&) -> Any { return Error(name); }));
        c.method("__removeMethod__", closure([](Any const&, String const&) { return Any("no Boolean"); }));
        c.method("plain", closure([](Any const&) {}));
    });

    EXPECT_EQ(method_of(object, "known").get(), supplied.get());
    EXPECT_EQ(own_method_of(object, "known").get(), supplied.get());
    EXPECT_FALSE(method_of(object, "plain"));
    EXPECT_TRUE(raw_method_of(object, "plain"));
    // The hook is asked before the name is checked: the error is the hook's own text and not the
    // refusal of magic names.
    EXPECT_EQ(error_of(insert_method(object, "__any", supplied)), "__any");

    EXPECT_FALSE(raw_insert_method(object, "own", supplied).isError());
    EXPECT_THAT(shown(own_methods_of(object)), testing::HasSubstr("'own'"));
    // The hook's answer isn't a Boolean, which makes the removal an error. The method is still in
    // the table, as the raw removal that follows succeeds.
    EXPECT_TRUE(remove_method(object, "own").isError());
    EXPECT_TRUE(raw_remove_method(object, "own"));
}

TEST(Methods, AMethodOfThePrototypeActsOnThePrototypeAndARingEndsAsNotFound) {
    Any const object = greeter(), prototype = greeter();
    // Inserted before the ring exists, so the method belongs to the prototype alone.
    ASSERT_FALSE(insert_method(prototype, "self", closure([](Any const& self) { return self; })).isError());
    prototype_ring const ring(object, prototype);

    // The method runs with the object that has it as the receiver, not with the one on which the
    // call began.
    EXPECT_EQ(call(object, "self").get(), prototype.get());
    EXPECT_EQ(error_of(call_quor("call_method", object, "absent")), "Sample: Method not found: absent");
}

TEST(Methods, ThirteenArgumentsAreTooManyForACallByName) {
    // The count is refused before the arguments matter; thirteen default values are enough to show
    // it.
    EXPECT_THAT(error_of(call_method(greeter(), "greet", std::vector<Any>(13))),
                testing::EndsWith("Too many arguments."));
}

TEST(Methods, AClassHasThoseOfTheClassOfClassesNotThoseOfItsInstances) {
    // The class is treated here as an object in its own right, so its methods are those that
    // describe classes.
    Any const cls = call_quor("class_of", greeter());
    EXPECT_FALSE(method_of(cls, "greet"));
    EXPECT_TRUE(method_of(cls, "definedMethod"));
}

}  // namespace
}  // namespace quor::test
