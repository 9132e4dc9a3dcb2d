#include "quor/builtins/members/fields.h"

#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/scalars/Boolean.h"
#include "tests/quor/builtins/members/fixtures.h"

namespace quor::test {
namespace {

// The second template argument is the slot index. It has to agree with the order in which
// `define_sample` declares the fields, since the tests mix access by constant and by index.
constinit meta_field_fixed<String, 0> const $_text{"_text"};
constinit meta_field_fixed<Any, 1> const $_any{"_any"};

void define_sample(class_builder& c) {
    c.fields($_text, $_any);
    // The method and the property both read `_text`, so a change of that field is announced for
    // them too.
    c.method("getText").get($_text);
    c.property("text").get($_text);
}

TEST(Fields, AssignmentCoercesAndTellsOfTheFieldAndItsGettersOnce) {
    Any const object = instance_of(define_sample);
    recorder const heard(object);

    EXPECT_FALSE(call_quor("set_field_value", lazy(object), "_text", 123));
    EXPECT_EQ(shown(call_quor("field_value_of", weak(object), "_text")), "'123'");
    EXPECT_THAT(heard.take(), ElementsAre("2 _text", "4 getText", "5 text"));

    // The value "123" equals what the coercion of the integer 123 has left in the slot, so the
    // assignment succeeds without an event.
    EXPECT_FALSE(internal::set_field_value_by_index_impl(object, 0, "123").isError());
    EXPECT_THAT(heard.take(), IsEmpty());
    // An exchange hands back the previous value, here the coerced "123", and not the new one.
    EXPECT_EQ(internal::exchange_field_value_impl(object, $_text, "new"), "123");
}

TEST(Fields, AnErrorThatAFieldHeldIsNoFailure) {
    Any const object = instance_of(define_sample);
    EXPECT_FALSE(object.setFieldValue($_any, Error("Held.")));
    // This assignment displaces the Error that the field held as an ordinary value; the displaced
    // Error must not be taken for a failure of the write.
    EXPECT_FALSE(object.setFieldValue($_any, 1));
}

TEST(Fields, FailuresNameTheClassAndTheField) {
    Any const object = instance_of(define_sample), text = "text";
    Any const strict = instance_of([](class_builder& c) { c.field("n").type(Float::getType()).initial_value(1.5); });
    struct Row {
        Any outcome;
        char const* error;
    };
    // The rows are evaluated in order while the list is built, so the type mismatch on `strict` is
    // produced before the last row freezes it. Sample has two fields, which makes 2 the first
    // index out of range.
    for (auto const& [outcome, error] : std::vector<Row>{
             {text.fieldValue("f"), "A field not found: String.f, in text."},
             {Any().setFieldValue("f", 1), "A field not found: None.f."},
             {object.setFieldValue("f", 1), "A field not found: Sample.f."},
             {strict.setFieldValue("n", list({})), "A value doesn't match to a field's type: Sample:n=Float."},
             {internal::field_value_by_index_impl(object, 2), "Field index out of range: Sample.2."},
             {internal::field_value_by_index_impl(text, 0), "Invalid access by index: String.0."},
             {internal::set_field_value_by_index_impl(object, 2, 1), "Invalid field index: 2."},
             {internal::set_field_value_by_index_impl(text, 0, 1), "Invalid field access by index: String.0."},
             {internal::set_field_value_by_index_impl(weak(freeze(strict)), 0, 2.5), "Cannot modify frozen value"},
         })
        EXPECT_EQ(error_of(outcome), error);
    // Neither the list of the wrong type nor the 2.5 offered after freezing has replaced the
    // initial value.
    EXPECT_EQ(strict.fieldValue("n"), 1.5);
}

TEST(Fields, RawFormsIgnoreMagicMethodsAndStandIns) {
    Any const object = instance_of([](class_builder& c) {
        c.field("_any");
        c.method("__fieldValue__", closure([](Any const&, String const& name) { return name; }));
        c.method("__setFieldValue__", closure([](Any const&, String const&, Any const& value) { return value; }));
    });
    EXPECT_FALSE(call_quor("raw_set_field_value", object, "_any", 1));
    // The hook only returns the 2 and stores nothing, so the raw read below still finds the 1 that
    // the raw write put there.
    EXPECT_FALSE(object.setFieldValue($_any, 2));
    // An Error returned by the hook becomes the failure of the assignment.
    EXPECT_EQ(error_of(object.setFieldValue($_any, Error("Refused."))), "Refused.");
    EXPECT_EQ(object.fieldValue($_any), "_any");
    EXPECT_EQ(call_quor("raw_field_value_of", object, "_any"), 1);
    // The raw form looks for the field on the lazy value itself instead of on the object that it
    // would compute.
    EXPECT_THAT(error_of(raw_field_value_of(lazy(object), $_any)), StartsWith("A field not found"));
}

TEST(Fields, ThePrototypeHoldsWhatTheObjectLacks) {
    Any const object = list({}), prototype = instance_of(define_sample);
    // The list has no fields, so each access has to go on to the prototype. The ring makes sure
    // that the search for an absent field ends with an error instead of circling.
    prototype_ring const ring(object, prototype);

    EXPECT_FALSE(raw_set_field_value(object, $_any, 7).isError());
    EXPECT_EQ($_any.raw(prototype), 7);
    EXPECT_EQ(object.fieldValue($_any), 7);
    EXPECT_THAT(error_of(object.setFieldValue("absent", 1)), StartsWith("A field not found"));
    // Freezing the object blocks the write even though the slot belongs to the prototype.
    EXPECT_EQ(error_of(freeze(object).setFieldValue($_any, 8)), "Cannot modify frozen value");
}

TEST(Fields, TheEqualityMethodOfAValueMayReadTheFieldThatIsBeingAssigned) {
    Any const object = instance_of(define_sample);
    class_builder c("Nosy");
    // The closure holds the object weakly, because the object will hold an instance of this class,
    // and a strong capture would close a reference cycle. It returns true while the field still
    // holds `other`, so the second assignment counts as no change and stays silent.
    c.method("__isSame__", closure([holder = weak(object)](Any const&, Any const& other) {
                 return holder.fieldValue($_any).get() == other.get();
             }));
    Class_Generic const nosy = c.unwrap();
    ASSERT_FALSE(object.setFieldValue($_any, nosy()));

    recorder const heard(object);
    EXPECT_FALSE(object.setFieldValue($_any, nosy()));
    EXPECT_THAT(heard.take(), IsEmpty());
}

TEST(Fields, ASlotThatChangesDuringTheComparisonIsComparedAgain) {
    Any const object = instance_of(define_sample);
    class_builder c("Meddler");
    // The comparison itself puts the new value into the slot and then answers false. As the slot
    // no longer holds the value that was compared, that answer is stale; the next look finds the
    // meddler already there, so nothing is left to store or announce.
    c.method("__isSame__", closure([holder = weak(object)](Any const& self, Any const&) {
                 $_any.store(internal::unwrap(holder), self);
                 return false;
             }));
    Any const meddler = c.unwrap()();
    // The slot needs an old value that differs from the meddler, or the custom comparison would
    // have nothing to work on.
    $_any.store(object, instance_of(define_sample));

    recorder const heard(object);
    EXPECT_FALSE(object.setFieldValue($_any, meddler));
    EXPECT_EQ($_any.raw(object).get(), meddler.get());
    EXPECT_THAT(heard.take(), IsEmpty());
}

}  // namespace
}  // namespace quor::test
