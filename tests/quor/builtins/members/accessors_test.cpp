/*
 * Checks the callables that stand behind members: abstract and constant ones, field getters and
 * setters, and method getters. A sample object with an "age" field and a "title" method receives
 * the calls, while a recorder made beforehand collects the events that the writes raise. Other
 * cases derive signatures from the class of that object, and compare callables by what they reach
 * and not by how they were made.
 */
#include "quor/builtins/members/accessors.h"

#include "quor/builtins/objects/identity.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/signature/Signature.h"
#include "tests/quor/builtins/members/fixtures.h"

namespace quor::test {
namespace {

using namespace internal;

Any person() {
    return instance_of([](class_builder& c) {
        c.field("age").type(Integer::getType());
        // The closure takes no receiver, which is why the method is marked independent; a getter
        // for it can still be called with the object, as in `make_method_getter("title")(object)`.
        c.method("title", closure([] { return "Dr"_string; })).independent();
    });
}

/// The signature that the callable generates as a member of the object's class.
std::string signature_in(Any const& object, I_Callable_Generic const& callable) {
    // The handle is const, but the callable behind it is changed: it keeps this declaring context
    // after the call, so pass a freshly made callable.
    callable.object<object_value_callable>().set_declaring_context(class_of(object));
    return callable.signature().toString().c_str();
}

TEST(Accessors, AnAbstractCallableFailsByNameAndAConstantIgnoresItsArguments) {
    auto const abstract = make_abstract_callable(&Float::getType);
    EXPECT_EQ(error_of(abstract()), "Unable to call an anonymous abstract function.");
    abstract.object<object_value_callable>().rename("area");
    EXPECT_EQ(error_of(abstract(1, 2)), "[area] Unable to call an abstract function.");
    EXPECT_EQ(abstract.resultType().name(), "Float");
    // An explicit signature takes precedence over the type function given at creation, so the
    // result type turns from Float to String.
    abstract.object<object_value_callable>().set_signature("( self ) -> String"_string);
    EXPECT_EQ(abstract.resultType().name(), "String");

    auto const seven = make_constant_callable(7);
    EXPECT_EQ(seven(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12), 7);
    EXPECT_EQ(seven.resultType().name(), "Integer");
}

TEST(Accessors, SignaturesComeFromTheDeclaringClass) {
    Any const object = person();
    EXPECT_EQ(signature_in(object, make_field_setter("age", {}, &Any::getType, {})),
              "( self: Sample, value: Integer )");
    EXPECT_EQ(signature_in(object, make_field_getter("age", 0, &Float::getType)), "( self: Sample ) -> Float");
    EXPECT_EQ(signature_in(object, make_method_getter("title")), "( self: Sample ) -> String");
}

TEST(Accessors, ATransactionEnclosesTheWriteEvenWhenItFails) {
    Any const object = person();
    recorder const heard(object);
    auto const setter = make_field_setter("age", 0, &Any::getType, "move"_string);

    EXPECT_FALSE(setter(object, 40).isError());
    // A list can't become an Integer, so the write fails after the transaction has opened, and the
    // transaction must still be closed.
    EXPECT_TRUE(setter(object, list({})).isError());
    EXPECT_TRUE(setter(object).isError());
    // The first call gives three events, with the write between the two of the transaction. The
    // failed conversion gives only the enclosing pair. The call without a value adds nothing, as
    // it fails before a transaction begins.
    EXPECT_THAT(heard.take(), ElementsAre("24 move", "2 age", "25 move", "24 move", "25 move"));

    // The index decides when there is one: slot 0 holds "age", so the unknown name "other" still
    // reads 40.
    EXPECT_EQ(make_field_getter("other", 0, &Any::getType)(object, "ignored"), 40);
    EXPECT_TRUE(make_field_getter("age", {}, &Any::getType)().isError());
    EXPECT_EQ(make_method_getter("title")(object), "Dr");
    EXPECT_EQ(error_of(make_method_getter("absent")(object)), "Sample: Method not found: absent");
}

TEST(Accessors, AreTheSameByWhatTheyReachAndSoAreTheirClones) {
    std::vector<std::pair<Any, Any>> const alike{
        {make_abstract_callable(&Any::getType), make_abstract_callable(&Float::getType)},
        {make_constant_callable("text"), make_constant_callable("text")},
        {make_constant_callable(5), make_constant_callable(5)},
        {make_field_getter("a", {}, &Any::getType), make_field_getter("a", 3, &Any::getType)},
        {make_field_getter("b", {}, &Any::getType), make_field_getter("b", {}, &Float::getType)},
        {make_field_setter("a", {}, &Any::getType, {}), make_field_setter("a", 3, &Any::getType, "t"_string)},
        {make_method_getter("a"), make_method_getter("a")},
    };
    // Compares a clone from each row with the second callable of each row, so that equality must
    // hold on the diagonal and nowhere else. The pairs show what doesn't count: the index, the
    // type function and the transaction name.
    for (size_t i = 0; i < alike.size(); ++i) {
        Any const clone = alike[i].first.object<object_value_callable>().clone();
        for (size_t j = 0; j < alike.size(); ++j) EXPECT_EQ(is_same(clone, alike[j].second), i == j) << i << ' ' << j;
    }
}

}  // namespace
}  // namespace quor::test
