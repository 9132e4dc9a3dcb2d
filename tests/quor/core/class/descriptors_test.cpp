/*
 * Checks how field and property descriptors behave for a script: what they read back, how they
 * find a type, what they compare and which changes they announce. Most access goes through
 * property names and dynamic calls, while raw slots are used to store something that the setters
 * are not asked to accept. Announcements are checked in two ways: a counter that sees only
 * property changes, and a recorder that also keeps the order and the names.
 */
#include "quor/builtins/collections/HashMap.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/object/MessageId.h"
#include "tests/quor/core/class/definitions.h"
#include "tests/support/recorder.h"

namespace quor::test {
namespace {

/// Counts the changes of an object's properties.
std::shared_ptr<int> count_changes(Any const& object) {
    // The count is shared because the watcher outlives this function; the closure holds its own
    // reference to it.
    auto const count = std::make_shared<int>();
    object.get()->watch(closure([count](MessageId message) { *count += message == MessageId::PROPERTY_CHANGED; }));
    return count;
}

TEST(Field, ScriptsReadBackWhatTheySet) {
    Any const field = call_quor("Field");
    struct Row {
        char const* property;
        Any unset, value;
    };
    for (auto const& [property, unset, value] :
         {Row{"doc", "", "Text."}, Row{"fixedIndex", {}, 2}, Row{"indexed", false, true}, Row{"initialValue", {}, 5},
          Row{"initializer", {}, method("f")}, Row{"local", false, true}, Row{"persistent", false, true},
          Row{"versioned", false, true}, Row{"type", {}, Integer::getType()}}) {
        EXPECT_EQ(compare_objects_value(field.propertyValue(property), unset), 0) << property;
        field.setPropertyValue(property, value);
        EXPECT_EQ(compare_objects_value(field.propertyValue(property), value), 0) << property;
    }
    // A list is not taken as an initial value here, and the refusal comes back as the result of
    // the set.
    EXPECT_TRUE(BadArgument::cast(field.setPropertyValue("initialValue", list({}))));
}

TEST(Field, ResolvesItsTypeOnceAndForgetsOneThatFails) {
    Field const field;
    int calls = 0;
    // The comma expression counts each run of the resolver. Two successful reads with a count of 1
    // show that the first result is kept.
    field.setType(I_Callable<Type>(closure([&] { return ++calls, Integer::getType(); })));
    EXPECT_TRUE(field.type() && field.type());
    EXPECT_EQ(calls, 1);

    // This text does not give a type. After the failed read the raw slot is empty, so the text is
    // dropped rather than tried again.
    field.setType(String("<"));
    EXPECT_FALSE(field.type());
    EXPECT_FALSE(Field::$_type.raw(field));
}

TEST(Field, DoesNotCallWhatCannotGiveAType) {
    Field const field;
    // The closure returns nothing, so its signature already rules it out as a source of a type.
    // Running it would fail the test.
    auto const function = closure([] { ADD_FAILURE(); });
    field.setFieldValue("_type", function);
    EXPECT_FALSE(field.type());
    // The function stays in the slot, unlike a text that fails to resolve.
    EXPECT_EQ(field.fieldValue("_type").get(), function.get());
}

TEST(Descriptors, AnnounceEachChangeOfTheirAnnotations) {
    for (Any const& descriptor : {Any(Field()), Any(Property(method("p"), String()))}) {
        auto const changes = count_changes(descriptor);
        // An empty name is not stored and an absent one cannot be removed, so neither call may
        // announce a change.
        call(descriptor, "setAnnotation", "", 1);
        call(descriptor, "removeAnnotation", "a");
        EXPECT_EQ(*changes, 0);

        call(descriptor, "setAnnotation", "a", 1);
        call(descriptor, "setAnnotation", "a", 1);
        // Clearing what the property hands out does not touch the descriptor's own annotations:
        // "a" still reads 1.
        call(descriptor.propertyValue("annotations"), "clear");
        EXPECT_EQ(call(descriptor, "annotationValue", "a"), 1);
        call(descriptor, "removeAnnotation", "a");
        EXPECT_EQ(call(descriptor, "hasAnnotation", "a"), false);
        // Two sets and one removal make three. The second set counts although its value equals the
        // first.
        EXPECT_EQ(*changes, 3);
    }
}

TEST(Descriptors, AnnounceTheFieldThatTheirFirstAnnotationFills) {
    for (Any const& descriptor : {Any(Field()), Any(Property(method("p"), String()))}) {
        recorder const heard(descriptor);
        for (char const* name : {"a", "b"}) call(descriptor, "setAnnotation", name, 1);
        // The first annotation fills the empty slot, which is announced before the property. The
        // second goes into the store that is already there, so only the property is announced.
        EXPECT_EQ(heard.take(), (std::vector<std::string>{"2 _annotations", "5 annotations", "5 annotations"}));
    }
}

TEST(Property, ScriptsMakeReadAndCompareThem) {
    auto const getter =
        internal::method_builder("p").func(closure([](Any const& object) { return object; })).doc("Echo.").build();
    Any const property = call_quor("Property", getter);
    EXPECT_EQ(call(property, "getValue", 7), 7);
    // No text was passed to the property, so this one comes from its getter.
    EXPECT_EQ(property.propertyValue("doc"), "Echo.");
    EXPECT_EQ(property.propertyValue("importance"), internal::kImportanceDefault);
    EXPECT_FALSE(property.propertyValue("setter"));
    // A different text leaves two properties equal, but a setter on one side makes them differ.
    EXPECT_EQ(compare_objects_value(property, Property(getter, "Other.")), 0);
    EXPECT_NE(compare_objects_value(property, Property(getter, closure([](int) {}), String())), 0);
}

TEST(Property, ACloneSharesTheAnnotations) {
    Property const original(method("p"), String());
    // Setting one annotation before cloning fills the slot, so that there is a store for the clone
    // to share.
    original.setAnnotation("a", 1);
    original.clone().setAnnotation("b", 2);
    EXPECT_TRUE(original.hasAnnotation("b"));
}

TEST(Property, SlotsOfTheWrongKindGiveNeutralAnswers) {
    auto const property = internal::as_handle<Property>(Property::definition.allocate());
    // The integer 1 is of no use to any of these slots. Reading a value must then give an error,
    // and the other accessors must answer as if the slot were empty.
    for (char const* name : {"_getter", "_setter", "_doc", "_class", "_annotations"}) property.setFieldValue(name, 1);
    EXPECT_EQ(error_of(property.getValue(1)), "The property has no getter.");
    EXPECT_EQ(property.doc(), "");
    EXPECT_FALSE(property.setter() || property.definingClass() || property.hasAnnotation("a"));
}

}  // namespace
}  // namespace quor::test
