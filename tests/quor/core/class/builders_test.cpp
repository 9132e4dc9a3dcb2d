/*
 * Checks the builders that turn a chain of calls into classes, fields, properties and methods. The
 * calls collect the declaration and unwrap() or build() gives the finished object, which the tests
 * inspect directly or use through instances. Some mistakes are only logged while the declaration
 * goes on, whereas a refusing validator makes the definition fail. `$_count` and add() are shared
 * by two of the tests.
 */
#include "quor/core/object/MessageId.h"
#include "tests/quor/core/class/definitions.h"

namespace quor::test {
namespace {

using internal::class_builder;
using internal::object_value_callable;

constinit meta_field_fixed<Integer, 0> const $_count{"_count"};
constinit meta_field<String> const $_label{"_label"};

// `$_count` must be among the fields of a class that uses this method; a new instance holds 0
// there, so the result is then the step alone.
int64_t add(Any const& self, int64_t step) { return $_count.load(self).value() + step; }

TEST(ClassBuilder, DeclaresEachMemberInOneLine) {
    class_builder c("Counter");
    c.fields($_label, $_count);
    c.method<&add>("add", "self, step").defaults(1).doc(" Adds. ").example_js_py("c.add()");
    c.property("count").get_set($_count).annotation("a", 1);
    // The getter is `add` called with the instance alone, so the default step applies: with
    // `count` at 4 it gives 4 + 1 = 5.
    c.property("next").get_method("add");
    Class_Generic const cls = c.unwrap();

    Any const counter = cls();
    EXPECT_EQ(counter.fieldValue($_label), "");
    EXPECT_FALSE(Error::cast(counter.setPropertyValue("count", 4)));
    EXPECT_EQ(call(counter, "add", 2), 6);
    EXPECT_EQ(counter.propertyValue("next"), 5);

    internal::object_value_class const& object = class_object(cls);
    auto const& method = object.find_method("add")->object<object_value_callable>();
    EXPECT_EQ(method.doc(), "Adds.");
    EXPECT_EQ(call(method.annotations().value("@examples"), "get", "Python"), "c.add()");
    EXPECT_EQ(object.find_property("count").setter().object<object_value_callable>().name(), "setCount");
    EXPECT_EQ(object.find_property("count").definingClass(), cls);
    // Field 0 is the one behind `count`, although fields() was given `$_label` first.
    EXPECT_EQ(object.members().fields.at(0).getter_properties, std::vector{meta_property_untyped("count")});
}

TEST(ClassBuilder, CopiesADocumentationFromABuffer) {
    char buffer[64] = "First";
    class_builder c("Documented");
    c.doc(buffer);
    // Overwrites the text before the class is finished, so a builder that kept only the pointer
    // would show x's.
    std::ranges::fill(buffer, 'x');
    EXPECT_EQ(class_object(c.unwrap()).doc(), "First");
}

TEST(ClassBuilder, AShellCanBeFilledAgainAfterAFailure) {
    static bool refuse = true;
    static constexpr internal::cast_rule kRule{};
    static constinit internal::native_class definition{
        kRule, {.name = "Retried", .define = [](class_builder& c) {
                    c.extends<I_RuntimeOnly>().fields("x").validator(
                        closure([](Any const&) -> Any { return refuse ? Error("no") : Any(); }));
                }}};
    // The failed get() must leave nothing behind: the second one runs `define` again on the same
    // definition, and a leftover parent or field would show up in the two checks after it.
    EXPECT_THROW(definition.get(), Error);
    refuse = false;
    EXPECT_EQ(names_of(class_object(definition.get()).parents()), "I_RuntimeOnly");
    EXPECT_EQ(class_object(definition.get()).field_count(), 1U);
}

TEST(FieldBuilder, TheLaterOfValueAndInitialiserWins) {
    auto const function = closure([] { return 1; });
    // Each of the two settings clears the other, so neither field ends up with both an initial
    // value and an initialiser.
    Field const computed = attributes().initial_value(2).initializer(function).build();
    EXPECT_TRUE(computed.initializer() && !computed.initialValue());
    Field const given = attributes().initializer(function).initial_value(2).build();
    EXPECT_TRUE(!given.initializer() && given.initialValue());
    EXPECT_EQ(attributes().type(String::getType()).build().initialValue(), "");
}

TEST(PropertyBuilder, AccessorsWithoutSelfAreIndependent) {
    Property const property =
        internal::property_builder("p").getter(closure([] { return 1; })).setter(closure([](int) {})).build();
    // The getter takes no instance and the setter takes only the new value, so neither needs a
    // self.
    EXPECT_TRUE(property.getter().isIndependent());
    EXPECT_EQ(property.setter().object<object_value_callable>().signature_stored(), "value");
    EXPECT_EQ(error_of(internal::property_builder("p").build().getValue(1)),
              "[p] Unable to call an abstract function.");
}

TEST(Builders, LogTheMistakesOfADeclarationAndGoOn) {
    using internal::method_builder;
    auto const three_parameters = closure([](int, int, int) {});
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    // Three messages arise here: 0 is already the default of an Integer, the second Integer
    // repeats the type, and String contradicts it. The first type stays.
    Field const field =
        attributes().type(Integer::getType()).initial_value(0).type(Integer::getType()).type(String::getType()).build();
    internal::property_builder("p").getter(three_parameters).setter(three_parameters);
    method_builder("b").func(method("a")).build();
    // The class already has the builder's name, so no complaint about names arises; the
    // documentation, defaults and signature each give one instead.
    method_builder("C").func(new_class({"C"})).doc("New.").defaults(1).signature("n").build();

    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "[field_builder::default_value] [field] No need to specify a default value.\n"
              "[field_builder::type] [field] A type was already specified.\n"
              "[field_builder::type] [field] An another type was already specified.\n");
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "[property_builder::getter] Too many parameters in the getter function.\n"
              "[property_builder::setter] Too many parameters in the setter function.\n"
              "[method_builder::operator I_Callable] The source function already has another name: a.\n"
              "[method_builder::operator I_Callable] Unable to update documentation of the source function.\n"
              "[method_builder::operator I_Callable] Unable to update optional parameters of the source function.\n"
              "[method_builder::operator I_Callable] Unable to update signature of the source function.\n");
    EXPECT_EQ(field.type().get(), String::getType().get());
    EXPECT_EQ(field.initialValue(), 0);
}

TEST(MethodBuilder, ADefaultInTheSignatureTextServesCallsToo) {
    class_builder c("C");
    c.fields($_count);
    // No defaults() call is made: the 2 comes from the text. With `_count` at 0, add() gives 0 + 2
    // and add(3) gives 0 + 3.
    c.method<&add>("add", "self, step = 2");
    Any const object = c.unwrap()();
    EXPECT_EQ(call(object, "add"), 2);
    EXPECT_EQ(call(object, "add", 3), 3);
}

TEST(MethodBuilder, ANotifyingMethodReportsItsCall) {
    Any const object = new_class({"C", list({E::methods, internal::create_notify_call_function("save")})})();
    std::string heard;
    object.get()->watch(closure([&](MessageId message, Any const& extra) {
        // Records only METHOD_CALLED, whose extra value is a list of the method's name followed by
        // the arguments, without the instance.
        if (message == MessageId::METHOD_CALLED) heard = shown(extra);
    }));
    call(object, "save", 1, "x");
    EXPECT_EQ(heard, "<List<Any> ['save',1,'x']>");
}

}  // namespace
}  // namespace quor::test
