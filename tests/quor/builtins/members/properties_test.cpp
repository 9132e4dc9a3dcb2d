/*
 * Checks how property values are read, assigned, inserted and removed, and which source wins when
 * several offer the same name. The object's own table, the `__property__` hook, the class and the
 * prototype are each given a distinct answer, so that a result tells where it came from. The
 * plain, raw and try forms differ in which of these they ask and in the receiver that a getter
 * sees. The events of table changes are recorded at the end.
 */
#include "quor/builtins/members/properties.h"

#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/core/class/Property.h"
#include "quor/core/inspection/reflection.h"
#include "tests/quor/builtins/members/fixtures.h"

namespace quor::test {
namespace {

constinit meta_field<Any> const $_stored{"_stored"};

void define_sample(class_builder& c) {
    c.field($_stored);
    // Gives one property that can be written, one that shows which receiver the getter got, and
    // one constant that can't be assigned.
    c.property("stored").get_set($_stored);
    c.property("self").getter(closure([](Any const& self) { return self; }));
    c.property("p").constant("class");
}

TEST(Properties, ReadsAskTheOwnTableThenMagicThenTheClassThenThePrototype) {
    Any const object = instance_of([](class_builder& c) {
        define_sample(c);
        // The hook supplies a property for "p" alone and an empty value for other names, which
        // lets the test tell a real answer from none.
        c.method("__property__", closure([](Any const&, String const& name) {
                     return name == "p" ? Any(Property(make_constant_callable("magic"), String())) : Any();
                 }));
    });
    Any const prototype = list({});
    ASSERT_FALSE(insert_property_value(prototype, "inherited", 1).isError());
    set_prototype_of(object, prototype);

    // For "p" three sources compete. The hook beats the constant of the class, then the value
    // inserted into the own table beats the hook. The raw forms, and the form that is given a
    // class, skip both and still read "class".
    EXPECT_EQ(call_quor("property_value_of", lazy(weak(object)), "p"), "magic");
    EXPECT_EQ(call_quor("try_property_value_of", object, "p"), "magic");
    ASSERT_FALSE(insert_property_value(object, "p", "own").isError());
    EXPECT_EQ(object.propertyValue("p"), "own");
    EXPECT_EQ(property_value_of(object, "p"), "own");
    EXPECT_EQ(call_quor("raw_property_value_of", object, "p"), "class");
    EXPECT_EQ(call_quor("try_raw_property_value_of", object, "p"), "class");
    EXPECT_EQ(property_value_of(class_of(object), object, "p"), "class");

    // A `__property__` without an answer ends the search for a property, but not the read of a value.
    EXPECT_EQ(object.propertyValue("inherited"), 1);
    EXPECT_FALSE(call_quor("property_of", object, "self"));
    EXPECT_TRUE(call_quor("raw_property_of", object, "self"));
    // Unlike the member function, which has just read 1 from the prototype, this free function
    // doesn't go on to it.
    EXPECT_THAT(error_of(property_value_of(object, "inherited")), StartsWith("A property 'inherited' not found in '"));
}

TEST(Properties, OnlyTheTryReadersGiveTheGetterOfAPrototypeTheOriginalReceiver) {
    Any const object = "text", prototype = instance_of(define_sample);
    prototype_ring const ring(object, prototype);

    // The "self" getter returns its receiver, so identity shows who was passed: the string on
    // which the read began here, the prototype in the two reads below.
    EXPECT_EQ(try_property_value_of(object, "self").get(), object.get());
    EXPECT_EQ(object.propertyValue("self").get(), prototype.get());
    EXPECT_EQ(raw_property_value_of(object, "self").get(), prototype.get());

    // A property that exists but holds None gives the None value, and an absent one gives an empty
    // result, so callers can tell the two apart.
    EXPECT_EQ(try_property_value_of(prototype, "stored").get(), internal::g_value_none);
    EXPECT_FALSE(try_property_value_of(object, "absent"));
    EXPECT_THAT(error_of(object.propertyValue("absent")), StartsWith("The property 'absent' not found for '"));
    EXPECT_THAT(error_of(raw_set_property_value(object, "absent", 1)), StartsWith("The property 'absent' not found"));
}

TEST(Properties, AssignmentGoesThroughTheSetterAndOnToThePrototype) {
    Any const object = "text", prototype = instance_of(define_sample);
    set_prototype_of(object, prototype);

    // The string has no such property, so the setter of the prototype runs and stores the 5 in the
    // prototype's field.
    EXPECT_FALSE(call_quor("set_property_value", weak(object), "stored", 5));
    EXPECT_EQ(prototype.fieldValue($_stored), 5);
    EXPECT_THAT(error_of(object.setPropertyValue("p", 1)), StartsWith("The property 'p' is read-only for '"));

    int given = 0;
    // The closure refers to the local `given`, so the inserted property must not be assigned to
    // after this scope ends.
    auto const setter = closure([&](Any const&, int value) { given = value; });
    ASSERT_FALSE(insert_property(object, {"stored", Property(make_constant_callable(0), setter, String())}).isError());
    EXPECT_FALSE(set_property_value(object, "stored", 6).isError());
    EXPECT_EQ(given, 6);
    // The raw form passes over the property inserted above and reaches the prototype, which
    // receives 7 while `given` stays at 6.
    EXPECT_FALSE(call_quor("raw_set_property_value", object, "stored", 7));
    EXPECT_EQ(prototype.fieldValue($_stored), 7);

    EXPECT_EQ(error_of(set_property_value(freeze(object), "stored", 8)), "Cannot modify frozen value");
}

TEST(Properties, ValueHooksInterceptReadsAndWrites) {
    Any const object = instance_of([](class_builder& c) {
        define_sample(c);
        // Answers with the name in angle brackets, so a read that was intercepted can't be
        // mistaken for the "class" of the constant.
        c.method("__propertyValue__", closure([](Any const&, String const& name) { return "<{}>"_string.arg(name); }));
        c.method("__setPropertyValue__", closure([](Any const&, String const& name, Any const& value) -> Any {
                     return Error("{}={}"_string.arg(name, value));
                 }));
    });
    EXPECT_EQ(object.propertyValue("p"), "<p>");
    // The read hook applies to the member function but not to this free function, while the write
    // hook does apply to the free `set_property_value` below.
    EXPECT_EQ(property_value_of(object, "p"), "class");
    EXPECT_EQ(error_of(set_property_value(object, "stored", 1)), "stored=1");
    // The raw form goes past the hook to the real setter, so the same assignment now succeeds.
    EXPECT_FALSE(raw_set_property_value(object, "stored", 1).isError());
}

TEST(Properties, InsertionChecksTheAccessorsAndRemovalReportsEachChangeOfTheTable) {
    Any const object = "text";
    recorder const heard(object);
    // The parameters include the receiver: a getter may take one and a setter takes two. The names
    // tell the count, which makes the swapped pairs below easy to spot.
    auto const one = closure([](Any const&) {});
    auto const two = closure([](Any const&, Any const&) {});
    Property const good(one, two, String());

    EXPECT_EQ(error_of(insert_property(Any(), "p", good)), "Unable to insert property 'p' to a 'None' value.");
    EXPECT_EQ(error_of(insert_property(object, "", good)), "Unable to insert an anonymous property to 'text'.");
    EXPECT_EQ(error_of(insert_property(object, "p", Property(two, String()))), "Too many parameters in getter of 'p'.");
    EXPECT_EQ(error_of(insert_property(object, "p", Property(one, one, String()))),
              "Expected two parameters in setter of 'p'.");
    // Refused insertions leave the table alone and therefore announce nothing.
    EXPECT_THAT(heard.take(), IsEmpty());

    EXPECT_FALSE(call_quor("insert_property", object, "p", good));
    EXPECT_EQ(call_quor("dynamic_property_of", object, "p").get(), good.get());
    // As with methods, the first removal takes the entry out, the second still changes the table
    // by marking the name, and the third has nothing to change.
    for (bool changed : {true, true, false}) EXPECT_EQ(call_quor("remove_property", object, "p"), changed);
    EXPECT_THAT(shown(call_quor("own_properties_of", object)), testing::Not(testing::HasSubstr("'p'")));
    // The insertion accounts for the first event and the two effective removals for the others.
    EXPECT_THAT(heard.take(), ElementsAre("5 p", "5 p", "5 p"));

    EXPECT_EQ(error_of(insert_property(freeze(object), "q")), "Cannot modify frozen value");
    EXPECT_FALSE(raw_remove_property(object, "q"));
}

}  // namespace
}  // namespace quor::test
